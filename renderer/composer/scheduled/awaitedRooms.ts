import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { text } from '../../server/apiSchemas/schemaParts';

const Awaited = z.object({ chatId: text, roomId: z.number(), ids: z.array(z.number()) });

/**
 * IDs of the messages that are still scheduled in each room. They are stored so that the user can be told if one fails
 * while its chat is closed.
 */
export const awaited = keptEntries('awaitedScheduled', Awaited, 100);

/**
 * Checks the messages that were scheduled before the app was restarted. They may have failed meanwhile, or may fail
 * while their chat is closed.
 */
export const readAwaitedRooms = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  await lastingStorage.restored();
  const rooms = awaited.all(selectAccountKey(getState()) ?? '');
  if (rooms.length === 0) return;
  const { loadScheduledIfStaleAsync } = await import('./loadScheduledAsync');
  for (const { roomId } of rooms) void dispatch(loadScheduledIfStaleAsync(roomId));
};
