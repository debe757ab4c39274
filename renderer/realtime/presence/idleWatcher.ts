import type { AppThunk } from '../../foundation/store/store';

export const startIdleWatcher = (): AppThunk => () => {};
export const stopIdleWatcher = (): AppThunk => () => {};
/** False while the person's idling is not to be told. */
export const selfPresenceStateChanged =
  (_isIdle: boolean): AppThunk<boolean> =>
  () =>
    true;
