import { type MentionNamer, type MentionTags, PERSON_WORD, tagOf } from '../../../foundation/messageText/mentionMarkup';
import type { Person } from '../../../server/chatAdapters/records';
import { type Content, replaceText } from '../content';
import { MentionLabel } from './MentionLabel';

const TOKEN = new RegExp(`(@${PERSON_WORD})`);
const EVERY_TOKEN = new RegExp(`@(${PERSON_WORD})`, 'g');

const hasTags = (tags: MentionTags | null | undefined): tags is MentionTags =>
  Boolean(tags) && Object.keys(tags as MentionTags).length > 0;

type Reader = Partial<Pick<Person, 'id' | 'mention'>> | null | undefined;

/** Records name people by their id; those of older lists by the person's own handle. */
export const isOwnMention = (key: string, reader: Reader): boolean =>
  key !== '' && (key === reader?.mention || key === String(reader?.id));

/** Shows the people whom a text names; other words after "@" stay. */
export function renderMentionTokens(
  content: Content,
  tags: MentionTags | null | undefined,
  currentUser?: Reader,
  namer?: MentionNamer | null,
): Content {
  if (!content || !hasTags(tags)) return content;
  return replaceText(content, TOKEN, (token, place) => {
    const key = token.slice(1);
    const tag = tagOf(tags, key);
    if (!tag) return token;
    const person = { tag, mentionKey: key, isSelf: isOwnMention(key, currentUser), mentionNamer: namer };
    return <MentionLabel key={`mention-${place}`} {...person} />;
  });
}

/** A name may hold what markdown takes for a mark. */
const escapeMarkdown = (name: string) => name.replace(/[\\`*_{}[\]()<>#+.!|~&-]/g, String.raw`\$&`);

/** For the markdown renderer, which draws mentions as links of their own kind. */
export function mentionTokensToLinks(text: string, tags: MentionTags | null | undefined): string {
  if (!text || !hasTags(tags)) return text;
  return text.replace(EVERY_TOKEN, (token, key: string) => {
    const name = tagOf(tags, key)?.mentionName;
    return name ? `[${escapeMarkdown(name)}](mention:${key})` : token;
  });
}
