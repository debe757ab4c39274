/*
 * Brings a conversation in line with the deletion of one of its messages. Quotes of the message
 * are emptied first, then a reply being written to it loses its target, and finally the replies of
 * a deleted channel message are merged into the conversation.
 */
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { RealtimeEvents } from '../../realtime/featureHooks';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { mergeReleasedRepliesAsync } from '../history/mergeReleasedRepliesAsync';
import { updateMessage } from '../store/messageUpdates';

/** Marks a deleted message as deleted in all replies that quote it. */
const emptyQuotes =
  ({ messageIds }: Chat, serverId: number): AppThunk =>
  (dispatch, getState) => {
    const { byId } = getState().messages;
    for (const id of messageIds) {
      const quoted = byId.get(id)?.repliedMsg;
      // Quotes that are already marked are skipped, so a repeated event dispatches no further
      // updates for them.
      if (quoted?.id !== serverId || quoted.isDeleted) continue;
      dispatch(updateMessage({ id, repliedMsg: { ...quoted, isDeleted: true, message: '', attachment: null } }));
    }
  };

/** Updates the conversation when a message was deleted. Threads and pins are updated in their own `joinRealtime.ts`. */
export const messageRemovedFromRoom =
  ({ roomId, serverId, removed }: RealtimeEvents['messageRemoved']): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    // An undefined `serverId` would equal the missing quote ID of ordinary messages, and reading
    // `isDeleted` would then throw.
    if (!chat || !Number.isFinite(serverId)) return;
    dispatch(emptyQuotes(chat, serverId));
    if (chat.replyMessageBody?.serverId === serverId) {
      dispatch(updateChat({ id: chat.id, replyMessageBody: null }));
      showToast('chat_reply_target_removed', 'info');
    }
    // `removed` may be null, which counts as having no replies.
    const hadReplies = (removed?.thread?.replyCount ?? 0) > 0;
    if (hadReplies && isChannelChat(chat)) {
      void dispatch(mergeReleasedRepliesAsync({ chatId: chat.id, rootServerId: serverId }));
    }
  };
