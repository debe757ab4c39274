import type { AppThunk } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { Id } from '../../server/endpoints/pathParts';
import { showMeetingAsync } from '../list/showMeetingAsync';
import { showNotesList } from '../list/showNotesList';

/** Opens a note from anywhere in the app, whatever list the notepad shows. */
export const openNoteInPanel =
  (meetingId: Id, { focusNote = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(navigationSliceActions.toggleNotepadPanel(true));
    const { sessionId } = getState().auth;
    const opening = dispatch(showMeetingAsync(sessionId ?? '', meetingId, { outsideList: true, focusNote }));
    // Called after the note is selected. Otherwise, after a start, the note of the last run would appear first.
    dispatch(showNotesList());
    await opening;
  };
