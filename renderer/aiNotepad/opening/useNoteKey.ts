import { useRef } from 'react';
import type { Id } from '../../server/endpoints/pathParts';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { resolveServerMeetingId } from '../outbox/serverIds';

/** React key for components that are reset for each note. It stays the same when a new note gets its server ID. */
export function useNoteKey(meetingId: Id): string {
  const last = useRef({ id: meetingId, key: String(meetingId) });
  const { id, key } = last.current;
  const isSame = id === meetingId || (isLocalNoteId(id) && resolveServerMeetingId(id) === meetingId);
  last.current = { id: meetingId, key: isSame ? key : String(meetingId) };
  return last.current.key;
}
