import { MINUTE_MS } from '../../../common/durations';
import { changedLength, isWord, linesOf, piecesOf } from './diffByLine';
import type { UnconfirmedText } from './UnconfirmedText';

/**
 * Milliseconds after which a sent change that the server no longer has counts as undone on purpose, so it isn't restored.
 * Usually, a change is checked after some seconds. If the computer was asleep or the app closed, this can be hours later,
 * and the user may have edited the text on another device. The limit is longer than most outages, because a colleague may
 * overwrite the change by mistake while this device is offline.
 */
export const LATEST_RESTORE_MS = 3 * MINUTE_MS;

type Change = Pick<UnconfirmedText, 'base' | 'html' | 'restored' | 'savedAt'>;

interface Line {
  /** The kind and the words, for example "li checked Tent" for a ticked item. */
  key: string;
  /** Words and images. */
  words: readonly string[];
}

/** Splits HTML into lines and table cells. The lines of a section or of a code block are separated by line breaks. */
const splitLines = (html: string) => linesOf(html).flatMap((line) => line.split(/\n|(?=<td\b)/));

function readLines(html: string): Line[] {
  return splitLines(html).flatMap((line) => {
    // Only ticks count, because the server marks its bullets with `data-list="bullet"`, and the editor doesn't.
    const [, tag, tick] = /^<(\w+)(?:[^>]* data-list="((?:un)?checked)")?/.exec(line) ?? [];
    const words = piecesOf(line).filter((piece) => isWord(piece) || piece.startsWith('<img'));
    return words.length > 0 ? { key: [tag, tick, ...words].join(' '), words } : [];
  });
}

/**
 * Returns the lines without those that `others` also contains. If `lines` has a line twice and `others` has it once,
 * one remains.
 */
function withoutLines(lines: readonly Line[], others: readonly Line[]): Line[] {
  const counts = new Map<string, number>();
  for (const { key } of others) counts.set(key, (counts.get(key) ?? 0) + 1);
  return lines.filter(({ key }) => {
    const count = counts.get(key) ?? 0;
    counts.set(key, count - 1);
    return count <= 0;
  });
}

interface ChangedLines {
  /** All lines before the change. */
  old: readonly Line[];
  /** All lines after the change. */
  now: readonly Line[];
  removed: readonly Line[];
  added: readonly Line[];
}

/**
 * Results of `readChange`. Without them, the window would freeze for seconds after a long time offline, because hundreds
 * of changes are compared with each other.
 */
const knownChanges = new WeakMap<Change, ChangedLines>();

/** Returns the lines of a change, and those that it has removed and added. An edited line counts as both. */
function readChange(change: Change): ChangedLines {
  const known = knownChanges.get(change);
  if (known) return known;
  const [old, now] = [readLines(change.base), readLines(change.html)];
  const lines = { old, now, removed: withoutLines(old, now), added: withoutLines(now, old) };
  knownChanges.set(change, lines);
  return lines;
}

const BLOCK_TAG = /<\/?(?:p|h\d|li|ol|ul|pre|table|tbody|tr|td|blockquote|div|br)\b[^>]*>/g;

/** Returns each line with its words, punctuation and inline tags, such as `<strong>`. Leaves out empty lines. */
const readDetails = (html: string): Set<string> =>
  new Set(splitLines(html.replace(/&nbsp;|[^\S\n]/g, ' ')).flatMap((line) => line.replace(BLOCK_TAG, '').trim() || []));

/**
 * Like `holdsChange`, but for a change that leaves the words of every line the same. It has only changed punctuation,
 * symbols, emoji or formatted words, for example added a question mark. Undefined when these are the same too.
 */
function holdsDetails(
  { base, html }: Change,
  text: string,
  later: readonly Change[],
  textSavedAt: string,
): boolean | undefined {
  const [old, now, there] = [readDetails(base), readDetails(html), readDetails(text)];
  const added = [...now].filter((line) => !old.has(line));
  const removed = [...old].filter((line) => !now.has(line));
  if (added.length + removed.length === 0) return undefined;
  if (added.some((line) => there.has(line))) return true;
  // If the old line isn't there either, a colleague has edited or deleted it.
  if (removed.length > 0 && !removed.some((line) => there.has(line))) return true;
  // If the user has typed "-", paused, and then completed the line to "- Eggs", the text only has to contain the later
  // change. Otherwise, another line with "-" would be added.
  const next = later.findIndex((change) => {
    const lines = readDetails(change.html);
    return !added.every((line) => lines.has(line)) || removed.some((line) => lines.has(line));
  });
  const nextChange = later[next];
  return nextChange ? holdsChange({ ...nextChange, base }, text, later.slice(next + 1), textSavedAt) : false;
}

const sortLetters = (word: string) => [...word.toLowerCase()].sort().join('');

/** True when one word looks like the other after a typing error was corrected, for example "Tusday" and "Tuesday". */
function isCorrected(one: string, other: string): boolean {
  if (/\d|</.test(one + other)) return false;
  if (sortLetters(one) === sortLetters(other)) return true;
  const length = Math.max(one.length, other.length);
  return length >= 5 && changedLength([...one], [...other]) <= (length >= 8 ? 2 : 1);
}

/** True when `next` may be the new version of a line, because it contains at least half of its words. */
const isEdited = (line: Line, next: Line) =>
  line.words.filter((word) => next.words.includes(word)).length * 2 >= line.words.length;

/** Milliseconds that a colleague needs at least to see a new line, to correct it, and to save it. */
const QUICKEST_CORRECTION_MS = 3500;

/**
 * Returns the age of a change, in milliseconds, at the time when the server received the text. NaN when one of the times
 * is unknown.
 */
const ageOf = ({ savedAt = '' }: Change, textSavedAt: string) => Date.parse(textSavedAt) - Date.parse(savedAt);

/**
 * Returns the share of a line's new words, from 0 to 1, that must be in a similar line, so that this counts as the same
 * line after a colleague has edited it. Otherwise, it counts as a line of their own.
 */
function neededPart(change: Change, textSavedAt: string, isNewLine: boolean): number {
  // The line was sent again twice. If both users have changed it, it would return again and again.
  if ((change.restored ?? 0) > 1) return 0.5;
  if (ageOf(change, textSavedAt) > QUICKEST_CORRECTION_MS) return isNewLine ? 0.65 : 0.5;
  return isNewLine ? 0.85 : 0.6;
}

/** If more old lines than this have changed, searching them for each new line would take too long. */
const MAX_EDITED_LINES = 100;

/**
 * Finds out whether a text on the server contains a change that was sent earlier. False when a colleague with an older
 * version has overwritten it. A colleague's edit of the changed lines doesn't count as overwriting, and neither does a
 * `later` change by the user. Undefined when only the order, indents or numbers of the lines have changed, or empty lines.
 * `textSavedAt` is the time at which the server received the text. Always true if this was more than `LATEST_RESTORE_MS`
 * after the change.
 */
export function holdsChange(
  change: Change,
  text: string,
  later: readonly Change[] = [],
  textSavedAt = '',
): boolean | undefined {
  const { base, html } = change;
  if (text === html || base === html) return true;
  if (ageOf(change, textSavedAt) > LATEST_RESTORE_MS) return true;
  const { old, now } = readChange(change);
  let { removed, added } = readChange(change);
  if (added.length + removed.length === 0) return holdsDetails(change, text, later, textSavedAt);
  const there = readLines(text);
  for (const each of later) {
    const next = readChange(each);
    const kept = withoutLines(added, next.removed);
    const edited = withoutLines(added, kept).flatMap((line) => next.added.find((other) => isEdited(line, other)) ?? []);
    added = withoutLines([...kept, ...edited], old);
    removed = withoutLines(removed, next.added);
  }
  // Only lines that the text has more often than `html` have returned. If the change has removed one of two equal lines,
  // the text still contains the other one.
  const returned = new Set(withoutLines(there, now).map(({ key }) => key));
  const isBack = ({ key }: Line) => returned.has(key);
  const editable = removed.slice(0, MAX_EDITED_LINES);
  const written = added.flatMap((line) => {
    const oldVersion = editable.find((each) => isEdited(each, line));
    const words = line.words.filter((word) => !oldVersion?.words.includes(word));
    return words.length > 0 ? { line, oldVersion, words } : [];
  });
  // The change has only deleted lines or words, or formatted lines. The server receives a change as a whole, so most of
  // the old lines are back if it was overwritten.
  if (written.length === 0) return removed.filter(isBack).length * 2 < Math.max(removed.length, 1);
  const newThere = withoutLines(there, old);
  const newKeys = new Set(newThere.map(({ key }) => key));
  if (written.filter(({ line }) => newKeys.has(line.key)).length * 2 >= written.length) return true;
  return written.every(({ line, oldVersion, words }) => {
    if (oldVersion && isBack(oldVersion)) return false;
    const needed = words.length * neededPart(change, textSavedAt, !oldVersion);
    return newThere.some((each) => {
      if (!isEdited(line, each)) return false;
      // The old word isn't a correction of the new one.
      const others = each.words.filter((other) => !oldVersion?.words.includes(other));
      const found = words.filter((word) => others.some((other) => other === word || isCorrected(word, other)));
      return found.length >= needed;
    });
  });
}
