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
    if (type === 'note-deleted') {
      if (selectMeetingById(getState(), id)) dispatch(meetingRemoved({ meetingId: id }));
      return;
    }
    // Main windows receive push events themselves, and other note windows show another note.
    if (type === 'note-pushed' && ownNote !== id) return;
    // A note keeps its old text while the Redux store lists a change of it as unsent. This can be the change that the
    // other window has just sent.
    await dispatch(syncOutbox());
    if (type === 'note-changed') dispatch(reloadNote(id));
    else {
      void dispatch(refreshActionItems(id));
      void dispatch(reloadOpenNote(id));
    }
  };

/**
 * Reloads or removes notes that were changed or deleted in another window, because each window has its own Redux store.
 */
export const followOtherWindows = (): AppThunk => (dispatch) => {
  const ownNote = noteWindowIdFromLocation();
  listenForNoteEvents((event) => void dispatch(receive(event, ownNote)));
};
