import { useRef } from 'react';
import type { Id } from '../../server/endpoints/pathParts';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { resolveServerMeetingId } from '../outbox/serverIds';

/** For what is drawn anew for each note. One that was made here stays the same when the server gives it another id. */
export function useNoteKey(meetingId: Id): string {
  const last = useRef({ id: meetingId, key: String(meetingId) });
  const { id, key } = last.current;
  const isSame = id === meetingId || (isLocalNoteId(id) && resolveServerMeetingId(id) === meetingId);
  last.current = { id: meetingId, key: isSame ? key : String(meetingId) };
  return last.current.key;
}
