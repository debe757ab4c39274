import { platform } from '../../../foundation/platform/platform';
import { startSessionTimer, stopSessionTimer } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { captureNotebookChosen } from '../../aiNotepadSlice';

const TIMER = 'capture start';
const PATIENCE_MS = 5000;

/** Asks the host to record. Shows an error if no recording begins within five seconds. */
export const startCapture = (): AppThunk => (dispatch, getState) => {
  clearCaptureTimeout();
  // If a capture is already running, the host only shows it, so there is no new recording to wait for.
  if (!getState().aiNotepad.zozuri.captureActive)
    startSessionTimer(TIMER, PATIENCE_MS, () => {
      // Otherwise, the next call that is recorded automatically would be saved in the notebook chosen for this recording.
      dispatch(captureNotebookChosen(null));
      showToast('ai_notepad_capture_not_started', 'error');
    });
  platform.zozuri.startCapture();
};

export const clearCaptureTimeout = (): void => stopSessionTimer(TIMER);
