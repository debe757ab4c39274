/** True when windows can be transparent. False on Linux, because not every Linux desktop supports this. */
export function canShowThrough(): boolean {
  return process.platform !== 'linux';
}
