import diff from 'fast-diff';

/**
 * Splits HTML into tags, words, spaces and other characters. Words stay whole, so that the letters of two users who
 * type at the same place don't get mixed.
 */
const piecesOf = (html: string): string[] => html.match(/<[^>]*>|&[#\w]+;|[\p{L}\p{N}\p{M}_]+|\s+|./gsu) ?? [];
const linesOf = (html: string): string[] => html.split(/(?=<(?:p|h\d|li|ol|ul|pre|table|blockquote|div)\b)/);

/** If more words and tags than this have changed, whole lines are compared. Comparing the words would take seconds. */
const MAX_CHANGED_PIECES = 8000;

const isWord = (piece: string | undefined) => /^[\p{L}\p{N}\p{M}_]/u.test(piece ?? '');
export const wordsOf = (text: string): string[] => piecesOf(text).filter(isWord);

function changedLength(from: readonly string[], to: readonly string[]): number {
  const shorter = Math.min(from.length, to.length);
  let start = 0;
  while (start < shorter && from[start] === to[start]) start += 1;
  let end = 0;
  while (end < shorter - start && from.at(-1 - end) === to.at(-1 - end)) end += 1;
  return Math.max(from.length, to.length) - start - end;
}

/** Splits all texts into words, or into lines if too much has changed to compare the words quickly. */
function split(base: string, ...others: string[]): string[][] {
  const pieces = [base, ...others].map(piecesOf);
  const isQuick = pieces.every((each) => changedLength(pieces[0] as string[], each) <= MAX_CHANGED_PIECES);
  return isQuick ? pieces : [base, ...others].map(linesOf);
}

/** How a text differs from an older one. */
interface Growth {
  /**
   * For each piece of the older text, such as a word, the pieces that were added before it. The last item contains
   * those added at the end.
   */
  written: string[][];
  /** For each piece of the older text, such as a word: true when the newer text still contains it. */
  isLeft: boolean[];
}

export function diffPieces(base: readonly string[], grown: readonly string[]): Growth {
  const codes = new Map<string, string>();
  const pieces = new Map<string, string>();
  // `diff` compares single characters, so each word or tag is represented by one character. Surrogates aren't used,
  // because they are only half a character.
  const encode = (piece: string) => {
    const known = codes.get(piece);
    if (known) return known;
    const code = String.fromCharCode(codes.size < 0xd7ff ? codes.size + 1 : codes.size + 0x801);
    codes.set(piece, code);
    pieces.set(code, piece);
    return code;
  };
  const growth: Growth = { written: Array.from({ length: base.length + 1 }, () => []), isLeft: base.map(() => true) };
  let at = 0;
  /**
   * Position for added text. Text that replaces a word is inserted before it. Otherwise, it could be mixed with text
   * that somebody else has added behind the word.
   */
  let place = 0;
  for (const [change, text] of diff(base.map(encode).join(''), grown.map(encode).join(''))) {
    if (change === diff.INSERT) growth.written[place]?.push(...Array.from(text, (code) => pieces.get(code) ?? ''));
    else {
      if (change === diff.DELETE) growth.isLeft.fill(false, at, at + text.length);
      at += text.length;
      if (change === diff.EQUAL) place = at;
    }
  }
  return growth;
}

/**
 * Groups the pieces of a text by line. The opening and closing tags of a list are lines of their own. Otherwise, its last
 * item would look changed if another one is added below it.
 */
function groupByLine(pieces: readonly string[]): string[][] {
  const lines: string[][] = [];
  for (const piece of pieces) {
    if (lines.length === 0 || /^<(?:\/?(?:ol|ul|table)|p|h\d|li|pre|blockquote|div)\b/.test(piece)) lines.push([]);
    lines.at(-1)?.push(piece);
  }
  return lines;
}

/**
 * Like `diffPieces`, but compares whole lines first, and then the words of the lines that differ. If "Milk - Anna" is
 * deleted above "Bread - Anna", it would otherwise look as if "Milk" was replaced and the second line deleted.
 */
function diffByLine(base: readonly string[], grown: readonly string[]): Growth {
  const [old, now] = [groupByLine(base), groupByLine(grown)];
  const textOf = (line: readonly string[]) => line.join('');
  const piecesOfLine = new Map(now.map((line) => [textOf(line), line]));
  const { written, isLeft } = diffPieces(old.map(textOf), now.map(textOf));
  const growth: Growth = { written: [], isLeft: [] };
  for (let at = 0; at <= old.length; at += 1) {
    const start = at;
    while (isLeft[at] === false) at += 1;
    // `inserted` replaces the lines from `start` up to `at`. The line at `at` is unchanged.
    const inserted = (written[start] ?? []).flatMap((line) => piecesOfLine.get(line) ?? []);
    const changed = diffPieces(old.slice(start, at).flat(), inserted);
    const unchanged = old[at] ?? [];
    // The last item of `changed.written` is the text before the first piece of the unchanged line.
    growth.written.push(...changed.written, ...unchanged.slice(1).map(() => []));
    growth.isLeft.push(...changed.isLeft, ...unchanged.map(() => true));
  }
  return growth;
}

function isPartOf(part: readonly string[], whole: readonly string[]): boolean {
  const mark = '\u0000';
  return `${mark}${whole.join(mark)}${mark}`.includes(`${mark}${part.join(mark)}${mark}`);
}

/**
 * Writing systems without spaces between words. A whole sentence looks like one word there, so `joinSentence` merges
 * changes within it.
 */
const UNSPACED = /^[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}\p{sc=Thai}]/u;

/** Finds the part in which `changed` differs from `text`. */
function stretchOf(text: string, changed: string) {
  const shorter = Math.min(text.length, changed.length);
  let start = 0;
  while (start < shorter && text[start] === changed[start]) start += 1;
  let after = 0;
  while (after < shorter - start && text.at(-1 - after) === changed.at(-1 - after)) after += 1;
  const [end, last] = [text.length - after, changed.length - after];
  /** True when `other` contains the changed part, together with the character before or after it. */
  const isIn = (other: string) =>
    other.includes(changed.slice(Math.max(0, start - 1), last)) || other.includes(changed.slice(start, last + 1));
  return { start, end, written: changed.slice(start, last), isIn };
}

/**
 * Merges two changed versions of a sentence without spaces, for example in Chinese. Null when that isn't possible, for
 * example because both users have changed the same part.
 */
function joinSentence(base: string, mine: string, theirs: string): string | null {
  if (!UNSPACED.test(base) || !mine || !theirs || /</.test(mine + theirs)) return null;
  const [my, their] = [stretchOf(base, mine), stretchOf(base, theirs)];
  if (their.start <= my.start && my.end <= their.end && my.isIn(theirs)) return theirs;
  const [first, last] = their.start <= my.start ? [their, my] : [my, their];
  if (first.end > last.start) return null;
  const [before, between, after] = [
    base.slice(0, first.start),
    base.slice(first.end, last.start),
    base.slice(last.end),
  ];
  return before + first.written + between + last.written + after;
}

const startsLine = (piece: string | undefined) => /^<(?:p|h\d|li|blockquote)\b/.test(piece ?? '');

/**
 * True when `added` consists of new lines that `changed` lacks, and `changed` ends with the changed beginning of the line
 * below them, for example because that line was ticked.
 */
const belongsAbove = (added: readonly string[], changed: readonly string[]) =>
  startsLine(added[0]) && !startsLine(added.at(-1)) && startsLine(changed.at(-1)) && !isPartOf(added, changed);

/** Merges what two users have added at the same place. Identical text appears only once. */
function joinWritten(mine: readonly string[], theirs: readonly string[]): readonly string[] {
  if (belongsAbove(mine, theirs)) return [...mine, ...theirs];
  if (belongsAbove(theirs, mine)) return [...theirs, ...mine];
  if (mine.length === 0 || isPartOf(mine, theirs)) return theirs;
  if (theirs.length === 0 || isPartOf(theirs, mine)) return mine;
  // If the other user has turned the line into a heading or a list item, their text begins with the new end of the line.
  return /^<\/(?:p|h\d|li|blockquote)>/.test(theirs[0] ?? '') ? [...mine, ...theirs] : [...theirs, ...mine];
}

/** Repairs HTML in which opening or closing tags are missing, because two users have changed the same line. */
const closeTags = (html: string): string => new DOMParser().parseFromString(html, 'text/html').body.innerHTML;

/**
 * Keeps the lines that `one` user has deleted while the `other` was typing in them. Only the new words would be left
 * otherwise, and could end up in the next line.
 */
function keepEditedLines(base: readonly string[], one: Growth, other: Growth): void {
  let at = 0;
  for (const line of groupByLine(base)) {
    const end = at + line.length;
    const isDeleted = startsLine(line[0]) && !one.isLeft.slice(at, end).includes(true);
    const isEdited = other.isLeft[at] && other.written.slice(at + 1, end).some((written) => written.length > 0);
    if (isDeleted && isEdited) one.isLeft.fill(true, at, end);
    at = end;
  }
}

/** Returns the `added` text without the new lines that `theirs` also contains, even if the lines around them differ. */
function withoutKnownLines(added: readonly string[][], base: readonly string[], theirs: readonly string[]): string[][] {
  const linesIn = (pieces: readonly string[]) => groupByLine(pieces).map((line) => line.join(''));
  const old = new Set(linesIn(base));
  const known = new Set(linesIn(theirs).filter((line) => !old.has(line)));
  const isMissing = (line: readonly string[]) => !startsLine(line[0]) || !known.has(line.join(''));
  return added.map((pieces) => groupByLine(pieces).filter(isMissing).flat());
}

/**
 * Merges two changed versions of `base`. The result contains all words that either user has added, and none that either
 * has deleted, except for deleted lines in which the other user was typing. Merging again changes nothing. `isResent` is
 * true when `mine` was sent before, so `theirs` may already contain some of its new lines. They aren't added again.
 */
export function mergeTexts(base: string, mine: string, theirs: string, isResent = false): string {
  if (theirs === base || theirs === mine) return mine;
  if (mine === base) return theirs;
  const [basePieces = [], minePieces = [], theirPieces = []] = split(base, mine, theirs);
  const my = diffByLine(basePieces, minePieces);
  const their = diffByLine(basePieces, theirPieces);
  keepEditedLines(basePieces, my, their);
  keepEditedLines(basePieces, their, my);
  const myWritten = isResent ? withoutKnownLines(my.written, basePieces, theirPieces) : my.written;
  const joined = myWritten.flatMap((written, at) => {
    const theirWritten = their.written[at] ?? [];
    const replaced = my.isLeft[at] || their.isLeft[at] ? '' : (basePieces[at] ?? '');
    const sentence = joinSentence(replaced, written.join(''), theirWritten.join(''));
    return [
      ...(sentence === null ? joinWritten(written, theirWritten) : [sentence]),
      ...(my.isLeft[at] && their.isLeft[at] ? [basePieces[at] as string] : []),
    ];
  });
  // If two words follow each other without a space, they come from different users, so a space is added.
  return joined.map((piece, at) => (isWord(piece) && isWord(joined[at - 1]) ? ` ${piece}` : piece)).join('');
}

/**
 * Returns the words that two texts have in common. They replace `base` in a merge when the original text is unknown.
 */
export function commonText(one: string, other: string): string {
  const pieces = piecesOf(one);
  const { isLeft } = diffPieces(pieces, piecesOf(other));
  return pieces.filter((_piece, at) => isLeft[at]).join('');
}

/** Merges two changed versions of a note's HTML, and repairs tags that were broken by the merge. */
export function mergeNoteTexts(base: string, mine: string, theirs: string, isResent = false): string {
  const text = mergeTexts(base, mine, theirs, isResent);
  return text === theirs || text === mine ? text : closeTags(text);
}

type Counts = Map<string, number>;

function countWords(html: string): Counts {
  const counts: Counts = new Map();
  for (const piece of piecesOf(html))
    if (isWord(piece) || piece.startsWith('<img')) counts.set(piece, (counts.get(piece) ?? 0) + 1);
  return counts;
}

interface Change {
  base: string;
  html: string;
  /** Number of times that the change was sent again because the server no longer had it. */
  restored?: number;
}

/** Returns the kind and the words of each line, for example "li checked Tent" for a ticked item. */
const linesWithKind = (html: string): string[] =>
  linesOf(html).flatMap((line) => {
    const [, tag, list] = /^<(\w+)(?:[^>]* data-list="(\w+)")?/.exec(line) ?? [];
    const words = wordsOf(line);
    return tag && words.length > 0 ? [tag, list, ...words].join(' ') : [];
  });

/**
 * Checks a change that has only formatted whole lines, for example ticked them. False when `text` still contains such a
 * line as it was before, unless a `later` change has reverted the line. Undefined when no line has changed.
 */
function holdsLineFormats({ base, html }: Change, text: string, later: readonly Change[]): boolean | undefined {
  const formatted = linesWithKind(html);
  const old = linesWithKind(base).filter((line) => !formatted.includes(line));
  if (old.length === 0) return undefined;
  const [there, reverted] = [text, later.map((each) => each.html).join('')].map(linesWithKind);
  return !old.some((line) => there?.includes(line) && !reverted?.includes(line));
}

/**
 * True when `text` contains all lines that a change has added or edited, even if somebody has added words to them. If the
 * change has only deleted lines, true when `text` contains none of them.
 */
function holdsLines({ base, html }: Change, text: string): boolean {
  const linesIn = (each: string) => new Set(linesWithKind(each));
  const [old, now, there] = [linesIn(base), linesIn(html), linesIn(text)];
  const written = [...now].filter((line) => !old.has(line));
  const deleted = [...old].filter((line) => !now.has(line));
  if (written.length === 0) return deleted.length > 0 && !deleted.some((line) => there.has(line));
  // Only lines that `text` doesn't contain as they are. After a long text was pasted, comparing the words of all lines
  // would block the window for seconds.
  const changed = written.filter((line) => !there.has(line));
  const added = [...there].filter((line) => !old.has(line)).map((line) => new Set(line.split(' ')));
  return changed.every((line) => added.some((words) => line.split(' ').every((word) => words.has(word))));
}

/**
 * True when `text` contains the lines or words of a change, or its formatted lines if no words were changed. Words that a
 * `later` change has reverted don't count. Undefined when only words within a line were formatted.
 */
export function holdsChange(change: Change, text: string, later: readonly Change[] = []): boolean | undefined {
  const { base, html, restored = 0 } = change;
  if (text === html || base === html || holdsLines(change, text)) return true;
  const [before, now, there] = [countWords(base), countWords(html), countWords(text)];
  const words = new Set([...before.keys(), ...now.keys()]);
  const countOf = (counts: Counts, word: string) => counts.get(word) ?? 0;
  const isAdded = (word: string) => countOf(now, word) > countOf(before, word);
  const isIn = (counts: Counts, word: string) =>
    isAdded(word) ? countOf(counts, word) >= countOf(now, word) : countOf(counts, word) <= countOf(now, word);
  const changed = [...words].filter((word) => countOf(now, word) !== countOf(before, word));
  if (changed.length === 0) return holdsLineFormats(change, text, later);
  const steps = later.map((each) => [countWords(each.base), countWords(each.html)] as const);
  const left = changed.filter((word) => !steps.some(([from, to]) => isIn(from, word) && !isIn(to, word)));
  // If the change has added words, only these are checked. Deleted words prove nothing: they are also missing if the
  // server has lost the earlier change that had added them.
  const written = left.filter(isAdded);
  const telling = written.length > 0 ? written : left;
  const found = telling.filter((word) => isIn(there, word)).length;
  // A few words can be missing, because a colleague has corrected them. At first, nearly all must be there. Otherwise,
  // "call Anna about the tents" would be lost if a colleague has added "call Ben about the tents". After two retries,
  // more than half are enough, so that a line that both users have changed doesn't return again and again.
  const neededPart = restored > 1 ? 0.5 : 0.85;
  return telling.length === 0 || found > telling.length * neededPart;
}
