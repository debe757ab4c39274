import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppThunk } from '../../foundation/store/store';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import { chatService } from '../../server/chatService/chatService';
import { type MessageAddress, runMessageAction } from '../changes/runMessageAction';
import { holdRoomRead, releaseRoomRead } from './readMarking';

export type { MessageAddress };

/** Leaves a room unread from one of its messages on, until the person opens it again. */
export const markUnreadAsync =
  (message: MessageAddress): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { roomId, serverId } = message;
    const run = async (stillSignedIn: () => boolean) => {
      // The open conversation would be marked read again at once.
      dispatch(holdRoomRead(roomId));
      const answer = await chatService.markMessageUnread(getState().auth.sessionId, roomId, serverId);
      const chat = findChatByRoomId(getState(), roomId);
      if (!chat || !stillSignedIn()) return;
      const unread = { unreadCount: Math.max(Number(answer?.unread_count) || 0, 1), isUnread: true };
      setChatOverlay(chat.id, unread);
      dispatch(updateChat({ id: chat.id, ...unread, isFullAckReceived: false }));
      dispatch(setBadgeFromUnread());
    };
    const onFailure = () => dispatch(releaseRoomRead(roomId));
    return dispatch(
      runMessageAction(message, { name: 'mark_unread', tag: '[messageActions/mark-unread]', run, onFailure }),
    );
  };
