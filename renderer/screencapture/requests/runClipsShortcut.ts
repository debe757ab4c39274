import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { clipsReadiness } from './clipsReadiness';
import { captureRequested } from './clipsSlice';

/** Starts the capture that a global shortcut or a menu item requests, for example `clips.captureRegion`. */
export const runClipsShortcut =
  (action: string): AppThunk =>
  (dispatch, getState) => {
    const { ready, ...flags } = clipsReadiness(getState);
    if (ready) dispatch(captureRequested(action));
    else log.info('[clips/hotkey] ignored', { action, ...flags });
  };
