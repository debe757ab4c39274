import type { AppThunk } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { Id } from '../../server/endpoints/pathParts';
import { showMeetingAsync } from '../list/showMeetingAsync';
import { resolveServerMeetingId } from '../outbox/serverIds';

/** Opens a note from anywhere in the window. One that was made offline may have its server id by now. */
export const openNoteInPanel =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(navigationSliceActions.toggleNotepadPanel(true));
    await dispatch(showMeetingAsync(getState().auth.sessionId ?? '', resolveServerMeetingId(meetingId)));
  };
