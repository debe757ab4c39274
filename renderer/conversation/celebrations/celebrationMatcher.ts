import { escapeRegExpText } from '../body/linkify';
import { celebrationPhrases } from './celebrationPhrases';

const NTH = '{nth}';
const ORDINAL = String.raw` \d{1,3}(?:st|nd|rd|th) `;
/**
 * Matches scripts that are compared without spaces between words, such as Chinese and Korean. In these, a phrase can be
 * found anywhere in a sentence.
 */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}]/u;
const WORD = String.raw`[\p{L}\p{M}\p{N}]`;

/** Removes differences in case, punctuation and spaces, so that phrases can be compared. */
export const normalizeCelebrationText = (text: string): string =>
  text
    .normalize('NFC')
    .toLowerCase()
    // The lower case of the Turkish letter İ contains an extra dot, which is removed here.
    .replace(/\u0307/g, '')
    .replace(/['‘’ʼ`´]/g, '')
    .replace(/\p{P}/gu, ' ')
    .replace(/(?<=\p{Script=Hangul})\s+(?=\p{Script=Hangul})/gu, '')
    .replace(/\s+/g, ' ')
    .trim();

/** Removes the skin tone and similar variants from emoji, so that they can be compared. */
export const removeEmojiVariants = (text: string): string => text.replace(/[\u{1f3fb}-\u{1f3ff}\ufe0f]/gu, '');

const byLength = (one: string, other: string) => other.length - one.length;

function ordinalOf(phrase: string) {
  const pattern = phrase
    .split(NTH)
    .map((piece) => escapeRegExpText(normalizeCelebrationText(piece)))
    .join(ORDINAL);
  return { pattern, whole: new RegExp(`^${pattern}$`, 'u') };
}

function buildMatcher() {
  const phrases = new Map<string, string>();
  const emoji = new Map<string, string>();
  const ordinals: Array<{ pattern: string; whole: RegExp; effect: string }> = [];
  for (const { effect, phrases: written, emoji: shown = [] } of celebrationPhrases) {
    for (const phrase of written) {
      const key = normalizeCelebrationText(phrase);
      if (phrase.includes(NTH)) ordinals.push({ ...ordinalOf(phrase), effect });
      else if (key && !phrases.has(key)) phrases.set(key, effect);
    }
    for (const key of shown.map(removeEmojiVariants)) if (!emoji.has(key)) emoji.set(key, effect);
  }
  const keys = [...phrases.keys()];
  const spaced = [
    ...keys.filter((key) => !UNSPACED.test(key)).map((key) => ({ text: key, pattern: escapeRegExpText(key) })),
    ...ordinals.map(({ pattern }) => ({ text: pattern, pattern })),
  ].sort((one, other) => byLength(one.text, other.text));
  const unspaced = keys.filter((key) => UNSPACED.test(key)).sort(byLength);
  const guarded = `(?<!${WORD})(?:${spaced.map(({ pattern }) => pattern).join('|')})(?!${WORD})`;
  return {
    phrases,
    ordinals,
    /** Finds the first phrase in a text. If several phrases begin at the same place, it finds the longest one. */
    expression: new RegExp([guarded, ...unspaced.map(escapeRegExpText)].join('|'), 'u'),
    emoji,
    emojiKeys: [...emoji.keys()].sort(byLength),
  };
}

let built: ReturnType<typeof buildMatcher> | undefined;

/**
 * Returns the patterns that find phrases and emoji with a celebration effect. They are built only once, because this
 * takes time.
 */
export function celebrationMatcher(): ReturnType<typeof buildMatcher> {
  built ??= buildMatcher();
  return built;
}
