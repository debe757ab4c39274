import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { outboxSynced } from '../aiNotepadSlice';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { hasUnsentBlocks } from '../state/outlineEdit';
import { type OutboxEntry, outbox } from './outbox';

/** Not what the server has taken, or what is not to be sent yet. */
export function isWaiting(entry: OutboxEntry): boolean {
  if (entry.kind === 'outline_save') return hasUnsentBlocks(entry.payload);
  return entry.kind !== 'section_draft' && !(entry.kind === 'note_save' && entry.payload.sent);
}

/** Tells the store what waits on this device for the server. */
export const syncOutbox = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const userId = currentNotesUserId(getState());
  const entries = userId ? await outbox.read(userId) : [];
  if (currentNotesUserId(getState()) === userId) dispatch(outboxSynced({ entries: entries.filter(isWaiting) }));
};

/** Forgets what was to be sent of a note. Answers how much it was. */
export const dropQueuedWrites =
  (meetingId: Id): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    const userId = currentNotesUserId(getState());
    if (!userId) return 0;
    const count = await outbox.removeMeetingEntries(userId, meetingId);
    await dispatch(syncOutbox());
    return count;
  };
