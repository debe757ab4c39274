import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isOvertaken } from '../../realtime/messages/messageOrder';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { handleCommonErr } from '../../server/handleCommonErr';
import { addMessages, deleteMessages } from '../operations/messageUpdates';
import { addUnknownAuthors } from './addUnknownAuthors';
import { serverIdRange } from './mergeHistoryPage';
import type { HistoryPage } from './readHistoryPage';

/** A page's messages over what is known of them. What an event changed or removed since the page was asked for stays so. */
export function currentMessages(page: readonly Message[], asked: RootState, now: RootState): Message[] {
  return page.flatMap((message) => {
    const known = now.messages.byId.get(message.id);
    const earlier = asked.messages.byId.get(message.id);
    if (earlier && !known) return [];
    if (earlier && earlier !== known) return { ...message, ...known };
    return { ...known, ...message, isDelivered: message.isDelivered ?? known?.isDelivered ?? null };
  });
}

/** The ids that the server gave to the loaded messages. */
export const shownRange = ({ messages }: RootState, { messageIds }: Pick<Chat, 'messageIds'>) =>
  serverIdRange(messageIds.map((key) => messages.byId.get(key)));

/**
 * Up to which id a page tells of all messages that there are. One that was known before the newest page was asked for, and
 * isn't in it, is gone.
 */
export function completeUpTo({ isNewest, to }: HistoryPage, chatId: string, asked: RootState): number {
  const chat = asked.chats.byId.get(chatId);
  return isNewest && chat ? Math.max(to, shownRange(asked, chat).highest) : to;
}

/** Shows the messages of the keys in a chat, and forgets those that it showed before. */
export const showHistory =
  (chatId: string, messages: readonly Message[], messageIds: readonly string[], fields: Partial<Chat>): AppThunk =>
  (dispatch, getState) => {
    const shown = getState().chats.byId.get(chatId)?.messageIds ?? [];
    const now = { lastGetHistoryTimeStamp: Date.now(), historyLoadError: null };
    dispatch(addMessages(Object.fromEntries(messages.map((message) => [message.id, message]))));
    dispatch(updateChat({ ...now, ...fields, id: chatId, messageIds: [...messageIds] }));
    const kept = new Set(messageIds);
    const left = shown.filter((key) => !kept.has(key));
    if (left.length > 0) dispatch(deleteMessages(left));
    dispatch(addUnknownAuthors(messages));
  };

/** Whether a message came since `asked` that is not shown: where newer ones are missing, events add none. */
export function hasMissedArrival(chatId: string, asked: RootState, now: RootState): boolean {
  const chat = now.chats.byId.get(chatId);
  if (!chat || chat.lastMsgId === asked.chats.byId.get(chatId)?.lastMsgId) return false;
  return isOvertaken(chat, { serverId: shownRange(now, chat).highest });
}

/** The loaded messages stay. A quiet failure is for the log alone. */
export const historyFailed =
  (chatId: string, failure: unknown, isQuiet = false): AppThunk =>
  (dispatch) => {
    log.error('[ChatPanel/history]', failure);
    if (isQuiet) return;
    dispatch(updateChat({ id: chatId, historyLoadError: toServerRefusal(failure).message ?? '' }));
    dispatch(handleCommonErr(failure, '[chat panel getHistoryDataAsyncTarnis]'));
  };
