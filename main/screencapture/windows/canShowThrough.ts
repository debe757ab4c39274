/**
 * Whether a transparent window lets the screen be seen through it. Linux needs a compositor for that, which not every
 * desktop has: there a still of the screen stands in, and windows are cut to their form.
 */
export function canShowThrough(): boolean {
  return process.platform !== 'linux';
}
