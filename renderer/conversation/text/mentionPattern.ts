import { type MentionNamer, type MentionTags, tagOf } from '../../foundation/messageText/mentionMarkup';
import { escapeRegExpText, longestFirst } from '../body/linkify';

export interface MentionOptions {
  mentionTags?: MentionTags | null;
  /** Names that mention the user even if `mentionTags` doesn't contain them, for example the user's own name. */
  highlightNames?: readonly string[];
  currentUserId?: string | number | null;
  mentionNamer?: MentionNamer | null;
}

export interface Label {
  /** The name as stored in the message. */
  title?: string;
  /** The name as shown after "@". */
  name: string;
  isSelf: boolean;
}

/**
 * Returns a pattern that matches mentions. Its only capture group is the mention with the "@". Null when there are no
 * names to search for.
 */
export function mentionPattern({ mentionTags, highlightNames = [] }: MentionOptions): RegExp | null {
  const names = [...longestFirst(highlightNames.filter(Boolean)), ...Object.keys(mentionTags ?? {})];
  const whole = (name: string) =>
    escapeRegExpText(name) + (/^\d+$/.test(name) ? String.raw`(?!\d)` : String.raw`(?!\w)`);
  return names.length > 0 ? new RegExp(`(@(?:${names.map(whole).join('|')}))`) : null;
}

export function labelOfId(id: string, { mentionTags, mentionNamer, currentUserId }: MentionOptions): Label | null {
  const title = tagOf(mentionTags, id)?.mentionName;
  const isSelf = currentUserId != null && String(currentUserId) === id;
  return title ? { title, name: mentionNamer?.(id, title) ?? title, isSelf } : null;
}

/** Returns the label for a match of `mentionPattern`. Null when the person's name isn't known. */
export function labelOfToken(token: string, options: MentionOptions): Label | null {
  const name = token.slice(1);
  const label = labelOfId(name, options);
  return label ?? (options.highlightNames?.includes(name) ? { title: name, name, isSelf: true } : null);
}
