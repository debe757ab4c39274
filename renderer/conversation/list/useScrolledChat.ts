import { useMemo } from 'react';
import { shallowEqual, useSelector, useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { isWaitingOnlyOn, waitingCardMessageIds } from '../../people/approvals/waitingApprovals';
import type { Chat } from '../../server/chatAdapters/records';
import { newMessagesLineOf } from './newMessagesLineOf';
import { type ScrolledChat, toScrolledChat } from './scrollPositions';

/**
 * When a chat is opened, older messages are loaded until the first unread one is among them, or until this many are
 * loaded.
 */
const MOST_AT_ONCE = 200;

/** Moves the "new messages" line up when older unread messages have been loaded. */
function withRaisedLine(chat: ScrolledChat, { messages, auth }: RootState): ScrolledChat {
  const { messageIds, newMessagesLineId, newMessagesAbove: unreadCount = 0 } = chat;
  const place = newMessagesLineId && unreadCount > 0 ? messageIds.indexOf(newMessagesLineId) : 0;
  if (place <= 0) return chat;
  const above = { messageIds: messageIds.slice(0, place), messagesById: messages.byId, unreadCount };
  const line = newMessagesLineOf({ ...above, currentUserId: auth.currentUserId });
  return line?.newMessagesLineId ? { ...chat, ...line } : chat;
}

/** Adds the "new messages" line as soon as the messages are loaded. */
function withNewMessagesLine(chat: ScrolledChat, state: RootState, isLoading: boolean): ScrolledChat {
  const { openUnreadCount: unreadCount = 0, isDirty, isTopScroll, isBottomScroll, historyLoadError, messageIds } = chat;
  if (isDirty || isLoading) return chat;
  if (unreadCount <= 0) return withRaisedLine(chat, state);
  // After an outage, the newest messages may still be missing, and the unread ones are usually among them. The list then
  // gets no line and opens at its end, where the user continues to read.
  if (isBottomScroll) return { ...chat, openUnreadCount: 0 };
  const { messages, auth } = state;
  const { currentUserId } = auth;
  const isGrowing = isTopScroll && !historyLoadError && messageIds.length < MOST_AT_ONCE;
  const unread = { messageIds, messagesById: messages.byId, currentUserId, unreadCount, isGrowing };
  const line = newMessagesLineOf(unread);
  return line ? { ...chat, openUnreadCount: 0, ...line } : chat;
}

export function useScrolledChat(chatId: string): ScrolledChat {
  const { getState } = useStore<RootState>();
  const chat = useSelector((state: RootState) => toScrolledChat(state.chats.byId.get(chatId) as Chat), shallowEqual);
  const isLoading = useSelector((state: RootState) => state.chats.historyLoads.includes(chatId));
  const waitingIds = useSelector(
    (state: RootState) => (isWaitingOnlyOn(state, chatId) ? waitingCardMessageIds(chat, state.messages.byId) : null),
    shallowEqual,
  );
  return useMemo(() => {
    // The user has hidden everything except pending approval requests. These may be so few that filling the view would
    // load the whole history, so nothing more is loaded.
    if (waitingIds) return { ...chat, messageIds: waitingIds, isTopScroll: false, isBottomScroll: false };
    return withNewMessagesLine(chat, getState(), isLoading);
  }, [chat, waitingIds, isLoading, getState]);
}
