/** The meeting assistant isn't built yet: there is no note that a meeting is recorded into. */
export function RecordingNoteStateBar() {
  return null;
}
