import { useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { isConversationCovered } from '../../navigation/isConversationCovered';
import { isOutOfSight } from '../../realtime/presence/activityTracker';
import { markedUnreadRooms } from '../store/markedUnreadRooms';

/**
 * Returns how many new messages have arrived behind a panel or a dialog, or while the window wasn't visible. 0 when the
 * user has marked the chat as unread, because old messages then count as unread too. Also 0 when the last message is the
 * user's own, for example a poll from its dialog, because the list must scroll to it.
 */
function countUnseen(state: RootState, chatId: string): number {
  const chat = state.chats.byId.get(chatId);
  const isHidden = isConversationCovered(state) || isPageCovered() || isOutOfSight();
  if (!chat?.unreadCount || !isHidden || markedUnreadRooms.has(String(chat.teamId))) return 0;
  const last = state.messages.byId.get(chat.messageIds.at(-1) ?? '');
  return String(last?.userId) === String(state.auth.currentUserId) ? 0 : chat.unreadCount;
}

/**
 * While a panel or a dialog covers the list, or the window isn't visible, the list stays at the first new message
 * instead of following the newest one. The user then sees all new messages afterwards.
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
