import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingRemoved } from '../aiNotepadSlice';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { listenForNoteEvents, type NoteEvent } from '../noteEvents';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';

/** Others may have changed the note. What is being typed here comes first. */
export const rereadNote =
  (id: Id): AppThunk =>
  (dispatch, getState) => {
    const { sessionId } = getState().auth;
    const isIdle = selectMeetingById(getState(), id) && !selectNoteEditor(getState(), id)?.dirty;
    if (sessionId && isIdle) void dispatch(loadMeetingAsync(sessionId, id));
  };

const receive =
  ({ type, id }: NoteEvent): AppThunk =>
  (dispatch, getState) => {
    if (type === 'note-changed') dispatch(rereadNote(id));
    else if (selectMeetingById(getState(), id)) dispatch(meetingRemoved({ meetingId: id }));
  };

/** Each window has notes of its own: what is changed or deleted in one is read again or dropped in the others. */
export const followOtherWindows = (): AppThunk => (dispatch) => {
  listenForNoteEvents((event) => dispatch(receive(event)));
};
