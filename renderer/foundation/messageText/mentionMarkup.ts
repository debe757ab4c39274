import { type KnownChannel, MARKUP_NAME, renderChannelMentions } from './channelMentions';

export interface MentionTag {
  mentionUserName: string;
  mentionName: string;
  id: string;
}

/** The people who are mentioned in a text. Keyed by the word after the "@". */
export type MentionTags = Record<string, MentionTag>;

/** Returns the text to show after "@" for a person. */
export type MentionNamer = (id: string, name: string) => string;

/**
 * The pattern of the word after "@" that identifies a person. An ID ends after its digits, because letters may follow
 * directly, as in "@12s".
 */
export const PERSON_WORD = String.raw`(?:\d+|\w+)`;

const markup = (ending: string) => new RegExp(`@${MARKUP_NAME}${ending}`, 'g');

const GROUP_MARKUP = markup(String.raw`\(group:\d+\)`);
const PERSON_MARKUP = markup(String.raw`\(mention:(\d+)\)(?=(\d?))`);
const MARKUP_OR_ID = markup(String.raw`\((mention|group):(\d+)\)|@(\d+)`);
const MARKUP_OR_WORD = markup(String.raw`\((mention|group):(\d+)\)|@(${PERSON_WORD})`);
const BROADCAST = /@(?:channel|here|onshift)\b|\]\(group:\d+\)/i;

const writtenName: MentionNamer = (_id, name) => name;

/** Returns the person who is identified by a word after "@". Null when the word identifies nobody. */
export function tagOf(tags: MentionTags | null | undefined, word: string): Partial<MentionTag> | null {
  return tags && Object.hasOwn(tags, word) ? (tags[word] ?? null) : null;
}

/**
 * Converts markup to the form in which messages are stored. A mentioned person becomes "@" and their ID, such as "@12",
 * and `mentionTags` contains the name. A mentioned group becomes "@" and its name.
 */
export function splitMentionTags(markup: string | null | undefined): { body: string; mentionTags: MentionTags } {
  const mentionTags: MentionTags = {};
  // This quick check comes first, because the function runs for every received message, and most of them mention
  // nobody.
  if (typeof markup !== 'string' || !markup.includes('](')) return { body: markup ?? '', mentionTags };
  const body = markup
    .replace(GROUP_MARKUP, (_markup, name: string) => `@${name}`)
    .replace(PERSON_MARKUP, (_markup, name: string, id: string, nextDigit: string) => {
      mentionTags[id] ??= { mentionUserName: id, mentionName: name, id };
      return nextDigit ? `@${id} ` : `@${id}`;
    });
  return { body, mentionTags };
}

/**
 * Returns the markup if it mentions a group, otherwise null. The markup is needed to edit the message, because the
 * stored form only contains the group's name.
 */
export const bodyWithGroups = (markup: string): string | null => (markup.includes('](group:') ? markup : null);

/**
 * Replaces the mentions in a message with names, such as "@Ana" or "#general". Accepts markup, stored mentions such as
 * "@12", and a mixture of both.
 */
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

/**
 * Does the same as `mentionTagsToText`, but a person can also be identified by a word instead of an ID, as in "@joe".
 */
export function mentionMarkupToText(
  body: string | null | undefined,
  tags?: MentionTags | null,
  namer: MentionNamer = writtenName,
  known?: readonly KnownChannel[] | null,
): string {
  if (typeof body !== 'string' || !body) return body ?? '';
  return renderChannelMentions(body, known).replace(
    MARKUP_OR_WORD,
    (written: string, name: string | undefined, kind: string, id: string, word: string) => {
      if (name !== undefined) return `@${kind === 'group' ? name : namer(id, name)}`;
      const tag = tagOf(tags, word);
      const tagged = tag?.mentionName || tag?.mentionUserName;
      return tagged ? `@${namer(tag?.id || word, tagged)}` : written;
    },
  );
}

/** True when a text mentions a whole group or channel, for example with @here. */
export const hasBroadcastMention = (text: unknown): boolean => typeof text === 'string' && BROADCAST.test(text);
