import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotepadDraft } from './aiNotepadState';

/** A record of which not all is known. */
export type MeetingFields = Partial<NotepadMeeting> & Pick<NotepadMeeting, 'id'>;

const typedFields = ['title', 'excerpt', 'notes_html', 'notes'] as const;

/** The person has written here what the server doesn't have yet. */
export function hasPendingEdit({ noteEditorByMeeting, outbox }: NotepadDraft, id: Id): boolean {
  return (
    Boolean(noteEditorByMeeting[String(id)]?.dirty) ||
    outbox.entries.some(
      ({ kind, meetingId }) => String(meetingId) === String(id) && (kind === 'note_save' || kind === 'create_note'),
    )
  );
}

/** The server waits for a file that this device could not send, and calls that writing. */
export function withoutFile({ lackingFile }: NotepadDraft, meeting: NotepadMeeting): NotepadMeeting {
  const isWaiting = meeting.status === 'processing' && !meeting.processing_stage;
  return isWaiting && lackingFile.includes(String(meeting.id)) ? { ...meeting, status: 'failed' } : meeting;
}

/** Lays what came over what is known. Words that the server doesn't have yet stay. */
export function mergeMeetingRecord(state: NotepadDraft, given: MeetingFields): NotepadMeeting {
  const incoming = withoutFile(state, given);
  const known = state.meetings.byId.get(incoming.id);
  if (!known) return incoming;
  const merged = { ...known, ...incoming };
  if (hasPendingEdit(state, incoming.id))
    for (const field of typedFields) if (known[field]?.trim()) merged[field] = known[field] as string;
  return merged;
}

export function putMeeting({ meetings }: NotepadDraft, meeting: NotepadMeeting): void {
  meetings.byId = meetings.byId.with(meeting.id, meeting);
}

/** Changes nothing of a note that nobody has read. */
export function patchMeeting(state: NotepadDraft, id: Id, fields: Partial<NotepadMeeting>): void {
  const known = state.meetings.byId.get(id);
  if (known) putMeeting(state, { ...known, ...fields });
}
