import { lateBound } from '../foundation/lateBound';
import type { AppThunk } from '../foundation/store/store';
import { isPayload, toWholeNumber } from '../server/chatAdapters/valueRules';
import { findChatIdByRoomId } from './findChatIdByRoomId';

/** Lays what the server tells of a room over its chat. A room that the list no longer has stays out of it. */
export const takeKnownRoom =
  (room: unknown): AppThunk =>
  (dispatch, getState) => {
    const id = isPayload(room) ? toWholeNumber(room.id) : 0;
    if (id && findChatIdByRoomId(getState(), id)) dispatch(lateBound.getChatsActions().takeRoom(room));
  };
