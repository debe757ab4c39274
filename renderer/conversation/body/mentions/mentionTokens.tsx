import { type MentionNamer, type MentionTags, PERSON_WORD, tagOf } from '../../../foundation/messageText/mentionMarkup';
import type { Person } from '../../../server/chatAdapters/records';
import { type Content, replaceText } from '../content';
import { MentionLabel } from './MentionLabel';

const TOKEN = new RegExp(`(@${PERSON_WORD})`);
const EVERY_TOKEN = new RegExp(`@(${PERSON_WORD})`, 'g');

const hasTags = (tags: MentionTags | null | undefined): tags is MentionTags =>
  Boolean(tags) && Object.keys(tags as MentionTags).length > 0;

type Reader = Partial<Pick<Person, 'id' | 'mention'>> | null | undefined;

/** True when the mention means the reader. `key` is a user ID, or the user's handle in messages of the older format. */
export const isOwnMention = (key: string, reader: Reader): boolean =>
  key !== '' && (key === reader?.mention || key === String(reader?.id));

/** Marks the mentioned people in a text. Other words after "@" stay as they are. */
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

/** Escapes formatting marks, because a name may contain characters such as "_" or "*". */
const escapeMarkdown = (name: string) => name.replace(/[\\`*_{}[\]()<>#+.!|~&-]/g, String.raw`\$&`);

export function mentionTokensToLinks(text: string, tags: MentionTags | null | undefined): string {
  if (!text || !hasTags(tags)) return text;
  return text.replace(EVERY_TOKEN, (token, key: string) => {
    const name = tagOf(tags, key)?.mentionName;
    return name ? `[${escapeMarkdown(name)}](mention:${key})` : token;
  });
}
