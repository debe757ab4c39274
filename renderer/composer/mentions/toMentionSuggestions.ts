/*
 * Turns loosely typed responses into the uniform rows of the mention popup, in two steps.
 * `toMentionables` and `toMentionableChannels` first check each entry and drop those without a
 * usable ID or token. `toMentionSuggestion` and `toChannelSuggestion` then convert what is left.
 * The functions share no state, so each list can be converted on its own.
 */
import { positiveIdOrNull } from '../../foundation/messageText/channelMentions';
import { translator } from '../../foundation/text/translator';

export type MentionTrigger = '@' | '#';

export interface MentionSuggestion {
  /**
   * A number for users and a prefixed string for the rest, so user 5 and group 5 ("group:5") don't
   * collide in one list.
   */
  id: number | string;
  /** What is mentioned. Undefined for a single user. */
  kind?: 'group' | 'broadcast' | 'channel';
  /**
   * ID of the group or channel. For a mention of everybody, the word after the @, for example "all". Missing for users.
   */
  mention_id?: string;
  /**
   * The user's ID as text, the prefixed key of a group or channel, or the bare token of a
   * broadcast.
   */
  user_mention: string;
  human_mention: string;
  /** Set for private channels. */
  icon?: 'lock';
  additional_info: string | null;
}

export interface MentionablePerson {
  kind?: undefined;
  id: number;
  name: string;
  avatar_url: string;
  description?: string | null;
}

/** A user or group that can be mentioned in a room, or everybody in the room, for example with @all. */
export type Mentionable =
  | { kind: 'broadcast'; token: string; name: string; hint: string | null }
  | { kind: 'group'; id: number; name: string; hint: string | null }
  | MentionablePerson;

interface MentionableChannel {
  id: number;
  name: string;
  isPrivate: boolean;
  joined: boolean;
  archived: boolean;
}

type Fields = Record<string, unknown>;

/**
 * An empty string counts as missing too, so a broadcast without a name shows its token.
 */
const textOr = (value: unknown, fallback: string) => (typeof value === 'string' && value ? value : fallback);
const hintOf = ({ hint }: Fields) => (typeof hint === 'string' && hint ? hint : null);

function toMentionable(entry: Fields): Mentionable | null {
  if (entry?.kind === 'broadcast') {
    const token = String(entry.token ?? '');
    return token ? { kind: 'broadcast', token, name: textOr(entry.name, token), hint: hintOf(entry) } : null;
  }
  const id = Number(entry?.id);
  // Drops null entries, a missing or zero ID, and text such as "abc", which becomes NaN. The text
  // "12" is accepted as 12.
  if (!entry?.id || !Number.isFinite(id)) return null;
  const name = textOr(entry.name, '');
  if (entry.kind === 'group') return { kind: 'group', id, name, hint: hintOf(entry) };
  return { id, name, avatar_url: textOr(entry.avatar_url, '') };
}

/** `response` is a list of users, or an object with this list in `users`. */
export function toMentionables(response: unknown): Mentionable[] {
  const list = Array.isArray(response) ? response : (response as { users?: unknown } | undefined)?.users;
  // `flatMap` removes the empty arrays that stand for rejected entries. A response without a list
  // gives an empty result.
  return Array.isArray(list) ? list.flatMap((entry) => toMentionable(entry) ?? []) : [];
}

export function toMentionableChannels(response: { channels?: unknown } | undefined): MentionableChannel[] {
  const list = Array.isArray(response?.channels) ? (response.channels as Fields[]) : [];
  return list.flatMap((entry) => {
    const id = positiveIdOrNull(entry?.id);
    const name = typeof entry?.name === 'string' ? entry.name.trim() : '';
    // Unlike users and groups, a channel without a name is dropped.
    if (!id || !name || entry.archived === true) return [];
    // Only a literal `true` counts, so a channel without `is_private` is treated as public.
    return { id, name, isPrivate: entry.is_private === true, joined: entry.joined === true, archived: false };
  });
}

export function toMentionSuggestion(entry: Mentionable): MentionSuggestion {
  switch (entry.kind) {
    case 'broadcast':
      return {
        id: `broadcast:${entry.token}`,
        kind: 'broadcast',
        mention_id: entry.token,
        user_mention: entry.token,
        human_mention: entry.token,
        additional_info: entry.hint,
      };
    case 'group': {
      const key = `group:${entry.id}`;
      return {
        id: key,
        kind: 'group',
        mention_id: String(entry.id),
        user_mention: key,
        human_mention: entry.name,
        additional_info: entry.hint,
      };
    }
    // Users have no `kind`, so they end up here.
    default:
      return {
        id: entry.id,
        user_mention: String(entry.id),
        human_mention: entry.name,
        additional_info: entry.description || null,
      };
  }
}

export function toChannelSuggestion({ id, name, isPrivate, joined }: MentionableChannel): MentionSuggestion {
  const key = `channel:${id}`;
  return {
    id: key,
    kind: 'channel',
    mention_id: String(id),
    user_mention: key,
    human_mention: name,
    ...(isPrivate && { icon: 'lock' }),
    additional_info: joined ? null : translator.__('chat_channel_mention_not_joined'),
  };
}
