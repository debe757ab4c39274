import { useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { isConversationCovered } from '../../navigation/isConversationCovered';
import { markedUnreadRooms } from '../store/markedUnreadRooms';

/**
 * Returns how many new messages have arrived behind a panel. 0 when the user has marked the chat as unread, because old
 * messages then count as unread too.
 */
function countUnseen(state: RootState, chatId: string): number {
  const chat = state.chats.byId.get(chatId);
  return chat && isConversationCovered(state) && !markedUnreadRooms.has(String(chat.teamId)) ? chat.unreadCount : 0;
}

/**
 * While a panel covers the list, the list stays at the first new message instead of following the newest one. The user
 * then sees all new messages when the panel closes.
 */
export function useStopAtUnread(chatId: string, messageCount: number, isAtEnd: boolean): void {
  const dispatch = useDispatch<AppDispatch>();
  const unseen = useSelector((state: RootState) => countUnseen(state, chatId));
  const wasAtEnd = useRef(isAtEnd);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message requires another search for the first one
  useEffect(() => {
    if (!unseen) wasAtEnd.current = isAtEnd;
    else if (wasAtEnd.current) {
      dispatch(updateChat({ id: chatId, openUnreadCount: unseen, newMessagesLineId: null, landOnAnchorPending: true }));
    }
  }, [dispatch, chatId, unseen, messageCount, isAtEnd]);
}
