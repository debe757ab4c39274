import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';

/** Makes a handler of an event that fails into the log: neither the next event nor another caller is to suffer from it. */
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
