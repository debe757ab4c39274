import { cutText } from '../../../common/cutText';
import { DateTime } from '../../foundation/dates/DateTime';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { translator } from '../../foundation/text/translator';
import type { Message } from '../../server/chatAdapters/records';
import { messagePlainText } from '../text/messageText';

const TEXT_LENGTH = 300;
/** Whatever may stand for something else than itself. */
const MARKUP = /[&<>@#[\]*_`~\n\t\\|]|^\s*(?:[-+]|\d+\.)\s| {2}/;

function spokenText(message: Message, isOwn: boolean): string {
  const { isReadReceipt, markAsAcked, bodyMasked } = message;
  const isHidden = bodyMasked || (isReadReceipt && !isOwn && !markAsAcked);
  if (isHidden) return translator.__('sender_message_notified_read');
  const text = MARKUP.test(message.message) ? markdownToPlainText(messagePlainText(message)) : message.message.trim();
  return cutText(text, TEXT_LENGTH);
}

const fileNames = ({ attachments, attachment }: Message) =>
  (attachments?.length ? attachments : [attachment]).map((file) => file?.name);

/** What a screen reader says of a message. */
export function messageRowLabel(message: Message, author: { isOwn: boolean; name: string }): string {
  const name = author.isOwn ? translator.__('chat_you') : author.name;
  const time = message.createdAt ? new DateTime(message.createdAt).showTime() : '';
  const isImportant = message.isImportant && translator.__('important_message');
  const hasFailed = message.isSendFailed && translator.__('send_failed');
  const parts = [name, time, isImportant, spokenText(message, author.isOwn), ...fileNames(message), hasFailed];
  return parts.filter(Boolean).join(', ');
}
