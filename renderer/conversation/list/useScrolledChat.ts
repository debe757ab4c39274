import { useMemo } from 'react';
import { shallowEqual, useSelector, useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { isWaitingOnlyOn, waitingCardMessageIds } from '../../people/approvals/waitingApprovals';
import type { Chat } from '../../server/chatAdapters/records';
import { newMessagesLineOf } from './newMessagesLineOf';
import { type ScrolledChat, toScrolledChat } from './scrollPlaces';

/** After a long absence no more than this is loaded towards the first unread message. */
const MOST_AT_ONCE = 200;

/** The line moves up with the older messages that were unread too. */
function withRaisedLine(chat: ScrolledChat, { messages, auth }: RootState): ScrolledChat {
  const { messageIds, newMessagesLineId, newMessagesAbove: unreadCount = 0 } = chat;
  const place = newMessagesLineId && unreadCount > 0 ? messageIds.indexOf(newMessagesLineId) : 0;
  if (place <= 0) return chat;
  const above = { messageIds: messageIds.slice(0, place), messagesById: messages.byId, unreadCount };
  const line = newMessagesLineOf({ ...above, currentUserId: auth.currentUserId });
  return line?.newMessagesLineId ? { ...chat, ...line } : chat;
}

/** What was unread when the chat was opened has its line once the messages are there. */
function withNewMessagesLine(chat: ScrolledChat, state: RootState, isLoading: boolean): ScrolledChat {
  const { openUnreadCount: unreadCount = 0, isDirty, isTopScroll, historyLoadError, messageIds } = chat;
  if (isDirty || isLoading) return chat;
  if (unreadCount <= 0) return withRaisedLine(chat, state);
  const { messages, auth } = state;
  const { currentUserId } = auth;
  const isGrowing = isTopScroll && !historyLoadError && messageIds.length < MOST_AT_ONCE;
  const unread = { messageIds, messagesById: messages.byId, currentUserId, unreadCount, isGrowing };
  const line = newMessagesLineOf(unread);
  return line ? { ...chat, openUnreadCount: 0, ...line } : chat;
}

/** What the list shows of its chat, and follows. */
export function useScrolledChat(chatId: string): ScrolledChat {
  const { getState } = useStore<RootState>();
  const chat = useSelector((state: RootState) => toScrolledChat(state.chats.byId.get(chatId) as Chat), shallowEqual);
  const isLoading = useSelector((state: RootState) => state.chats.historyLoads.includes(chatId));
  const waitingIds = useSelector(
    (state: RootState) => (isWaitingOnlyOn(state, chatId) ? waitingCardMessageIds(chat, state.messages.byId) : null),
    shallowEqual,
  );
  return useMemo(() => {
    // To fill the view with what waits could take the whole history.
    if (waitingIds) return { ...chat, messageIds: waitingIds, isTopScroll: false, isBottomScroll: false };
    return withNewMessagesLine(chat, getState(), isLoading);
  }, [chat, waitingIds, isLoading, getState]);
}
