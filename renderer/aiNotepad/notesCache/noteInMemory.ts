import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { AiNotepadState } from '../state/aiNotepadState';

/**
 * False when only the list of notes has been loaded, or when the note's text was deleted from this device to save
 * space.
 */
export const isNoteTextLoaded = (note: NotepadMeeting | null | undefined): boolean =>
  typeof note?.notes_html === 'string';

export function noteShowableFromMemory({ meetings, artifactsByMeeting }: AiNotepadState, id: Id): boolean {
  const note = meetings.byId.get(id);
  if (!note) return false;
  if (note.has_ai_lifecycle === false) return isNoteTextLoaded(note);
  return note.status !== 'completed' || artifactsByMeeting[String(id)]?.status === 'ready';
}

/** True when parts of the note still have to be loaded from the server. */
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
