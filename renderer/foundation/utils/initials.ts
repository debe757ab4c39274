/*
 * Derives what an avatar shows in place of a photo: initials, a background colour chosen by the
 * first initial, and an ink that is readable on it.
 */
import { log } from '../log/log';
import { pickReadableInk } from '../theme/readableInk';

export function getInitials(name: string | null | undefined): string | undefined {
  const words = name?.match(/[\p{L}\p{N}_]+/gu);
  if (!words) return undefined;
  // Spreading splits by code point, so a letter outside the basic plane isn't cut in half. "ada
  // king lovelace" gives "AL", and a single word gives one letter.
  const first = [...(words[0] as string)][0] as string;
  const last = words.length > 1 ? ([...(words.at(-1) as string)][0] as string) : '';
  return (first + last).toUpperCase();
}

const colours: ReadonlyArray<readonly [from: string, to: string, colour: string]> = [
  ['A', 'E', '#D5AE41'],
  ['F', 'J', '#6B5B95'],
  ['K', 'O', '#88B04B'],
  ['P', 'T', '#034F84'],
  ['U', 'Z', '#D8AE47'],
];

export function avatarColor(initials: string | null | undefined): string {
  const first = initials?.[0] ?? '';
  // "M" lies between K and O and gets '#88B04B'. Digits, lower-case letters, accented capitals and
  // missing initials match no range and get the last colour.
  return colours.find(([from, to]) => first >= from && first <= to)?.[2] ?? '#A0D36A';
}

export const avatarInk = (colour: string): string =>
  pickReadableInk(colour, '#ffffff') === '#ffffff' ? 'var(--veil-ink)' : 'var(--veil)';

/** Converts a colour such as "#1a2b3c" to `rgb()`, or to `rgba()` if `alpha` is given. An `alpha` of 0 is ignored. */
export function hexToRGB(colour: string, alpha?: number): string | undefined {
  try {
    const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));
    return alpha ? `rgba(${red}, ${green}, ${blue}, ${alpha})` : `rgb(${red}, ${green}, ${blue})`;
  } catch (error) {
    log.error('[utils hexToRGB] ', (error as Error).message);
    return undefined;
  }
}
