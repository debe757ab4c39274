import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { AiNotepadState } from '../state/aiNotepadState';

/** Only a text counts as loaded: rows of the list come without it, and the device drops texts to save room. */
export const isNoteTextLoaded = (note: NotepadMeeting | null | undefined): boolean =>
  typeof note?.notes_html === 'string';

/** There is enough of the note to show. */
export function noteShowableFromMemory({ meetings, artifactsByMeeting }: AiNotepadState, id: Id): boolean {
  const note = meetings.byId.get(id);
  if (!note) return false;
  if (note.has_ai_lifecycle === false) return isNoteTextLoaded(note);
  return note.status !== 'completed' || artifactsByMeeting[String(id)]?.status === 'ready';
}

/** Whether a part of the note is missing that a reading would bring. */
export function noteLacksParts(notepad: AiNotepadState, id: Id): boolean {
  const note = notepad.meetings.byId.get(id);
  const key = String(id);
  if (note?.has_ai_lifecycle === false) return !isNoteTextLoaded(note);
  return (
    notepad.artifactsByMeeting[key]?.readFailed === true ||
    !notepad.actionItemsByMeeting[key] ||
    !notepad.transcriptByMeeting[key]
  );
}

/** Nothing of the note is missing. */
export function noteCompleteInMemory(notepad: AiNotepadState, id: Id): boolean {
  const note = notepad.meetings.byId.get(id);
  if (!note) return false;
  if (note.has_ai_lifecycle === false) return isNoteTextLoaded(note);
  const key = String(id);
  return (
    notepad.artifactsByMeeting[key]?.status === 'ready' &&
    Boolean(notepad.actionItemsByMeeting[key]) &&
    Boolean(notepad.transcriptByMeeting[key])
  );
}
