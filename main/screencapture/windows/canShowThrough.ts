/**
 * True when transparent windows work. On Linux, they need a compositor, which not every desktop has, so this is always
 * false. Windows there have a screenshot as their background, or are cut to their shape.
 */
export function canShowThrough(): boolean {
  return process.platform !== 'linux';
}
