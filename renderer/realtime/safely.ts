import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';

/**
 * Logs the errors of an event handler instead of throwing them, because they must not stop the handling of other
 * events.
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
