import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { RealtimeEvents } from '../../realtime/featureHooks';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomTests';
import { mergeReleasedRepliesAsync } from '../history/mergeReleasedRepliesAsync';
import { updateMessage } from '../store/messageUpdates';

/** Whoever quotes the message shows that it is gone. */
const emptyQuotes =
  ({ messageIds }: Chat, serverId: number): AppThunk =>
  (dispatch, getState) => {
    const { byId } = getState().messages;
    for (const id of messageIds) {
      const quoted = byId.get(id)?.repliedMsg;
      if (quoted?.id !== serverId || quoted.isDeleted) continue;
      dispatch(updateMessage({ id, repliedMsg: { ...quoted, isDeleted: true, message: '', attachment: null } }));
    }
  };

/**
 * What the conversation does when a message is gone. Threads and pins look after their own (`joinRealtime.ts` there).
 */
export const messageRemovedFromRoom =
  ({ roomId, serverId, removed }: RealtimeEvents['messageRemoved']): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    if (!chat || !Number.isFinite(serverId)) return;
    dispatch(emptyQuotes(chat, serverId));
    if (chat.replyMessageBody?.serverId === serverId) {
      dispatch(updateChat({ id: chat.id, replyMessageBody: null }));
      showToast('chat_reply_target_removed', 'info');
    }
    const hadReplies = (removed?.thread?.replyCount ?? 0) > 0;
    if (hadReplies && isChannelChat(chat)) {
      void dispatch(mergeReleasedRepliesAsync({ chatId: chat.id, rootServerId: serverId }));
    }
  };
