/*
 * Copies the open chat to the clipboard as plain text in columns. The messages are taken from the
 * store in the chat's order, and each becomes a name, a time and a text, with a date line where
 * the day changes. Only loaded messages can be copied, so the closing toast tells whether that was
 * the whole chat.
 */
import { messageCopyText } from '../conversation/menu/messageCopyText';
import { DateTime } from '../foundation/dates/DateTime';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import type { Table } from '../foundation/store/Table';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import { copyToClipboard } from '../foundation/utils/copyToClipboard';
import { showToast } from '../foundation/utils/showToast';
import type { Message, Person } from '../server/chatAdapters/records';

const NAME_WIDTH = 30;
const TIME_WIDTH = 12;
/**
 * The sum of what precedes the text: 30 for the name, 14 for the time with its brackets, 1 for the
 * colon and 10 blanks. It must change together with them, or continuation lines no longer line up.
 */
const TEXT_COLUMN = 55;

const blanks = (count: number) => ' '.repeat(count);
/**
 * Adds blanks up to the width of the column. A text that fills the column also gets blanks, so that it doesn't touch the
 * next one.
 */
const column = (text: string, width: number) => text + blanks(Math.abs(width - text.length) || 1);
const ruler = '-'.repeat(47);

function textOf(message: Message, userId: string): string {
  // The reader's own messages are never masked. The ids are compared as text, because userId is a
  // string here and the message may hold a number.
  const isUnconfirmed = message.isReadReceipt && !message.markAsAcked && String(message.userId) !== userId;
  if (isUnconfirmed) return translator.__('sender_message_notified_read');
  // The single attachment is used only when the list is empty, so a file isn't written twice.
  const files = message.attachments.length > 0 ? message.attachments : [message.attachment];
  // A file is written as its link, or as its name if it has none. Empty parts are dropped, so a
  // message without text starts with its file and not with a blank line.
  return [messageCopyText(message), ...files.map(({ mlink, name }) => mlink || name)].filter(Boolean).join('\n');
}

/** Returns the messages as plain text in columns, with a date line before each day. */
export function chatHistoryText(messages: readonly Message[], people: Table<Person>, userId: string): string {
  // Carries the day from one message to the next, so the messages must be in order of time.
  // Otherwise a day gets more than one date line.
  let lastDay = '';
  return messages
    .map((message) => {
      const moment = new DateTime(message.createdAt ?? 0);
      const day = moment.showDate();
      const dayLine = day === lastDay ? '' : `${ruler}${day}${ruler}\n`;
      lastDay = day;
      if (message.isSystemMsg) return `${dayLine}${blanks(35)}[${message.message}]\n`;
      // The name in the table comes before the one stored in the message. "~" is written when
      // there is neither, or no sender id.
      const name = message.userId ? people.get(message.userId)?.name || message.userName || '~' : '~';
      const time = moment.showTime();
      const text = textOf(message, userId).replaceAll('\n', `\n${blanks(TEXT_COLUMN)}`);
      // "8:05 PM" has 7 characters and gets 5 blanks, 14 in all with the brackets. The absolute
      // value matters for a time longer than 12, as repeat throws on a negative count.
      const timeColumn = `[${time}]${blanks(Math.abs(TIME_WIDTH - time.length))}`;
      return `${dayLine}${column(name, NAME_WIDTH)}${timeColumn}:${blanks(10)}${text}\n`;
    })
    .join('');
}

/** Copies the loaded messages of the open chat to the clipboard. */
export const copyChatHistory = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const { navigation, chats, messages, peopleData, auth } = getState();
  const chat = chats.byId.get(navigation.selectedChatId);
  if (!chat) return;
  try {
    // Ids whose message isn't in the store are skipped, and the count in the toast leaves them out
    // too.
    const loaded = chat.messageIds.flatMap((key) => messages.byId.get(key) ?? []);
    await copyToClipboard(chatHistoryText(loaded, peopleData.peopleById, String(auth.currentUserId)));
    // Either flag means that messages at that end of the chat are not loaded yet, so the user is
    // told how many were copied.
    const isPart = chat.isTopScroll || chat.isBottomScroll;
    if (isPart) showToast(fillTemplate('conversation_copied_in_part', { count: loaded.length }), 'warning');
    else showToast('conversation_copied_to_clipboard', 'success');
  } catch (failure) {
    log.error('[copyChatHistory]', (failure as Error)?.stack);
    showToast('something_went_wrong', 'error');
  }
};
