/**
 * True when transparent windows work. Always false on Linux, where they need a compositor, which not every desktop has.
 * Windows there show a screenshot as their background, or are cut to their shape.
 */
export function canShowThrough(): boolean {
  return process.platform !== 'linux';
}
