import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { clipsReadiness } from './clipsReadiness';
import { captureRequested } from './clipsSlice';

/** A global shortcut asks for a capture, such as "clips.captureRegion". */
export const runClipsShortcut =
  (action: string): AppThunk =>
  (dispatch, getState) => {
    const { ready, ...flags } = clipsReadiness(getState);
    if (ready) dispatch(captureRequested(action));
    else log.info('[clips/hotkey] ignored', { action, ...flags });
  };
