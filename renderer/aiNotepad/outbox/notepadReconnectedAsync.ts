import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { currentListParams, loadMeetingsAsync } from '../list/loadMeetingsAsync';
import { loadAudioOverviewAsync } from '../media/audioOverview';
import { resendPendingMeetings } from '../meetingAssistant/handover/submitMeeting';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { openMeeting } from '../opening/openMeeting';
import { reportConsent } from '../preferences/preferenceThunks';
import { sharedLoads } from '../sharedLoads';
import { drain } from './drain';

const catchUp = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { sessionId } = getState().auth;
  if (!sessionId) return;
  const stillSignedIn = whileSignedIn(getState);
  const { selectedMeetingId } = getState().aiNotepad;
  log.info('[aiNotepad/reconnect]', 'draining, then resyncing');
  await dispatch(reportConsent());
  if (!stillSignedIn()) return;
  await dispatch(drain());
  if (!stillSignedIn()) return;
  await dispatch(resendPendingMeetings());
  if (!stillSignedIn()) return;
  void dispatch(loadNotebooksAsync());
  await dispatch(loadMeetingsAsync(sessionId, currentListParams() ?? { page: 1, perPage: 20 }));
  if (selectedMeetingId === null || isLocalNoteId(selectedMeetingId) || !stillSignedIn()) return;
  // Loads the audio overview, because the push event about a new one may have been missed.
  void dispatch(loadAudioOverviewAsync(selectedMeetingId));
  await dispatch(openMeeting(sessionId, selectedMeetingId));
};

const runs = sharedLoads<void>();

/**
 * Sends waiting changes, and then loads the changes of others. Called when the network, the server or the push
 * connection is back, often several times in a row.
 */
export const notepadReconnectedAsync = (): AppThunk<Promise<void>> => (dispatch) =>
  runs.join('', () => dispatch(catchUp()));
