import { useMemo } from 'react';
import { shallowEqual, useSelector, useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { newMessagesLineOf } from './newMessagesLineOf';
import { type ScrolledChat, toScrolledChat } from './scrollPlaces';

/** What the list follows of its chat. What was unread when the chat was opened has its line once the messages are there. */
export function useScrolledChat(chatId: string): ScrolledChat {
  const { getState } = useStore<RootState>();
  const chat = useSelector((state: RootState) => toScrolledChat(state.chats.byId.get(chatId) as Chat), shallowEqual);
  const isLoading = useSelector((state: RootState) => state.chats.getHistoryinProgress);
  return useMemo(() => {
    const { openUnreadCount: unreadCount = 0, isDirty, messageIds } = chat;
    if (unreadCount <= 0 || isDirty || isLoading) return chat;
    const { messages, auth } = getState();
    const { currentUserId } = auth;
    const newMessagesLineId = newMessagesLineOf({
      messageIds,
      messagesById: messages.byId,
      currentUserId,
      unreadCount,
    });
    return { ...chat, openUnreadCount: 0, newMessagesLineId };
  }, [chat, isLoading, getState]);
}
