import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isReadingRoom } from '../../notifications/notificationState';
import { announce } from '../../realtime/featureHooks';
import { markedUnreadRooms } from '../store/markedUnreadRooms';
import { newestKnown, newestLoadedServerId, type Room } from './hasNewest';
import { recordOf, roomReadState, stopReadTimers } from './roomReadState';

/**
 * The functions here handle rooms that the user has marked as unread, on this device or another one. Such a room isn't
 * marked as read just because it is open.
 */

/**
 * Keeps a room unread until the user opens it again. Returns true when the server still had to be told that the user
 * had read it.
 */
export const holdRoomRead =
  (roomId: Room): AppThunk<boolean> =>
  () => {
    if (!roomId) return false;
    const room = String(roomId);
    markedUnreadRooms.add(room);
    stopReadTimers(room);
    const record = roomReadState.get(room);
    const wasUntold = record?.dirty === true;
    if (record) Object.assign(record, { dirty: false, reportedServerId: null, isMeant: false, isMarkTold: false });
    return wasUntold;
  };

export const releaseRoomRead =
  (roomId: Room): AppThunk =>
  () =>
    void markedUnreadRooms.delete(String(roomId));

/**
 * Keeps a room unread if the user has marked it as unread. Set `isMarked` if this is certain. Otherwise, it is assumed
 * when the server reports unread messages in the open room, although the room was already reported as read.
 */
export const followUnreadMark =
  (roomId: Room, isMarked = false): AppThunk =>
  (dispatch, getState) => {
    const room = String(roomId);
    const { dirty, telling, reportedServerId } = recordOf(room);
    const isTold = reportedServerId !== null && reportedServerId >= newestKnown(getState(), room);
    const isAllTold = isTold && !dirty && telling === 0;
    const isShown = isReadingRoom(getState(), findChatByRoomId(getState(), room)?.id);
    if (!markedUnreadRooms.has(room)) {
      if (!isMarked && !(isAllTold && isShown)) return;
      dispatch(holdRoomRead(room));
    }
    recordOf(room).isMarkTold = true;
    // The messages that are unread again may mention the user, so the list of mentions is loaded again.
    void dispatch(announce('mentionsChanged', { roomId: room }));
  };

/**
 * True when the user has certainly marked the room as unread on another device: the server counts more unread messages
 * than have arrived since the room was read.
 */
export function isMarkedUnreadElsewhere(
  state: RootState,
  room: string,
  unreadCount: number,
  told: number | null,
): boolean {
  const loaded = (findChatByRoomId(state, room)?.messageIds ?? []).map((key) => state.messages.byId.get(key));
  if (told === null || !loaded.some((message) => message?.serverId && message.serverId <= told)) return false;
  const isOwn = (userId: unknown) => String(userId) === String(state.auth.currentUserId);
  const newer = loaded.filter((message) => (message?.serverId ?? 0) > told && !message?.threadOnly);
  return unreadCount > newer.filter((message) => !isOwn(message?.userId)).length;
}

/**
 * Keeps a room unread if its `unreadCount` in the room list shows that the user has marked it as unread on another
 * device. The room's newest messages must be loaded, because the count is compared with them.
 */
export const followUnreadCount =
  (roomId: Room, unreadCount: number): AppThunk =>
  (dispatch, getState) => {
    const told = recordOf(String(roomId)).reportedServerId;
    if (isMarkedUnreadElsewhere(getState(), String(roomId), unreadCount, told))
      dispatch(followUnreadMark(roomId, true));
  };

/** Called when the room was read, on this device or another one. */
export const roomIsRead =
  (roomId: Room): AppThunk =>
  (dispatch, getState) => {
    const room = String(roomId);
    const record = roomReadState.get(room);
    if (!record) return;
    if (record.isMarkTold) dispatch(releaseRoomRead(roomId));
    record.reportedServerId = newestLoadedServerId(getState(), room);
  };

/**
 * Called when the user is no longer a member of the room. If they join it again, all messages from their absence are
 * unread.
 */
export const forgetRoomRead =
  (roomId: Room): AppThunk =>
  (dispatch) => {
    const room = String(roomId);
    dispatch(holdRoomRead(room));
    dispatch(releaseRoomRead(room));
    roomReadState.delete(room);
  };
