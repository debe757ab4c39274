/*
 * Finds where a summary of missed messages should start, from the chat's state in the store.
 */
import { selectCurrentUserId } from '../../auth/authSelectors';
import { newMessagesLineOf } from '../../conversation/list/newMessagesLineOf';
import { positiveIdOrNull } from '../../foundation/messageText/channelMentions';
import type { RootState } from '../../foundation/store/store';

/** Returns the server's ID of the first unread message in a chat. */
export function selectCatchUpSinceMessageId(state: RootState, chatId: string): number | null {
  const chat = state.chats.byId.get(chatId);
  if (!chat) return null;
  const { messageIds, openUnreadCount: unreadCount = 0, newMessagesLineId } = chat;
  const { byId: messagesById } = state.messages;
  const unread = { messageIds, messagesById, currentUserId: selectCurrentUserId(state), unreadCount };
  // An existing "new messages" line wins over the unread count, which may already be 0 while the
  // line is still shown.
  const key = newMessagesLineId ?? newMessagesLineOf(unread)?.newMessagesLineId;
  // The key is a local ID. If its message isn't in the store, there is no start and the result is
  // null.
  return positiveIdOrNull(key && messagesById.get(key)?.serverId);
}
