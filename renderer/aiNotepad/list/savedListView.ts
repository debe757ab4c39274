import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { listViewRestored, meetingPushed, meetingSelected } from '../aiNotepadSlice';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { aiNotepadService } from '../service/aiNotepadService';
import * as listViewStorage from './listViewStorage';

/** Restores the list and the open note as the user has left them. Only the first call has an effect. */
export const restoreListView = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { listView, selectedMeetingId, meetings } = getState().aiNotepad;
  if (listView.restored) return;
  const view = listViewStorage.readListView(currentNotesUserId(getState()));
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
 * Stores the selected list, its search, its order and the open note for the next start. Does nothing until the stored
 * values have been restored, because it would overwrite them.
 */
export const saveListView = (): AppThunk => (_dispatch, getState) => {
  const { restored, ...view } = getState().aiNotepad.listView;
  if (restored) listViewStorage.saveListView(currentNotesUserId(getState()), view);
};
