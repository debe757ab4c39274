import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import type { AskAiMessageRecord, AskAiThreadMatch } from '../records/askAiRecords';

const BEFORE = 65;
const SHORTEST = 180;
const AROUND = 100;

/**
 * Expects messages that match a search. Returns an excerpt of the last answer among them, or of the last question if
 * there is no answer. Undefined when there are no messages.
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
