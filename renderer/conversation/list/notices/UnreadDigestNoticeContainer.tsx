/*
 * Connects the summary offer to the store: it needs both settings of `askAi` and enough unread
 * messages. Accepting hides the offer before the summary is requested.
 */
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { catchUpOnChatAsync } from '../../../askAi/chat/askInChatAsync';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { UnreadDigestNotice } from './UnreadDigestNotice';

const LEAST_UNREAD = 10;

const selectUnreadCount = (chatId: string) => (state: RootState) => {
  const { openUnreadCount = 0, unreadCount = 0 } = state.chats.byId.get(chatId) ?? {};
  // The two counters can differ, and the larger one counts: 0 and 12 give 12. A chat that isn't in
  // the store gives 0.
  return Math.max(openUnreadCount, unreadCount);
};

/**
 * Offers a summary when the user opens a chat with many unread messages. The offer stays after the messages were read.
 */
export function UnreadDigestNoticeContainer({ chatId }: { chatId: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const isOffered = useSelector(({ askAi }: RootState) => askAi.summariesEnabled && askAi.unreadDigestEnabled);
  const now = useSelector(selectUnreadCount(chatId));
  // `useState` keeps the value of the first render, so later changes of the counters neither
  // remove the offer nor cause one.
  const [count] = useState(now);
  const [isDismissed, setDismissed] = useState(false);
  if (!isOffered || isDismissed || count < LEAST_UNREAD) return null;
  const catchUp = () => {
    setDismissed(true);
    void dispatch(catchUpOnChatAsync(chatId));
  };
  return <UnreadDigestNotice count={count} onCatchUp={catchUp} onDismiss={() => setDismissed(true)} />;
}
