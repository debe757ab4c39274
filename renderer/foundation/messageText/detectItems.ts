import { channelMentionPattern } from './channelMentions';
import { LINK_PATTERN } from './linkPattern';
import { parseDetectedTime } from './parseDetectedTime';
import { TIME_PHRASE } from './timePhrase';

type DetectedKind = 'channel' | 'link' | 'email' | 'reference' | 'datetime' | 'phone' | 'mention';

interface DetectedItem {
  kind: DetectedKind;
  text: string;
  start: number;
  /** The index after the item's last character. */
  end: number;
}

interface Detector {
  kind: DetectedKind;
  pattern: RegExp;
  /**
   * A much faster pattern, which is tried first. If it isn't found in a text, the text contains no item of this kind.
   */
  hint?: RegExp;
  isMeant?: (found: string, before: string) => boolean;
}

const digitsOf = (text: string) => text.replace(/\D/g, '');

function isPhoneNumber(found: string): boolean {
  const digits = digitsOf(found);
  if (found.startsWith('+')) return digits.length >= 8 && digits.length <= 15;
  return digits.length === 10 || (digits.length === 11 && digits.startsWith('1'));
}

/**
 * Leaves out ambiguous texts. For example, "15:30" only counts as a time after "at", or together with a date or a time
 * zone.
 */
function isTime(found: string, before: string): boolean {
  const time = parseDetectedTime(found);
  if (!time) return false;
  if (!time.start) return time.date?.kind === 'date' && !/\b(?:may|marc|march)\b/.test(found);
  if (time.clear && !/^\s*(?:noon|midnight)/i.test(found)) return true;
  return Boolean(time.date || time.zone) || /\bat$/i.test(before.trimEnd().slice(-3));
}

export const EMAIL_PATTERN = /(?<![\w.%+-])[a-z0-9._%+-]+@(?:[a-z0-9](?:[a-z0-9-]*[a-z0-9])?\.)+[a-z]{2,}(?![\w-])/gi;

/** Sorted by priority: an item is ignored if it overlaps an item of an earlier detector. */
const detectors: readonly Detector[] = [
  { kind: 'channel', pattern: channelMentionPattern },
  { kind: 'link', pattern: LINK_PATTERN },
  { kind: 'email', pattern: EMAIL_PATTERN },
  {
    kind: 'reference',
    pattern: /(?<![\w-])(?:ISS-\d{8}-\d{3}-[0-9a-f]{6}|task\s?#\d{1,18})(?![\w-])/gi,
  },
  {
    kind: 'datetime',
    pattern: new RegExp(String.raw`(?<![\w:.@/-])${TIME_PHRASE}(?![\w:])`, 'gi'),
    hint: /\d\s?[ap]\.?m|\d:\d|noon|midnight|\d-\d\d-\d|jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec/i,
    isMeant: isTime,
  },
  {
    kind: 'phone',
    pattern:
      /(?<![\w+.@/-])(?:\+\d{1,3}(?:[\s.-]?\(?\d{1,5}\)?){2,6}|(?:\+?1[\s.-]?)?(?:\(\d{3}\)\s?|\d{3}[\s.-])\d{3}[\s.-]\d{4})(?![\w-]|\.\d)/g,
    isMeant: isPhoneNumber,
  },
  { kind: 'mention', pattern: /@\w+/g },
];

function detectInLine(text: string): DetectedItem[] {
  const items: DetectedItem[] = [];
  // Marks the characters that belong to an item. With thousands of items in a text, comparing each with all others
  // would be slow.
  const isTaken = new Uint8Array(text.length);
  for (const { kind, pattern, hint, isMeant } of detectors) {
    if (hint && !hint.test(text)) continue;
    for (const { 0: found, index: start } of text.matchAll(pattern)) {
      const end = start + found.length;
      if (isTaken.subarray(start, end).includes(1)) continue;
      if (isMeant && !isMeant(found, text.slice(0, start))) continue;
      items.push({ kind, text: found, start, end });
      isTaken.fill(1, start, end);
    }
  }
  return items.sort((one, other) => one.start - other.start);
}

/**
 * Returns links, mentions, times and similar items in a text, from left to right. None of them spans two lines:
 * otherwise, "10 May" with "12 chairs" below it would contain the date "May 12".
 */
export function detectItems(text: unknown): DetectedItem[] {
  if (typeof text !== 'string') return [];
  return Array.from(text.matchAll(/.+/g)).flatMap(({ 0: line, index }) =>
    detectInLine(line).map((item) => ({ ...item, start: item.start + index, end: item.end + index })),
  );
}

export type ActiveKind = Extract<DetectedKind, 'reference' | 'datetime' | 'phone'>;

/** Maximum number of items in a text that are shown as buttons. Rendering thousands of them would take seconds. */
const MOST_ACTIVE = 300;

/**
 * Returns the references, times and phone numbers in a text, which are shown as buttons. Links and mentions are
 * rendered elsewhere.
 */
export function detectedSpans(text: unknown): Array<DetectedItem & { kind: ActiveKind }> {
  // Every reference, time or phone number contains a digit, "noon" or "midnight". Most messages contain none of these,
  // so they need no slow search.
  if (typeof text !== 'string' || !/\d|noon|midnight/i.test(text)) return [];
  return detectItems(text)
    .filter((item): item is DetectedItem & { kind: ActiveKind } =>
      ['reference', 'datetime', 'phone'].includes(item.kind),
    )
    .slice(0, MOST_ACTIVE);
}

export const phoneHref = (phone: string): string => `tel:${phone.trim().startsWith('+') ? '+' : ''}${digitsOf(phone)}`;

/** Returns the path of a case or a task on the tenant's site. Null for other references. */
export function referencePath(reference: string): string | null {
  const text = reference.trim();
  if (/^ISS-/i.test(text)) return `/case/${encodeURIComponent(text.toUpperCase())}`;
  const task = text.match(/^task\s?#(\d{1,18})$/i);
  return task ? `/apps/tasks/my_tasks/${task[1]}` : null;
}
