import { useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { isConversationCovered } from '../../navigation/isConversationCovered';
import { heldRooms } from '../store/heldRooms';

/** What the person has marked unread is nothing new to them. */
function countUnseen(state: RootState, chatId: string): number {
  const chat = state.chats.byId.get(chatId);
  return chat && isConversationCovered(state) && !heldRooms.has(String(chat.teamId)) ? chat.unreadCount : 0;
}

/**
 * Nobody sees what comes in behind a panel: a list that was at its end waits at the first of it, as after a click on the
 * chat.
 */
export function useNewsBehindPanel(chatId: string, messageCount: number, isAtEnd: boolean): void {
  const dispatch = useDispatch<AppDispatch>();
  const unseen = useSelector((state: RootState) => countUnseen(state, chatId));
  const wasAtEnd = useRef(isAtEnd);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each further message the first one is found anew
  useEffect(() => {
    if (!unseen) wasAtEnd.current = isAtEnd;
    else if (wasAtEnd.current) {
      dispatch(updateChat({ id: chatId, openUnreadCount: unseen, newMessagesLineId: null, landOnAnchorPending: true }));
    }
  }, [dispatch, chatId, unseen, messageCount, isAtEnd]);
}
