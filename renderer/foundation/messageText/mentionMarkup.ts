import { type KnownChannel, MARKUP_NAME, renderChannelMentions } from './channelMentions';

export interface MentionTag {
  mentionUserName: string;
  mentionName: string;
  id: string;
}

/** The people named in a body, by the word that stands for each after its "@". */
export type MentionTags = Record<string, MentionTag>;

/** Gives the text to show after "@" for a person's id and written name. */
export type MentionNamer = (id: string, name: string) => string;

/** What stands for a person after "@". An id ends with its digits: a mark or an ending may follow it at once. */
export const PERSON_WORD = String.raw`(?:\d+|\w+)`;

const markup = (ending: string) => new RegExp(`@${MARKUP_NAME}${ending}`, 'g');

const GROUP_MARKUP = markup(String.raw`\(group:\d+\)`);
const PERSON_MARKUP = markup(String.raw`\(mention:(\d+)\)(?=(\d?))`);
const MARKUP_OR_ID = markup(String.raw`\((mention|group):(\d+)\)|@(\d+)`);
const PERSON_OR_WORD = markup(String.raw`\(mention:(\d+)\)|@(${PERSON_WORD})`);
const BROADCAST = /@(?:channel|here|onshift)\b|\]\(group:\d+\)/i;

const writtenName: MentionNamer = (_id, name) => name;

/** The person whom a word after "@" stands for. */
export function tagOf(tags: MentionTags | null | undefined, word: string): Partial<MentionTag> | null {
  return tags && Object.hasOwn(tags, word) ? (tags[word] ?? null) : null;
}

/** A body as records keep it: people as "@" and their id beside a map of names, groups as "@" and their name. */
export function splitMentionTags(markup: string | null | undefined): { body: string; mentionTags: MentionTags } {
  const mentionTags: MentionTags = {};
  // Most bodies name nobody, and every message that arrives comes through here.
  if (typeof markup !== 'string' || !markup.includes('](')) return { body: markup ?? '', mentionTags };
  const body = markup
    .replace(GROUP_MARKUP, (_markup, name: string) => `@${name}`)
    .replace(PERSON_MARKUP, (_markup, name: string, id: string, nextDigit: string) => {
      mentionTags[id] ??= { mentionUserName: id, mentionName: name, id };
      return nextDigit ? `@${id} ` : `@${id}`;
    });
  return { body, mentionTags };
}

/** The body itself where the form of the records keeps no more of a group than its name; null for all others. */
export const bodyWithGroups = (markup: string): string | null => (markup.includes('](group:') ? markup : null);

/** The text to show for a body in markup, in the form that records keep, or in a mixture of both. */
export function mentionTagsToText(
  body: string | null | undefined,
  tags?: MentionTags | null,
  namer: MentionNamer = writtenName,
  known?: readonly KnownChannel[] | null,
): string {
  if (typeof body !== 'string' || !(body.includes('](') || (tags && body.includes('@')))) return body ?? '';
  return renderChannelMentions(body, known).replace(
    MARKUP_OR_ID,
    (written: string, name: string | undefined, kind: string, id: string, taggedId: string) => {
      if (name !== undefined) return `@${kind === 'group' ? name : namer(id, name)}`;
      const tagged = tagOf(tags, taggedId)?.mentionName;
      return tagged ? `@${namer(taggedId, tagged)}` : written;
    },
  );
}

/** For copied and quoted messages, whose groups are names already and whose tags may be words. */
export function mentionMarkupToText(
  body: string | null | undefined,
  tags?: MentionTags | null,
  namer: MentionNamer = writtenName,
  known?: readonly KnownChannel[] | null,
): string {
  if (typeof body !== 'string' || !body) return body ?? '';
  return renderChannelMentions(body, known).replace(
    PERSON_OR_WORD,
    (written: string, name: string | undefined, id: string, word: string) => {
      if (name !== undefined) return `@${namer(id, name)}`;
      const tag = tagOf(tags, word);
      const tagged = tag?.mentionName || tag?.mentionUserName;
      return tagged ? `@${namer(tag?.id || word, tagged)}` : written;
    },
  );
}

/** Whether a text calls a whole audience. */
export const hasBroadcastMention = (text: unknown): boolean => typeof text === 'string' && BROADCAST.test(text);
