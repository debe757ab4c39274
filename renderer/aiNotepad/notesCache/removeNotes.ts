import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingDeleted } from '../aiNotepadSlice';
import { currentNotesUserId } from './currentNotesUserId';
import { uncacheNotes } from './notesRows';

/** Removes notes from the list and from this device, but not from the server. */
export const removeNotes =
  (ids: readonly Id[]): AppThunk =>
  (dispatch, getState) => {
    for (const id of ids) dispatch(meetingDeleted(id));
    const userId = currentNotesUserId(getState());
    if (userId) void uncacheNotes(userId, ids);
  };
