import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { checkConnectivityWeb } from './checkConnectivityWeb';
import { serverDownWatch } from './serverDownWatch';

/**
 * Milliseconds between the first checks of the server in an outage. Short, so that the app works again soon after an
 * outage of a few seconds.
 */
const FIRST_PAUSES_MS = [2000, 3000, 5000, 8000, 12_000];
const PROBE_EVERY_MS = 15_000;

/** Checks the server at once, and then repeatedly until `stopServerDownTimer` is called. */
export const keepProbing =
  (probes = 0): AppThunk =>
  (dispatch) => {
    const pauseMs = FIRST_PAUSES_MS[probes] ?? PROBE_EVERY_MS;
    serverDownWatch.serverDownTimer = setTimeout(() => dispatch(keepProbing(probes + 1)), pauseMs);
    try {
      dispatch(checkConnectivityWeb());
    } catch (error) {
      log.error('[commonactions] setServerDownEnable error->', (error as Error).stack);
    }
  };
