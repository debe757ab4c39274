/*
 * Reads how a channel looks, its emoji and colour, and the looks suggested for a new choice. A
 * look keeps a colour that isn't in the palette until `normalizeChannelLook` replaces it, whereas
 * a suggestion with such a colour is rejected.
 */
import type { AvatarSuggestion, ChannelLook } from './records';
import { isPayload, oneOf, trimmedText } from './valueRules';

export const CHANNEL_COLORS = [
  'red',
  'orange',
  'amber',
  'green',
  'teal',
  'cyan',
  'blue',
  'indigo',
  'purple',
  'pink',
] as const;

type ChannelColor = (typeof CHANNEL_COLORS)[number];

/**
 * Counted in UTF-16 units, of which one visible emoji can take several. Longer text gives null and
 * isn't cut, since a cut could split an emoji.
 */
const MAX_EMOJI_UNITS = 32;
const MAX_CHOICES = 8;

export const isChannelColor = (value: unknown): value is ChannelColor => oneOf(CHANNEL_COLORS, value) !== null;

function toEmoji(value: unknown): string | null {
  const emoji = trimmedText(value);
  return emoji && emoji.length <= MAX_EMOJI_UNITS ? emoji : null;
}

export function toChannelLook(value: unknown): ChannelLook | null {
  if (!isPayload(value)) return null;
  const color = trimmedText(value.color);
  return color ? { emoji: toEmoji(value.emoji), color, chosen: value.source === 'chosen' } : null;
}

export function toAvatarSuggestion(value: unknown): AvatarSuggestion | null {
  const avatar = isPayload(value) ? value.avatar : null;
  if (!isPayload(value) || !isPayload(avatar) || !isChannelColor(avatar.color)) return null;
  // The set drops duplicates and keeps the server's order, so the limit below counts distinct
  // valid emoji only.
  const choices = new Set<string>();
  for (const choice of Array.isArray(value.emoji_choices) ? value.emoji_choices : []) {
    const emoji = toEmoji(choice);
    if (emoji) choices.add(emoji);
    if (choices.size === MAX_CHOICES) break;
  }
  return { avatar: { emoji: toEmoji(avatar.emoji), color: avatar.color }, emojiChoices: [...choices] };
}

/** Replaces an unknown colour by the first one of the palette. */
export function normalizeChannelLook(look: Pick<ChannelLook, 'emoji' | 'color'>): {
  emoji: string | null;
  color: ChannelColor;
} {
  return { emoji: look.emoji, color: isChannelColor(look.color) ? look.color : CHANNEL_COLORS[0] };
}
