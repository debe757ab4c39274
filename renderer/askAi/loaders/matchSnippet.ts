import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import type { AskAiMessageRecord, AskAiThreadMatch } from '../records/askAiRecords';

const BEFORE = 65;
const SHORTEST = 180;
const AROUND = 100;

/**
 * Returns the last answer with an excerpt around the search text. If there is no answer, uses the last message.
 * Undefined when there are no messages.
 */
export function matchSnippet(messages: readonly AskAiMessageRecord[], query: string): AskAiThreadMatch | undefined {
  const message = messages.findLast(({ role }) => role === 'assistant') ?? messages.at(-1);
  if (!message) return undefined;
  const text = markdownToPlainText(message.content);
  const at = text.toLocaleLowerCase().indexOf(query.toLocaleLowerCase());
  const start = Math.max(0, at - BEFORE);
  const end = Math.min(text.length, start + Math.max(SHORTEST, query.length + AROUND));
  const snippet = `${start > 0 ? '…' : ''}${text.slice(start, end)}${end < text.length ? '…' : ''}`;
  return { message, query, snippet };
}
