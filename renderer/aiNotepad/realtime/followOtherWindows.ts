import type { AppThunk } from '../../foundation/store/store';
import { meetingRemoved } from '../aiNotepadSlice';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { listenForNoteEvents, type NoteEvent } from '../noteEvents';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';

const receive =
  ({ type, id }: NoteEvent): AppThunk =>
  (dispatch, getState) => {
    const meeting = selectMeetingById(getState(), id);
    if (!meeting) return;
    const { sessionId } = getState().auth;
    if (type === 'note-deleted') dispatch(meetingRemoved({ meetingId: id }));
    else if (sessionId && !selectNoteEditor(getState(), id)?.dirty) void dispatch(loadMeetingAsync(sessionId, id));
  };

/** Each window has notes of its own: what is changed or deleted in one is read again or dropped in the others. */
export const followOtherWindows = (): AppThunk => (dispatch) => {
  listenForNoteEvents((event) => dispatch(receive(event)));
};
