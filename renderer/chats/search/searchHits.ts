import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { mentionTagsToText } from '../../foundation/messageText/mentionMarkup';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import type { ChatSearchResultPayload } from '../../server/apiSchemas/messages';

const plainText = (markup: string) => markdownToPlainText(mentionTagsToText(markup));

/** The text around a match: every second piece, from the second on, is what was searched for. */
export const snippetSegments = (html: string): string[] =>
  plainText(html)
    .split(/<\/?mark>/)
    .map(decodeBasicEntities);

type Hit = Pick<ChatSearchResultPayload, 'kind' | 'snippet_html' | 'body' | 'reply_count' | 'message_count'>;

export const hitSnippetSegments = ({ snippet_html: html, body }: Hit): string[] =>
  html ? snippetSegments(html) : [plainText(body ?? '')];

/** Says that a whole thread or conversation was found, and how long it is. */
export function hitConversationLabel({ kind, reply_count: replies, message_count: messages }: Hit): string | null {
  if (kind === 'stretch') return fillTemplate('search_hit_conversation', { count: Number(messages) || 0 });
  if (kind !== 'thread') return null;
  const count = Number(replies) || 0;
  return fillTemplate(count === 1 ? 'search_hit_thread_one' : 'search_hit_thread', { count });
}
