/*
 * Turns server events about a whole room into changes of the chat list, announcements to other
 * features and reloads. A removal is applied locally at once, while a changed policy or a changed
 * room takes only the id from the payload and loads the rest through `refreshRoom`. That loader in
 * turn dispatches `roomDeleted` with nothing but a `roomId` when the server answers that the room
 * is closed, so the removal must not depend on other payload fields.
 */
import { deleteChat, removeChatIdFromPinned } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { blockTyping } from '../../foundation/inputGuard/writing';
import { lateBound } from '../../foundation/lateBound';
import { isOwnRemoval } from '../../foundation/session/runOwnRemoval';
import type { AppThunk } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import { toChatId } from '../../foundation/utils/chatIds';
import { isRoomInFront } from '../../notifications/notificationState';
import { numberOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { threadReplySignalled } from '../notices/threadNotices';
import { closeRoom, forgetReadReceiptSeed } from '../session/openRoom';
import { eventRoomId } from './eventIds';
import { refreshRoom } from './refreshRoom';

type RoomHandler = (payload: Payload) => AppThunk;

/** Handles the event that a room was deleted or that the user is no longer in it. */
export const roomDeleted: RoomHandler = (payload) => (dispatch, getState) => {
  const roomId = eventRoomId(payload);
  if (!roomId) return;
  // Leaves the room's channel before removing the chat, because a new message would add the chat again.
  dispatch(closeRoom(roomId));
  // Read before the chat is deleted, because the steps below still need it. A room that isn't
  // listed gives undefined, and its chat id is then derived from the room id.
  const chat = findChatByRoomId(getState(), roomId);
  setChatOverlay(chat?.id ?? toChatId(roomId, true), { isGone: true });
  if (chat) {
    // Checked before `closeChat`, while the room can still be in front. A removal that the user
    // started doesn't block typing.
    if (isRoomInFront(getState(), chat.id) && !isOwnRemoval(`room ${roomId}`)) blockTyping();
    dispatch(lateBound.getChatsActions().saveLeftRoomDraft(chat));
    dispatch(lateBound.getChatsActions().closeChat(chat.id));
    // Forgets that the user has closed the chat. Otherwise, it would stay hidden when the user joins the room again.
    chatCloseTimes.del(chat.id);
    dispatch(removeChatIdFromPinned(chat.id));
    dispatch(deleteChat(chat.id));
  }
  const number = numberOrNull(roomId);
  // `chatId` is null if the room wasn't in the chat list.
  if (number !== null) dispatch(announce('roomLeft', { roomId: number, chatId: chat?.id ?? null }));
};

export const roomRestored: RoomHandler = (payload) => (dispatch, getState) => {
  const roomId = eventRoomId(payload);
  if (!roomId) return;
  dispatch(announce('roomRestored', { roomId: Number(roomId) }));
  if (!findChatByRoomId(getState(), roomId)) dispatch(announce('unlistedRoomHeard', { roomId }));
};

/**
 * Needs no check of the id, because `loadRoom` returns at once without one.
 */
export const roomPolicyChanged: RoomHandler = (payload) => refreshRoom(eventRoomId(payload));

export const roomUpdated: RoomHandler = (payload) => (dispatch) => {
  const roomId = eventRoomId(payload);
  if (!roomId) return;
  forgetReadReceiptSeed(roomId);
  dispatch(announce('roomMembersChanged', { roomId }));
  dispatch(refreshRoom(roomId));
};

export const threadsChanged: RoomHandler = (payload) => (dispatch) => {
  const { room_id: roomId, root_id: rootId } = payload as Readonly<Record<'room_id' | 'root_id', string | number>>;
  dispatch(announce('threadsChanged', { roomId, rootId }));
  dispatch(threadReplySignalled(roomId, rootId));
};
