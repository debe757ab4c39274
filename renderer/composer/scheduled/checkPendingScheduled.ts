import { persistentStorage } from '../../foundation/session/persistentStorage';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { pendingScheduled } from './pendingScheduled';

/** Loads the messages that were scheduled before a restart, so that the user is told if any of them fail. */
export const checkPendingScheduled = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  await persistentStorage.restored();
  const rooms = pendingScheduled.all(selectAccountKey(getState()) ?? '');
  if (rooms.length === 0) return;
  const { loadScheduledIfStaleAsync } = await import('./loadScheduledAsync');
  for (const { roomId } of rooms) void dispatch(loadScheduledIfStaleAsync(roomId));
};
