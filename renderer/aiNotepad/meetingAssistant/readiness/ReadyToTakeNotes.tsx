/** The meeting assistant isn't built yet: there is nothing to get ready. */
export function ReadyToTakeNotes(_: { compact?: boolean }) {
  return null;
}
