import { lateBound } from '../foundation/lateBound';
import { type Asked, askedNow } from '../foundation/session/ChangeLog';
import type { AppThunk } from '../foundation/store/store';
import { isPayload, toWholeNumber } from '../server/chatAdapters/valueRules';
import { findChatIdByRoomId } from './findChatIdByRoomId';

/** Lays what the server tells of a room over its chat. A room that the list no longer has stays out of it. */
export const takeKnownRoom =
  (room: unknown, asked: Asked): AppThunk =>
  (dispatch, getState) => {
    const id = isPayload(room) ? toWholeNumber(room.id) : 0;
    if (id && findChatIdByRoomId(getState(), id)) dispatch(lateBound.getChatsActions().takeRoom(room, asked));
  };

/** Has the server change a room, and gives what takes over the room of its answer. */
export async function changeRoom(tell: () => Promise<{ room?: unknown } | null | undefined>): Promise<AppThunk> {
  const asked = askedNow();
  const answer = await tell();
  return takeKnownRoom(answer?.room, asked);
}
