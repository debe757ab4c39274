import { platform } from '../../../foundation/platform/platform';
import { startSessionTimer, stopSessionTimer } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';

const TIMER = 'capture start';
const PATIENCE_MS = 5000;

/** Lets the host record. Whoever asked for it hears when nothing comes of it. */
export const startCapture = (): AppThunk => (_dispatch, getState) => {
  captureBegan();
  // One that runs already is shown.
  if (!getState().aiNotepad.zozuri.captureActive)
    startSessionTimer(TIMER, PATIENCE_MS, () => showToast('ai_notepad_capture_not_started', 'error'));
  platform.zozuri.startCapture();
};

export const captureBegan = (): void => stopSessionTimer(TIMER);
