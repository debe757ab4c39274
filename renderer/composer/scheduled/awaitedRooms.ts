import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { text } from '../../server/apiSchemas/schemaParts';

const Awaited = z.object({ chatId: text, roomId: z.number(), ids: z.array(z.number()) });

/**
 * IDs of the messages that are still scheduled in each room. They are stored, so that the user is told about a failed
 * message even after a restart.
 */
export const awaited = keptEntries('awaitedScheduled', Awaited, 100);

/** Loads the messages that were scheduled before a restart, so that the user is told if any of them fail. */
export const readAwaitedRooms = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  await lastingStorage.restored();
  const rooms = awaited.all(selectAccountKey(getState()) ?? '');
  if (rooms.length === 0) return;
  const { loadScheduledIfStaleAsync } = await import('./loadScheduledAsync');
  for (const { roomId } of rooms) void dispatch(loadScheduledIfStaleAsync(roomId));
};
