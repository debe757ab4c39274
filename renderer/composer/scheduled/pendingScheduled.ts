import { z } from 'zod';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { savedEntries } from '../../foundation/session/savedEntries';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { text } from '../../server/apiSchemas/schemaParts';

const Awaited = z.object({ chatId: text, roomId: z.number(), ids: z.array(z.number()) });

/**
 * IDs of the messages that are still scheduled in each room. They are stored, so that the user is told about a failed
 * message even after a restart.
 */
export const pendingScheduled = savedEntries('awaitedScheduled', Awaited, 100);

/** Loads the messages that were scheduled before a restart, so that the user is told if any of them fail. */
export const checkPendingScheduled = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  await persistentStorage.restored();
  const rooms = pendingScheduled.all(selectAccountKey(getState()) ?? '');
  if (rooms.length === 0) return;
  const { loadScheduledIfStaleAsync } = await import('./loadScheduledAsync');
  for (const { roomId } of rooms) void dispatch(loadScheduledIfStaleAsync(roomId));
};
