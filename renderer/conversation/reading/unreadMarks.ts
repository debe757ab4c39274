import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isReadingRoom } from '../../notifications/notificationState';
import { announce } from '../../realtime/featureHooks';
import { heldRooms } from '../store/heldRooms';
import { newestKnown, newestLoadedServerId, type Room } from './hasNewest';
import { recordOf, roomReadState, stopReadTimers } from './roomReadState';

/**
 * Rooms that the person has marked unread, here or at another device. They stay so while they show, until they are opened
 * again or read elsewhere.
 */

/** Leaves a room unread until it is opened again. Gives whether the server was still to be told of an earlier read. */
export const holdRoomRead =
  (roomId: Room): AppThunk<boolean> =>
  () => {
    if (!roomId) return false;
    const room = String(roomId);
    heldRooms.add(room);
    stopReadTimers(room);
    const record = roomReadState.get(room);
    const wasUntold = record?.dirty === true;
    if (record) Object.assign(record, { dirty: false, toldServerId: null, isMeant: false, isMarkTold: false });
    return wasUntold;
  };

export const releaseRoomRead =
  (roomId: Room): AppThunk =>
  () =>
    void heldRooms.delete(String(roomId));

/**
 * The server counts unread messages in the room. That is a mark of the person, made here or at another device, when it says
 * so, or had already heard that they have read all that there is.
 */
export const followUnreadMark =
  (roomId: Room, isMarked = false): AppThunk =>
  (dispatch, getState) => {
    const room = String(roomId);
    const { dirty, telling, toldServerId } = recordOf(room);
    const isTold = toldServerId !== null && toldServerId >= newestKnown(getState(), room);
    const isAllTold = isTold && !dirty && telling === 0;
    const isShown = isReadingRoom(getState(), findChatByRoomId(getState(), room)?.id);
    if (!heldRooms.has(room)) {
      if (!isMarked && !(isAllTold && isShown)) return;
      dispatch(holdRoomRead(room));
    }
    recordOf(room).isMarkTold = true;
    // What mentions the person there is unread again as well.
    void dispatch(announce('mentionsChanged', { roomId: room }));
  };

/**
 * Of so many unread messages, some are no newer than what the server was told to be read: the person has marked them, at a
 * device that this one didn't hear from. Only the messages that are loaded can be counted.
 */
export function isMark(state: RootState, room: string, unreadCount: number, told: number | null): boolean {
  const loaded = (findChatByRoomId(state, room)?.messageIds ?? []).map((key) => state.messages.byId.get(key));
  if (told === null || !loaded.some((message) => message?.serverId && message.serverId <= told)) return false;
  const isOwn = (userId: unknown) => String(userId) === String(state.auth.currentUserId);
  const newer = loaded.filter((message) => (message?.serverId ?? 0) > told && !message?.threadOnly);
  return unreadCount > newer.filter((message) => !isOwn(message?.userId)).length;
}

/** The server counts so many unread messages in a room whose newest ones are loaded. */
export const followUnreadCount =
  (roomId: Room, unreadCount: number): AppThunk =>
  (dispatch, getState) => {
    const told = recordOf(String(roomId)).toldServerId;
    if (isMark(getState(), String(roomId), unreadCount, told)) dispatch(followUnreadMark(roomId, true));
  };

/** The room has been read, here or at another device. */
export const roomIsRead =
  (roomId: Room): AppThunk =>
  (dispatch, getState) => {
    const room = String(roomId);
    const record = roomReadState.get(room);
    if (!record) return;
    if (record.isMarkTold) dispatch(releaseRoomRead(roomId));
    record.toldServerId = newestLoadedServerId(getState(), room);
  };

/** The person is no longer in the room: once they are back, they have seen nothing of what came meanwhile. */
export const forgetRoomRead =
  (roomId: Room): AppThunk =>
  (dispatch) => {
    const room = String(roomId);
    dispatch(holdRoomRead(room));
    dispatch(releaseRoomRead(room));
    roomReadState.delete(room);
  };
