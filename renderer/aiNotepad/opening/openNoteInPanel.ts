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
    dispatch(showNotesList());
    await dispatch(showMeetingAsync(getState().auth.sessionId ?? '', meetingId, { outsideList: true, focusNote }));
  };
