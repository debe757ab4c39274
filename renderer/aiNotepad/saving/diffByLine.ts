import diff from 'fast-diff';

/**
 * Splits HTML into tags, words, spaces and other characters. Words stay whole, so that the letters of two users who
 * type at the same place don't get mixed.
 */
export const piecesOf = (html: string): string[] => html.match(/<[^>]*>|&[#\w]+;|[\p{L}\p{N}\p{M}_]+|\s+|./gsu) ?? [];
export const linesOf = (html: string): string[] => html.split(/(?=<(?:p|h\d|li|ol|ul|pre|table|blockquote|div)\b)/);

export const isWord = (piece: string | undefined) => /^[\p{L}\p{N}\p{M}_]/u.test(piece ?? '');
export const wordsOf = (text: string): string[] => piecesOf(text).filter(isWord);

export function changedLength(from: readonly string[], to: readonly string[]): number {
  const shorter = Math.min(from.length, to.length);
  let start = 0;
  while (start < shorter && from[start] === to[start]) start += 1;
  let end = 0;
  while (end < shorter - start && from.at(-1 - end) === to.at(-1 - end)) end += 1;
  return Math.max(from.length, to.length) - start - end;
}

export const startsLine = (piece: string | undefined) => /^<(?:p|h\d|li|blockquote)\b/.test(piece ?? '');

/** Checks the whole line, because in a long text, a line is a single piece that also contains its words. */
const isEmptyLine = (line: readonly string[]) => startsLine(line[0]) && !/>\s*[^<\s]|<img/.test(line.join(''));

/** How a text differs from an older one. */
export interface Growth {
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
 * Groups the pieces of a text by line, or by row in a table. The opening and closing tags of a list or table are lines of
 * their own. Otherwise, its last item would look changed if another one is added below it.
 */
export function groupByLine(pieces: readonly string[]): string[][] {
  const lines: string[][] = [];
  for (const piece of pieces) {
    if (lines.length === 0 || /^<(?:\/?(?:ol|ul|table|tbody)|tr|p|h\d|li|pre|blockquote|div)\b/.test(piece))
      lines.push([]);
    lines.at(-1)?.push(piece);
  }
  return lines;
}

/** True for a row of a table. All of its cells have the same ID, which is in the tag of the first cell. */
const isRow = (line: readonly string[]) => /^<tr\b/.test(line[0] ?? '') && line[1]?.includes('data-row=') === true;

/**
 * Returns how similar two lines are: the number of common words, 0.5 if only their letters are similar, or 0 for different
 * lines. For a row of a table, returns 1 if both are the same row.
 */
function likeness(old: readonly string[], now: readonly string[]): number {
  if (isRow(old)) return isRow(now) && old[1] === now[1] ? 1 : 0;
  if (!startsLine(old[0]) || !startsLine(now[0])) return 0;
  const [oldWords, words] = [old.filter(isWord), now.filter(isWord)];
  const common = oldWords.filter((word) => words.includes(word)).length;
  if (common * 2 >= Math.min(oldWords.length, words.length)) return common;
  const [oldLetters, letters] = [oldWords, words].map((each) => [...each.join(' ')]) as [string[], string[]];
  return changedLength(oldLetters, letters) * 2 <= Math.max(oldLetters.length, letters.length) ? 0.5 : 0;
}

/** Returns the index of each old line's new version, or -1 for a deleted line. */
function matchLines(old: readonly string[][], now: readonly string[][]): number[] {
  // `best[i][j]` is the highest total likeness of the old lines from `i` on and the new ones from `j` on.
  const best = Array.from({ length: old.length + 1 }, () => new Array<number>(now.length + 1).fill(0));
  const at = (i: number, j: number) => best[i]?.[j] ?? 0;
  const like = old.map((line) => now.map((other) => likeness(line, other)));
  const together = (i: number, j: number) => (like[i]?.[j] ? (like[i]?.[j] ?? 0) + at(i + 1, j + 1) : 0);
  for (let i = old.length - 1; i >= 0; i -= 1)
    for (let j = now.length - 1; j >= 0; j -= 1)
      (best[i] as number[])[j] = Math.max(together(i, j), at(i + 1, j), at(i, j + 1));
  let next = 0;
  return old.map((_line, i) => {
    for (let j = next; j < now.length && at(i, j) > at(i + 1, j); j += 1)
      if (together(i, j) === at(i, j)) {
        next = j + 1;
        return j;
      }
    return -1;
  });
}

/**
 * True when a user has split `line` into the line at `at` and another one, by pressing Enter in it. The user may also have
 * added a heading between the two, or words.
 */
function isSplit(line: readonly string[] = [], lines: readonly string[][], at: number): boolean {
  if (isRow(line)) return false;
  const isWritten = (each: readonly string[]) => each.some(isWord);
  const neighbours = [lines.slice(0, at).findLast(isWritten), lines.slice(at + 1).find(isWritten)];
  if (neighbours.some((each) => each?.filter(isWord).every((word) => line.includes(word)))) return true;
  const missing = line.filter((piece) => isWord(piece) && !lines[at]?.includes(piece));
  const isElsewhere = (word: string) => lines.some((each) => each.includes(word));
  // A single word doesn't count, because it may have been replaced, and another line may contain it by chance.
  return missing.length > 1 && missing.filter(isElsewhere).length * 3 >= missing.length * 2;
}

/** If more lines than this have changed, matching them would take too long. */
const MAX_MATCHED_LINES = 100;

/** Returns the index of each changed line together with the index of its new version. Leaves out split and joined lines. */
export function pairLines(old: readonly string[][], now: readonly string[][]): [number, number][] {
  if (Math.max(old.length, now.length) > MAX_MATCHED_LINES) return [];
  const pairs = [...matchLines(old, now).entries()];
  return pairs.filter(
    ([line, match]) => match >= 0 && !isSplit(now[match], old, line) && !isSplit(old[line], now, match),
  );
}

/**
 * Compares the words of each changed line with its new version. Otherwise, a line could be compared with a new one above
 * it that begins with the same words. Lines without a new version are compared together.
 */
function diffLines(old: readonly string[][], now: readonly string[][]): Growth {
  const growth: Growth = { written: [[]], isLeft: [] };
  const add = (from: readonly string[][], to: readonly string[][]) => {
    const [oldPieces, pieces] = [from.flat(), to.flat()];
    // Without a common word, the old lines were deleted and other ones were added. If they were compared, the words that
    // somebody else writes in a deleted line could end up in a new one.
    const isReplaced =
      from.length + to.length > 2 &&
      oldPieces.some(isWord) &&
      pieces.some(isWord) &&
      !oldPieces.some((piece) => isWord(piece) && pieces.includes(piece));
    const { written, isLeft } = isReplaced
      ? { written: [pieces, ...oldPieces.map(() => [])], isLeft: oldPieces.map(() => false) }
      : diffPieces(oldPieces, pieces);
    growth.written.at(-1)?.push(...(written[0] ?? []));
    growth.written.push(...written.slice(1));
    growth.isLeft.push(...isLeft);
  };
  let [at, next] = [0, 0];
  for (const [line, match] of pairLines(old, now)) {
    add(old.slice(at, line), now.slice(next, match));
    add([old[line] as string[]], [now[match] as string[]]);
    [at, next] = [line + 1, match + 1];
  }
  add(old.slice(at), now.slice(next));
  return growth;
}

/**
 * Like `diffPieces`, but compares whole lines first, and then the words of the lines that differ. If "Milk - Anna" is
 * deleted above "Bread - Anna", it would otherwise look as if "Milk" was replaced and the second line deleted.
 */
export function diffByLine(base: readonly string[], grown: readonly string[]): Growth {
  const [old, now] = [groupByLine(base), groupByLine(grown)];
  // An empty line is only the same if the line above it is the same. Otherwise, if the user types in an empty line and then
  // begins another one further down, the lines between the two would look moved.
  // The tags of a table are only the same if it has the same first row. Otherwise, if the user pastes a table above another
  // one, the new one would begin with the old one's tags, and lose them if a colleague deletes the old one.
  const keysOf = (lines: readonly string[][]) => {
    let firstRow = '';
    return lines.map((line, at) => {
      const [tag = ''] = line;
      // The line behind the next one is the first row, and its second piece contains the row's ID.
      if (tag.startsWith('<table')) firstRow = lines[at + 2]?.[1] ?? '';
      if (/^<\/?t(?:able|body)\b/.test(tag)) return line.join('') + firstRow;
      return (isEmptyLine(line) ? [...(lines[at - 1] ?? []), ...line] : line).join('');
    });
  };
  const keys = keysOf(now);
  const piecesOfKey = new Map(now.map((line, at) => [keys[at], line]));
  const { written, isLeft } = diffPieces(keysOf(old), keys);
  // A line that was deleted at one position and added at another has been moved. It isn't compared with the line that has
  // taken its old position. Otherwise, words that a colleague adds to the moved line would end up in the other one.
  const added = new Set(written.flat());
  const deletedLines = old.filter((line, at) => !isLeft[at] && startsLine(line[0]) && line.some(isWord));
  const moved = new Set(deletedLines.map((line) => line.join('')).filter((text) => added.has(text)));
  const growth: Growth = { written: [], isLeft: [] };
  for (let at = 0; at <= old.length; at += 1) {
    const start = at;
    while (isLeft[at] === false) at += 1;
    // `inserted` replaces the lines from `start` up to `at`. The line at `at` is unchanged.
    // A moved line must not be matched with other lines. So in `inserted`, it is a single piece, and in `replaced`, all its
    // pieces are empty.
    const inserted = (written[start] ?? []).map((key) => (moved.has(key) ? [key] : (piecesOfKey.get(key) ?? [])));
    const replaced = old.slice(start, at).map((line) => (moved.has(line.join('')) ? line.map(() => '') : line));
    const changed = diffLines(replaced, inserted);
    // Splits moved lines into words and tags again.
    const changedText = changed.written.map((pieces) => pieces.flatMap((piece) => piecesOfKey.get(piece) ?? piece));
    const unchanged = old[at] ?? [];
    // The last item of `changedText` is the text before the first piece of the unchanged line.
    growth.written.push(...changedText, ...unchanged.slice(1).map(() => []));
    growth.isLeft.push(...changed.isLeft, ...unchanged.map(() => true));
  }
  return growth;
}
