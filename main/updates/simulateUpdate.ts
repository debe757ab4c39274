/** Whether the update record is being played with, so that nothing real may follow from it. */
export function isUpdateSimulated(): boolean {
  return false;
}
