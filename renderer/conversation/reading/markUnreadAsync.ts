import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showUnread } from '../../chats/store/unreadState';
import { inOrder } from '../../foundation/session/inOrder';
import type { AppThunk } from '../../foundation/store/store';
import { isReadingRoom } from '../../notifications/notificationState';
import { rereadRoomListFields } from '../../realtime/rooms/refreshRoom';
import { chatService } from '../../server/chatService/chatService';
import { type MessageAddress, runMessageAction } from '../changes/runMessageAction';
import { markedUnreadRooms } from '../store/markedUnreadRooms';
import { flushRoomRead, markRoomReadAsync } from './readMarking';
import { readStateOf, recordOf } from './roomReadState';
import { followUnreadMark, holdRoomRead, releaseRoomRead } from './unreadMarks';

export type { MessageAddress };

/** Called when a room could not be marked as unread. The room then counts as read again. */
const resumeRoomRead =
  (roomId: MessageAddress['roomId'], wasUntold: boolean): AppThunk =>
  (dispatch, getState) => {
    dispatch(releaseRoomRead(roomId));
    // The failed request may have reached the server, and the room is then unread there. So it must be reported as read
    // again.
    Object.assign(recordOf(String(roomId)), { reportedServerId: null }, wasUntold && { dirty: true });
    if (isReadingRoom(getState(), findChatByRoomId(getState(), roomId)?.id)) dispatch(markRoomReadAsync(roomId));
    else dispatch(flushRoomRead(roomId));
  };

/**
 * Marks a room as unread, beginning with the given message. The room stays unread until the user opens it again or
 * marks it as read, here or on another device.
 */
export const markUnreadAsync =
  (message: MessageAddress): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { roomId, serverId } = message;
    const isHeld = () => markedUnreadRooms.has(String(roomId));
    let wasHeld = false;
    let wasUntold = false;
    const run = async (stillSignedIn: () => boolean) => {
      wasHeld = isHeld();
      // Keeps the open chat unread. Otherwise, it would be marked as read at once, because the user is looking at it.
      wasUntold = dispatch(holdRoomRead(roomId));
      const response = await inOrder(readStateOf(roomId), () =>
        chatService.markMessageUnread(getState().auth.sessionId, roomId, serverId),
      );
      const chat = findChatByRoomId(getState(), roomId);
      // If the user has opened the chat again during the request, the chat stays read.
      if (!chat || !stillSignedIn() || !isHeld()) return;
      dispatch(showUnread(chat.id, Math.max(Number(response?.unread_count) || 0, 1)));
      // The response doesn't say whether unread messages mention the user, and new messages may have arrived since. So
      // the unread state is loaded again.
      dispatch(rereadRoomListFields(roomId, { unread: true }));
    };
    const onFailure = () => {
      // If the user had already marked the room as unread before this failed request, the room stays unread.
      dispatch(wasHeld && isHeld() ? followUnreadMark(roomId, true) : resumeRoomRead(roomId, wasUntold));
      // If only the response was lost, the server has marked the room as unread. So the unread state is loaded again.
      dispatch(rereadRoomListFields(roomId, { unread: true }));
    };
    return dispatch(
      runMessageAction(message, { name: 'mark_unread', tag: '[messageActions/mark-unread]', run, onFailure }),
    );
  };
