import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { mentionTagsToText } from '../../foundation/messageText/mentionMarkup';
import type { ChatSearchResultPayload } from '../../server/apiSchemas/messages';
import { countLabel } from '../wording/countLabel';

const plainText = (markup: string) => markdownToPlainText(mentionTagsToText(markup));

/** Matches the rest of a mention's markup, which remains when a search result is cut off in the middle of a mention. */
const CUT_NAME = /\]\((?:mention|group|channel):\d+\)|(?<=[@#])\[(?=[^\]]{0,300}$)|\]\([a-z]*:?\d*(?=\W{0,9}$)/g;

/** Splits the text of a search result at its matches. Segments with an odd index are matches, and are shown in bold. */
export const snippetSegments = (html: string): string[] =>
  plainText(html)
    .replace(CUT_NAME, '')
    .split(/<\/?mark>/)
    .map(decodeBasicEntities);

type Hit = Pick<ChatSearchResultPayload, 'kind' | 'snippet_html' | 'body' | 'reply_count' | 'message_count'>;

export const hitSnippetSegments = ({ snippet_html: html, body }: Hit): string[] =>
  html ? snippetSegments(html) : [decodeBasicEntities(plainText(body ?? ''))];

/**
 * Returns a label with the number of replies in a found thread, or of messages in a found conversation. Null for a
 * single message.
 */
export function hitConversationLabel({ kind, reply_count: replies, message_count: messages }: Hit): string | null {
  if (kind === 'stretch') {
    return countLabel(Number(messages) || 0, 'search_hit_conversation_one', 'search_hit_conversation');
  }
  return kind === 'thread' ? countLabel(Number(replies) || 0, 'search_hit_thread_one', 'search_hit_thread') : null;
}
