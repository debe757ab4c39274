import { startSessionTimer, stopSessionTimer } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { recordingsToCome, submitHeard } from '../handover/submitMeeting';

/** The host takes half a minute at most to write down the last words. */
const PATIENCE_MS = 45_000;
const TIMER = 'meeting hand-over';

/** A finished recording that the host never hands over still becomes a meeting, of what this page has heard. */
export const watchHandOver = (): AppThunk => (dispatch) => {
  stopSessionTimer(TIMER);
  startSessionTimer(TIMER, PATIENCE_MS, () => void dispatch(submitMissing()));
};

export const submitMissing = (): AppThunk<Promise<void>> => async (dispatch) => {
  for (const noteId of dispatch(recordingsToCome())) await dispatch(submitHeard(noteId));
};
