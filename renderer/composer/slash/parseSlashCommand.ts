/*
 * Turns the text of a message into a slash command, a usage hint or nothing. `parseSlashCommand`
 * splits the name from the arguments and hands these to the parser of that command. Undefined
 * means an ordinary message, while `ok: false` means a known command whose arguments don't fit.
 * Nothing is executed here and no state is kept.
 */
import { collapseSpaces } from '../../../common/collapseSpaces';
import { MOST_STATUS_LETTERS } from '../../people/status/statusChoices';
import { findEmojiByShortcode } from '../emoji/findEmojiByShortcode';

export type ReminderPreset = 'in_20_minutes' | 'in_1_hour' | 'in_3_hours' | 'tomorrow_9am' | 'next_monday_9am';

export type SlashCommand =
  | { name: 'status'; action: 'open' | 'clear' }
  | { name: 'status'; action: 'set'; emoji: string; text: string }
  | { name: 'remind'; preset: ReminderPreset }
  | { name: 'mute' | 'unmute' };

/** `usageKey` is the translation key of a text that explains the command. */
type Parsed = { ok: true; command: SlashCommand } | { ok: false; usageKey: string };

/**
 * Tested against lower-cased arguments with single spaces. Both ends are anchored, so "20 min"
 * fits and "20 minutes please" doesn't. Keep the `g` flag off, because `test` would then remember
 * its position between calls.
 */
const remindPresetPatterns: ReadonlyArray<readonly [pattern: RegExp, preset: ReminderPreset]> = [
  [/^(?:in )?20 ?(?:m|mins?|minutes?)$/, 'in_20_minutes'],
  [/^(?:in )?(?:1 ?(?:h|hrs?|hours?)|an hour)$/, 'in_1_hour'],
  [/^(?:in )?3 ?(?:h|hrs?|hours?)$/, 'in_3_hours'],
  [/^tomorrow$/, 'tomorrow_9am'],
  [/^(?:next )?(?:monday|week)$/, 'next_monday_9am'],
];

const SHORTCODE = /^:([\p{L}\p{N}_+-]+):\s*/u;
const EMOJI = /^\p{Extended_Pictographic}(?:\uFE0F|\p{Emoji_Modifier}|\u200D\p{Extended_Pictographic})*\s*/u;

function splitEmoji(text: string): { emoji: string; text: string } {
  const shortcode = SHORTCODE.exec(text);
  const named = shortcode && findEmojiByShortcode(shortcode[1] ?? '');
  // The match includes the spaces after the shortcode, so ":smile: Deep work" leaves "Deep work".
  // An unknown shortcode stays in the text.
  if (named) return { emoji: named.native, text: text.slice(shortcode[0].length) };
  const [written = ''] = EMOJI.exec(text) ?? [];
  return { emoji: written.trim(), text: text.slice(written.length) };
}

function parseStatus(args: string): Parsed {
  if (!args) return { ok: true, command: { name: 'status', action: 'open' } };
  if (args.toLowerCase() === 'clear') return { ok: true, command: { name: 'status', action: 'clear' } };
  const status = splitEmoji(args);
  // The emoji doesn't count towards the limit, because it has been split off already.
  if (status.text.length > MOST_STATUS_LETTERS) return { ok: false, usageKey: 'chat_slash_status_long' };
  return { ok: true, command: { name: 'status', action: 'set', ...status } };
}

function parseRemind(args: string): Parsed {
  const preset = remindPresetPatterns.find(([pattern]) => pattern.test(args.toLowerCase()))?.[1];
  return preset
    ? { ok: true, command: { name: 'remind', preset } }
    : { ok: false, usageKey: 'chat_slash_remind_usage' };
}

/** Returns the slash command that a text contains. Undefined for a normal message. */
export function parseSlashCommand(text: string): Parsed | undefined {
  // Without a match, both parts are empty and the function ends with undefined.
  const [, written = '', rest = ''] = /^\/([a-z]+)(?:\s+([\s\S]*))?$/i.exec(text.trim()) ?? [];
  const args = collapseSpaces(rest);
  const name = written.toLowerCase();
  if (name === 'status') return parseStatus(args);
  if (name === 'remind') return parseRemind(args);
  // "/mute now" is an ordinary message, because these two commands take no arguments.
  return (name === 'mute' || name === 'unmute') && !args ? { ok: true, command: { name } } : undefined;
}
