/*
 * Joins what is known about a message into one comma-separated text, from the author to a failed
 * sending. Parts that don't apply are empty, false or undefined until the end, where one filter
 * drops them, so no stray commas remain.
 */
import { cutAtWord } from '../../../common/cutText';
import { DateTime } from '../../foundation/dates/DateTime';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { translator } from '../../foundation/text/translator';
import { wordsOf } from '../../server/chatAdapters/messageTags';
import type { Message } from '../../server/chatAdapters/records';
import { messagePlainText } from '../text/messageText';

/** Characters that begin markup: entities, tags, mentions and channel names. */
const MARKUP = /[&<@#]/;

function spokenText(message: Message, isOwn: boolean): string {
  const { isReadReceipt, markAsAcked, bodyMasked } = message;
  // A masked text is hidden from everyone, including its author. A message with a read receipt is
  // hidden only from others, until it is marked as acknowledged.
  const isHidden = bodyMasked || (isReadReceipt && !isOwn && !markAsAcked);
  if (isHidden) return translator.__('sender_message_notified_read');
  const text = wordsOf(message);
  return markdownToPlainText(MARKUP.test(text) ? messagePlainText(message) : text);
}

/**
 * An empty list falls back to the single attachment. If that is missing too, the result is one
 * undefined name, which the caller filters out.
 */
const fileNames = ({ attachments, attachment }: Message) =>
  (attachments?.length ? attachments : [attachment]).map((file) => file?.name);

interface LabelOptions {
  isOwn: boolean;
  name: string;
  mostChars?: number;
}

/** Returns what a screen reader says for a message. `mostChars` limits the message's text. */
export function messageRowLabel(message: Message, { isOwn, name: author, mostChars = Infinity }: LabelOptions): string {
  const name = isOwn ? translator.__('chat_you') : author;
  const time = message.createdAt ? new DateTime(message.createdAt).showTime() : '';
  const isImportant = message.isImportant && translator.__('important_message');
  const hasFailed = message.isSendFailed && translator.__('send_failed');
  const parts = [
    name,
    time,
    isImportant,
    cutAtWord(spokenText(message, isOwn), mostChars),
    ...fileNames(message),
    hasFailed,
  ];
  return parts.filter(Boolean).join(', ');
}
