import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { text } from '../../server/apiSchemas/schemaParts';

const Awaited = z.object({ chatId: text, roomId: z.number(), ids: z.array(z.number()) });

/** The scheduled messages of each room that are still to go out. Nobody may look at their chat when they don't. */
export const awaited = keptEntries('awaitedScheduled', Awaited, 100);

/** What was scheduled in an earlier run may have failed since, or may do so while its chat is closed. */
export const readAwaitedRooms = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  await lastingStorage.restored();
  const rooms = awaited.all(selectAccountKey(getState()) ?? '');
  if (rooms.length === 0) return;
  const { loadScheduledIfStaleAsync } = await import('./loadScheduledAsync');
  for (const { roomId } of rooms) void dispatch(loadScheduledIfStaleAsync(roomId));
};
