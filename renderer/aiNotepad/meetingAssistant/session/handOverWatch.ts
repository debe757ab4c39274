import { platform } from '../../../foundation/platform/platform';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { submitFromTranscript, undeliveredRecordings } from '../handover/submitMeeting';

const PATIENCE_MS = 45_000;
const TIMER = 'meeting hand-over';

/**
 * If the host doesn't deliver a finished recording in time, saves the recording with the transcript lines that this
 * page has received.
 */
export const watchHandOver = (): AppThunk => (dispatch) => {
  stopSessionTimer(TIMER);
  startSessionTimer(TIMER, PATIENCE_MS, () => void dispatch(submitUnlessWritten()));
};

/**
 * Waits again if the host is still transcribing, which can take minutes on a slow computer. Otherwise, saves the
 * received transcript lines.
 */
const submitUnlessWritten = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const host = await platform.zozuri.getCaptureState();
  if (stillSignedIn()) await dispatch(host?.isWritingDown ? watchHandOver() : submitUndeliveredRecordings());
};

const submitUndeliveredRecordings = (): AppThunk<Promise<void>> => async (dispatch) => {
  for (const noteId of dispatch(undeliveredRecordings())) await dispatch(submitFromTranscript(noteId));
};
