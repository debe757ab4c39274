import { lateBound } from '../foundation/lateBound';
import { nextRequestNumber, type RequestNumber } from '../foundation/session/ChangeLog';
import type { AppThunk } from '../foundation/store/store';
import { isPayload, toWholeNumber } from '../server/chatAdapters/valueRules';
import { findChatIdByRoomId } from './findChatIdByRoomId';

/** Updates the chat of a room with the server's data. Does nothing when the room is no longer in the list. */
export const updateKnownRoom =
  (room: unknown, asked: RequestNumber): AppThunk =>
  (dispatch, getState) => {
    const id = isPayload(room) ? toWholeNumber(room.id) : 0;
    if (id && findChatIdByRoomId(getState(), id)) dispatch(lateBound.getChatsActions().upsertRoom(room, asked));
  };

/**
 * Runs `tell`, which sends a request that changes a room. Returns the action that updates the room from the response.
 */
export async function changeRoom(tell: () => Promise<{ room?: unknown } | null | undefined>): Promise<AppThunk> {
  const asked = nextRequestNumber();
  const response = await tell();
  return updateKnownRoom(response?.room, asked);
}
