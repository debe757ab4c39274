import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showUnread } from '../../chats/store/unreadState';
import { inOrder } from '../../foundation/session/inOrder';
import type { AppThunk } from '../../foundation/store/store';
import { isReadingRoom } from '../../notifications/notificationState';
import { rereadRoomListFields } from '../../realtime/rooms/refreshRoom';
import { chatService } from '../../server/chatService/chatService';
import { type MessageAddress, runMessageAction } from '../changes/runMessageAction';
import { heldRooms } from '../store/heldRooms';
import { flushRoomRead, markRoomReadAsync } from './readMarking';
import { readStateOf, recordOf } from './roomReadState';
import { followUnreadMark, holdRoomRead, releaseRoomRead } from './unreadMarks';

export type { MessageAddress };

/** The room could not be left unread: what was read before is so again. */
const resumeRoomRead =
  (roomId: MessageAddress['roomId'], wasUntold: boolean): AppThunk =>
  (dispatch, getState) => {
    dispatch(releaseRoomRead(roomId));
    // Only the answer may have been lost: then the server has the room unread until it is told again.
    Object.assign(recordOf(String(roomId)), { toldServerId: null }, wasUntold && { dirty: true });
    if (isReadingRoom(getState(), findChatByRoomId(getState(), roomId)?.id)) dispatch(markRoomReadAsync(roomId));
    else dispatch(flushRoomRead(roomId));
  };

/** Leaves a room unread from one of its messages on, until the person opens it again. */
export const markUnreadAsync =
  (message: MessageAddress): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { roomId, serverId } = message;
    const isHeld = () => heldRooms.has(String(roomId));
    let wasHeld = false;
    let wasUntold = false;
    const run = async (stillSignedIn: () => boolean) => {
      wasHeld = isHeld();
      // The open conversation would be marked read again at once.
      wasUntold = dispatch(holdRoomRead(roomId));
      const answer = await inOrder(readStateOf(roomId), () =>
        chatService.markMessageUnread(getState().auth.sessionId, roomId, serverId),
      );
      const chat = findChatByRoomId(getState(), roomId);
      // The person may have opened the chat again since, which reads it.
      if (!chat || !stillSignedIn() || !isHeld()) return;
      dispatch(showUnread(chat.id, Math.max(Number(answer?.unread_count) || 0, 1)));
      // The answer knows nothing of a message that came since, nor whether one of them mentions the person.
      dispatch(rereadRoomListFields(roomId, { unread: true }));
    };
    const onFailure = () => {
      // An earlier mark still stands.
      dispatch(wasHeld && isHeld() ? followUnreadMark(roomId, true) : resumeRoomRead(roomId, wasUntold));
      // Only the answer may have been lost.
      dispatch(rereadRoomListFields(roomId, { unread: true }));
    };
    return dispatch(
      runMessageAction(message, { name: 'mark_unread', tag: '[messageActions/mark-unread]', run, onFailure }),
    );
  };
