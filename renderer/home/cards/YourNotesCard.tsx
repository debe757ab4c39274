import type { NotepadMeeting } from '../../aiNotepad/records/meetingRecords';
import type { Id } from '../../server/endpoints/pathParts';

export function YourNotesCard(_props: { notes: readonly NotepadMeeting[]; onOpen: (id: Id) => void }) {
  return null;
}
