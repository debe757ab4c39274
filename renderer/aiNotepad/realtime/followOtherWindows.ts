import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { refreshActionItems } from '../actionItems/refreshActionItems';
import { meetingRemoved } from '../aiNotepadSlice';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { listenForNoteEvents, type NoteEvent } from '../noteEvents';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';
import { noteWindowIdFromLocation } from '../noteWindow/noteWindowIdentity';
import { syncOutbox } from '../outbox/outboxMirror';
import { reloadOpenNote } from './notepadInbox';

/** Reloads a note, because others may have changed it. Does nothing while the user has unsaved changes. */
export const reloadNote =
  (id: Id): AppThunk =>
  (dispatch, getState) => {
    const { sessionId } = getState().auth;
    const isIdle = selectMeetingById(getState(), id) && !selectNoteEditor(getState(), id)?.dirty;
    if (sessionId && isIdle) void dispatch(loadMeetingAsync(sessionId, id));
  };

const receive =
  ({ type, id }: NoteEvent, ownNote: string | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Otherwise, each of several browser tabs would load every note that a colleague changes.
    if (type === 'note-pushed' && ownNote === null) return;
    if (type !== 'note-deleted') {
      // A note keeps its old text while the Redux store lists a change of it as unsent. This can be the change that the
      // other window has just sent.
      await dispatch(syncOutbox());
      if (ownNote === null) dispatch(reloadNote(id));
      else if (ownNote === id) {
        void dispatch(refreshActionItems(id));
        void dispatch(reloadOpenNote(id));
      }
    } else if (selectMeetingById(getState(), id)) dispatch(meetingRemoved({ meetingId: id }));
  };

/**
 * Reloads or removes notes that were changed or deleted in another window, because each window has its own Redux store.
 */
export const followOtherWindows = (): AppThunk => (dispatch) => {
  const ownNote = noteWindowIdFromLocation();
  listenForNoteEvents((event) => void dispatch(receive(event, ownNote)));
};
