import { platform } from '../../../foundation/platform/platform';
import { startSessionTimer, stopSessionTimer } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';

const TIMER = 'capture start';
const PATIENCE_MS = 5000;

/** Lets the host record. Whoever asked for it hears when nothing comes of it. */
export const startCapture = (): AppThunk => (_dispatch, getState) => {
  platform.zozuri.startCapture();
  stopSessionTimer(TIMER);
  startSessionTimer(TIMER, PATIENCE_MS, () => {
    if (!getState().aiNotepad.zozuri.captureActive) showToast('ai_notepad_capture_not_started', 'error');
  });
};
