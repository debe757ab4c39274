import { useMemo } from 'react';
import { shallowEqual, useSelector, useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { isWaitingOnlyOn, waitingCardMessageIds } from '../../people/approvals/waitingApprovals';
import type { Chat } from '../../server/chatAdapters/records';
import { newMessagesLineOf } from './newMessagesLineOf';
import { type ScrolledChat, toScrolledChat } from './scrollPlaces';

/** After a long absence no more than this is loaded towards the first unread message. */
const MOST_AT_ONCE = 200;

/** What was unread when the chat was opened has its line once the messages are there. */
function withNewMessagesLine(chat: ScrolledChat, { chats, messages, auth }: RootState): ScrolledChat {
  const { openUnreadCount: unreadCount = 0, isDirty, isTopScroll, historyLoadError, messageIds } = chat;
  if (unreadCount <= 0 || isDirty || chats.getHistoryinProgress) return chat;
  const { currentUserId } = auth;
  const isGrowing = isTopScroll && !historyLoadError && messageIds.length < MOST_AT_ONCE;
  const unread = { messageIds, messagesById: messages.byId, currentUserId, unreadCount, isGrowing };
  const newMessagesLineId = newMessagesLineOf(unread);
  return newMessagesLineId === undefined ? chat : { ...chat, openUnreadCount: 0, newMessagesLineId };
}

/** What the list shows of its chat, and follows. */
export function useScrolledChat(chatId: string): ScrolledChat {
  const { getState } = useStore<RootState>();
  const chat = useSelector((state: RootState) => toScrolledChat(state.chats.byId.get(chatId) as Chat), shallowEqual);
  const isLoading = useSelector((state: RootState) => state.chats.getHistoryinProgress);
  const waitingIds = useSelector(
    (state: RootState) => (isWaitingOnlyOn(state, chatId) ? waitingCardMessageIds(chat, state.messages.byId) : null),
    shallowEqual,
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the line waits for the end of a load
  return useMemo(() => {
    // To fill the view with what waits could take the whole history.
    if (waitingIds) return { ...chat, messageIds: waitingIds, isTopScroll: false, isBottomScroll: false };
    return withNewMessagesLine(chat, getState());
  }, [chat, waitingIds, isLoading, getState]);
}
