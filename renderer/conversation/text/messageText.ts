import { cutText } from '../../../common/cutText';
import { desanitize, htmlToPlainText } from '../../foundation/messageText/htmlEntities';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { mentionMarkupToText } from '../../foundation/messageText/mentionMarkup';
import { wordsOf } from '../../server/chatAdapters/messageTags';
import type { Message } from '../../server/chatAdapters/records';

type Body = Partial<Pick<Message, 'message' | 'mentionTags' | 'mentionChannels' | 'forwardedFrom'>>;
type Files = Partial<Pick<Message, 'attachment' | 'attachments'>>;

const nameOf = ({ id, name }: Message['attachment']): string => (id ? (name?.trim() ?? '') : '');

/** Returns the text of a message without HTML, and with the names of mentioned people. */
export const bodyPlainText = (body: string | null | undefined, { mentionTags, mentionChannels }: Body): string =>
  mentionMarkupToText(desanitize(htmlToPlainText(body ?? '')), mentionTags, undefined, mentionChannels).trim();

export const messagePlainText = (message: Body): string => bodyPlainText(wordsOf(message), message);

const singleAttachmentName = ({ attachment }: Files): string => nameOf(attachment ?? {});

/**
 * Returns a message as one line without formatting, for example for a preview. If the message has no text, returns the
 * name of its file.
 */
export function messageSnippet(message: Body & Files, limit = 140): string {
  const line = markdownToPlainText(messagePlainText(message)) || singleAttachmentName(message);
  return line.length > limit ? `${cutText(line, limit).trimEnd()}…` : line;
}

export function parseReceiptTime(value: string | number | null | undefined): number | null {
  const time = typeof value === 'string' && !/^\s*\d+\s*$/.test(value) ? Date.parse(value) : Number(value ?? 0);
  return time || null;
}
