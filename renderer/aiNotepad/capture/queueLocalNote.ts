import type { RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { newLocalNoteId } from '../notesCache/noteKeys';
import { outbox } from '../outbox/outbox';
import type { NotepadMeeting } from '../records/meetingRecords';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import { localNote } from './localNote';

export interface LocalNoteOptions {
  /** ID of a new note that is already shown. If missing, the note gets a new ID. */
  id?: string;
  text?: string;
  title?: string;
  structureWithAi?: boolean;
  idempotencyKey?: string;
}

/**
 * Stores a new note on this device, from where the outbox sends it to the server. Returns null when the note can't be
 * stored.
 */
export async function queueLocalNote(
  state: RootState,
  notebookId: Id | null | undefined,
  { id = newLocalNoteId(), text = '', title, structureWithAi, idempotencyKey }: LocalNoteOptions = {},
): Promise<NotepadMeeting | null> {
  const userId = currentNotesUserId(state);
  if (!userId) return null;
  const kept = await outbox.add({
    kind: 'create_note',
    userId,
    meetingId: id,
    idempotencyKey: idempotencyKey || newIdempotencyKey(),
    queuedAt: Date.now(),
    attempts: 0,
    lastAttemptAt: null,
    payload: {
      text,
      ...(title && { title }),
      ...(notebookId != null && { notebookId }),
      ...(structureWithAi && { structureWithAi }),
    },
  });
  return kept && localNote(id, { text, title, notebookId });
}
