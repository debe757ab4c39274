import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { outboxSynced } from '../aiNotepadSlice';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { hasUnsentBlocks } from '../state/outlineEdit';
import { type OutboxEntry, outbox } from './outbox';

/** False for text that the server has received, and for drafts that aren't to be sent yet. */
export function isWaiting(entry: OutboxEntry): boolean {
  if (entry.kind === 'outline_save') return hasUnsentBlocks(entry.payload);
  return entry.kind !== 'section_draft' && !(entry.kind === 'note_save' && entry.payload.sent);
}

/** Updates the list of waiting changes in the Redux store. */
export const syncOutbox = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const userId = currentNotesUserId(getState());
  const entries = userId ? await outbox.read(userId) : [];
  if (currentNotesUserId(getState()) === userId) dispatch(outboxSynced({ entries: entries.filter(isWaiting) }));
};

/** Deletes all waiting changes of a note and returns their number. */
export const dropQueuedWrites =
  (meetingId: Id): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    const userId = currentNotesUserId(getState());
    if (!userId) return 0;
    const count = await outbox.removeMeetingEntries(userId, meetingId);
    await dispatch(syncOutbox());
    return count;
  };
