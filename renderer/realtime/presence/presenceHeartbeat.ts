import type { AppThunk } from '../../foundation/store/store';

export const startPresenceHeartbeat = (): AppThunk => () => {};
export const stopPresenceHeartbeat = (): AppThunk => () => {};
export const setSelfPresenceState =
  (_state: 'online' | 'idle'): AppThunk =>
  () => {};
export const nudgeHeartbeat = (): AppThunk => () => {};
