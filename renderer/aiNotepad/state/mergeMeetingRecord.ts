import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotepadDraft } from './aiNotepadState';

/** A note of which some fields may be missing. */
export type MeetingFields = Partial<NotepadMeeting> & Pick<NotepadMeeting, 'id'>;

const typedFields = ['title', 'excerpt', 'notes_html', 'notes'] as const;

/** True when the user has typed text that the server doesn't have yet. */
export function hasPendingEdit({ noteEditorByMeeting, outbox }: NotepadDraft, id: Id): boolean {
  return (
    Boolean(noteEditorByMeeting[String(id)]?.dirty) ||
    outbox.entries.some(
      ({ kind, meetingId }) => String(meetingId) === String(id) && (kind === 'note_save' || kind === 'create_note'),
    )
  );
}

/**
 * Marks a note as failed if its recording or document couldn't be sent from this device. The server is still waiting
 * for this file and reports "processing".
 */
export function withUploadFailure({ lackingFile }: NotepadDraft, meeting: NotepadMeeting): NotepadMeeting {
  const isWaiting = meeting.status === 'processing' && !meeting.processing_stage;
  return isWaiting && lackingFile.includes(String(meeting.id)) ? { ...meeting, status: 'failed' } : meeting;
}

/** Updates a known note with new fields, but keeps text that the server doesn't have yet. */
export function mergeMeetingRecord(state: NotepadDraft, given: MeetingFields): NotepadMeeting {
  const incoming = withUploadFailure(state, given);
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

/** Does nothing if the note isn't loaded. */
export function patchMeeting(state: NotepadDraft, id: Id, fields: Partial<NotepadMeeting>): void {
  const known = state.meetings.byId.get(id);
  if (known) putMeeting(state, { ...known, ...fields });
}
