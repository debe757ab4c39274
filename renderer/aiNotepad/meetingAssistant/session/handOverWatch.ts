import { platform } from '../../../foundation/platform/platform';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { recordingsToCome, submitHeard } from '../handover/submitMeeting';

const PATIENCE_MS = 45_000;
const TIMER = 'meeting hand-over';

/** A finished recording that the host never hands over still becomes a meeting, of what this page has heard. */
export const watchHandOver = (): AppThunk => (dispatch) => {
  stopSessionTimer(TIMER);
  startSessionTimer(TIMER, PATIENCE_MS, () => void dispatch(submitUnlessWritten()));
};

/** What is said fast, or on a slow machine, is written down for minutes after the stop. */
const submitUnlessWritten = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const host = await platform.zozuri.getCaptureState();
  if (stillSignedIn()) await dispatch(host?.isWritingDown ? watchHandOver() : submitMissing());
};

export const submitMissing = (): AppThunk<Promise<void>> => async (dispatch) => {
  for (const noteId of dispatch(recordingsToCome())) await dispatch(submitHeard(noteId));
};
