import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';

/**
 * Logs errors of an event handler instead of throwing them, so that the next event and other callers aren't affected.
 */
export const safely =
  <Event>(name: string, handle: (event: Event) => AppThunk) =>
  (event: Event): AppThunk =>
  (dispatch) => {
    try {
      dispatch(handle(event));
    } catch (failure) {
      log.error(`[tarnisRealtime ${name}]`, failure);
    }
  };
