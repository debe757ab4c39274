/** True when windows can be transparent. False on Linux, because not every Linux desktop supports this. */
export function canUseTransparency(): boolean {
  return process.platform !== 'linux';
}
