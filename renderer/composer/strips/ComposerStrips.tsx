/** What the next send will do, and what is pending, above the input of the main composer. */
export function ComposerStrips() {
  return null;
}
