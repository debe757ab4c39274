/*
 * Chooses the copied text by the kind of message. A poll gives its question and options, one per
 * line. Otherwise a visible translation comes first, then a forwarded message's note above its
 * quoted text, and finally the plain body.
 */
import type { Message } from '../../server/chatAdapters/records';
import { visibleTranslation } from '../row/messageRowValues';
import { bodyPlainText } from '../text/messageText';

/**
 * Matches line by line, so the lines `a`, an empty one and `b` become `> a`, `>` and `> b`.
 */
const quoted = (text: string): string => text.replace(/^.*$/gm, (line) => (line ? `> ${line}` : '>'));
const filled = (parts: readonly string[]): string[] => parts.filter(Boolean);

/** Returns the text that is copied for a message. It is the text that the message shows, as markdown. */
export function messageCopyText(message: Message | null | undefined): string {
  if (!message) return '';
  const translation = visibleTranslation(message);
  const body = () => bodyPlainText(message.message, message);
  const { poll, forwardedFrom } = message;
  // Must come before the check for a translation, or a translated poll would lose its options.
  if (poll) {
    const question = translation || body() || poll.question.trim();
    return filled([question, ...poll.options.map(({ text }) => text.trim())]).join('\n');
  }
  if (translation) return translation;
  if (forwardedFrom) {
    const { note, quotedText } = forwardedFrom;
    return filled([bodyPlainText(note, message), quoted(bodyPlainText(quotedText, {}))]).join('\n\n');
  }
  return body();
}
