import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { listViewRestored, meetingPushed, meetingSelected } from '../aiNotepadSlice';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { aiNotepadService } from '../service/aiNotepadService';
import * as kept from '../storedListView';

/**
 * Restores the list as the user has left it, together with the open note. Does nothing if that has already happened.
 */
export const restoreListView = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { listView, selectedMeetingId, meetings } = getState().aiNotepad;
  if (listView.restored) return;
  const view = kept.readListView(currentNotesUserId(getState()));
  dispatch(listViewRestored(view));
  const meetingId = view?.openNoteId;
  if (meetingId == null || selectedMeetingId !== null) return;
  const isLocal = isLocalNoteId(meetingId);
  if (isLocal && !meetings.byId.has(meetingId)) return;
  dispatch(meetingSelected({ meetingId, outsideList: true }));
  const { sessionId } = getState().auth;
  if (isLocal || !sessionId) return;
  const stillSignedIn = whileSignedIn(getState);
  try {
    const meeting = await aiNotepadService.getMeeting(sessionId, meetingId);
    if (meeting && stillSignedIn()) dispatch(meetingPushed({ meeting, created: false }));
  } catch (failure) {
    log.warn('[aiNotepad/restoreListView]', 'note not read', failure);
  }
};

/**
 * Stores the view of the list. Does nothing until the previous view has been restored, which would otherwise be lost.
 */
export const saveListView = (): AppThunk => (_dispatch, getState) => {
  const { restored, ...view } = getState().aiNotepad.listView;
  if (restored) kept.saveListView(currentNotesUserId(getState()), view);
};
