import { CircleCheckBig } from 'lucide-react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isWaitingOnlyOn } from '../../people/approvals/waitingApprovals';
import { refreshChatHistory } from '../history/loadHistory';
import { NoteToSelfEmpty } from './NoteToSelfEmpty';

/**
 * True when the messages could not be loaded, and the chat shows only messages that were written on this device. The
 * error is then shown above them.
 */
export const isHistoryMissing = ({ chats, messages }: RootState, chatId: string): boolean => {
  const chat = chats.byId.get(chatId);
  return chat?.historyLoadError != null && chat.messageIds.every((id) => !messages.byId.get(id)?.serverId);
};

/** Shown instead of messages while they load, after a failure, and when there are none. */
export function NoMessages({ chatId }: { chatId: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const isLoading = useSelector((state: RootState) => state.chats.historyLoads.includes(chatId));
  const isWaitingOnly = useSelector((state: RootState) => isWaitingOnlyOn(state, chatId));
  const { historyLoadError, isNoteToSelf } = useSelector((state: RootState) => {
    const chat = state.chats.byId.get(chatId);
    return { historyLoadError: chat?.historyLoadError, isNoteToSelf: chat?.isNoteToSelf };
  }, shallowEqual);
  if (isLoading) return <ListPlaceholder state="loading" />;
  if (historyLoadError != null) {
    const text = [translator.__('chat_history_load_failed'), historyLoadError].filter(Boolean).join(' ');
    return <ListPlaceholder state="failed" text={text} onRetry={() => void dispatch(refreshChatHistory())} />;
  }
  if (isWaitingOnly) {
    return <ListPlaceholder state="empty" icon={CircleCheckBig} text={translator.__('chat_waiting_none')} />;
  }
  if (isNoteToSelf) return <NoteToSelfEmpty />;
  return <ListPlaceholder state="empty" icon={CircleCheckBig} text={translator.__('unread_blank_text')} />;
}
