import {
  changedLength,
  diffByLine,
  diffPieces,
  type Growth,
  groupByLine,
  isWord,
  linesOf,
  piecesOf,
  startsLine,
} from './diffByLine';
import { isOwnLine } from './ownLines';

/** If more words and tags than this have changed, whole lines are compared. Comparing the words would take seconds. */
const MAX_CHANGED_PIECES = 8000;

/** Splits all texts into words, or into lines if too much has changed to compare the words quickly. */
function split(base: string, ...others: string[]): string[][] {
  const pieces = [base, ...others].map(piecesOf);
  const isQuick = pieces.every((each) => changedLength(pieces[0] as string[], each) <= MAX_CHANGED_PIECES);
  return isQuick ? pieces : [base, ...others].map(linesOf);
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

const EMPTY_LINE = '<p></p>';
const startsOrEndsLine = (piece: string) => /^<\/?(?:p|h\d|li|blockquote)\b/.test(piece);

/** True when the last line in `pieces` has no end, for example because only the beginning of a line was changed. */
const endsInLine = (pieces: readonly string[]) => startsLine(pieces.findLast(startsOrEndsLine));

/**
 * True when `added` consists of new lines that `changed` lacks, and `changed` ends with the changed beginning of the line
 * below them, for example because that line was ticked.
 */
const belongsAbove = (added: readonly string[], changed: readonly string[]) =>
  (startsLine(added[0]) || /^<\/?[ou]l\b/.test(added[0] ?? '')) &&
  !endsInLine(added) &&
  endsInLine(changed) &&
  !isPartOf(added, changed);

/** Returns the opening tag of a line in which nothing was written yet. `at` is the position behind this tag. */
function emptyLineAt(base: readonly string[], at: number): string | null {
  const tag = base[at - 1];
  return tag && startsLine(tag) && /^<(?:br|\/)/.test(base[at] ?? '') ? tag : null;
}

/** True when a line got another opening tag, for example because it was ticked. There may also be new lines above it. */
const replacesTag = (written: readonly string[]) =>
  startsLine(written[0]) && /^<[^>]*>$/.test(written.at(-1) ?? '') && startsLine(written.at(-1));

/** True for a new heading. There may be empty lines above it. */
const startsSection = (written: readonly string[]) => /^(?:<p><\/p>)*<h\d/.test(written.join(''));

const isText = (written: readonly string[]) => written.some(isWord) && !written[0]?.startsWith('</');

/** True for one or more complete lines, lists or tables. False if one of the lines is a heading. */
const areWholeLines = (written: readonly string[]) =>
  /^<(?:p|li|blockquote|ul|ol|pre|table)\b/.test(written[0] ?? '') &&
  written.at(-1)?.startsWith('</') === true &&
  !endsInLine(written) &&
  !written.some((piece) => /^<h\d/.test(piece));

const countTags = (pieces: readonly string[], tag: RegExp) => pieces.filter((piece) => tag.test(piece)).length;

/** True for text that ends the list or the list item above, for example sub-items and the closing tag of their item. */
const continuesList = (written: readonly string[]) =>
  !written[0]?.startsWith('</') && countTags(written, /^<\/(?:[ou]l|li)>/) > countTags(written, /^<(?:[ou]l|li)\b/);

/**
 * Decides the order if both users have added lines at the position `at` in `base`. True when the user's lines come first,
 * because the line above is the user's own, or somebody else's question. Below the user's own question, the other user's
 * lines come first, because they are probably the answer.
 */
function ownLinesComeFirst(base: readonly string[], at: number, their: Growth): boolean {
  // Searches backwards, because reading the whole text for each position would be slow in a long note.
  let start = Math.max(0, at - 1);
  while (start > 0 && !isWord(base[start])) start -= 1;
  while (start > 0 && !startsLine(base[start])) start -= 1;
  const above = base.slice(start, at);
  // If the other user has split the line above, its second half is in `their` text, and must stay directly below the first.
  const isInSecondHalf = (piece: string, index: number) =>
    isWord(piece) && !their.isLeft[start + index] && their.written[at]?.includes(piece);
  if (above.some(isInSecondHalf)) return false;
  const line = groupByLine(above).findLast((each) => each.some(isWord)) ?? [];
  const isQuestion = /[?？؟]\s*(?:<[^>]*>)*$/u.test(line.join(''));
  return isOwnLine(line) !== isQuestion;
}

/**
 * Merges the texts that two users have added at the same position `at` in `base`. Identical text appears only once. If
 * both have typed in the same empty line, each text gets a line of its own.
 */
function joinWritten(
  mine: readonly string[],
  their: Growth,
  base: readonly string[],
  at: number,
  isResent: boolean,
): readonly string[] {
  const theirs = their.written[at] ?? [];
  if (belongsAbove(mine, theirs)) return [...mine, ...theirs];
  if (belongsAbove(theirs, mine)) return [...theirs, ...mine];
  if (mine.length === 0) return theirs;
  if (theirs.length === 0) return mine;
  const emptyLine = emptyLineAt(base, at);
  const lineEnd = emptyLine && isText(mine) && isText(theirs) ? emptyLine.replace(/^<(\w+).*/, '</$1>') : null;
  // In an empty line, only whole lines can be identical. If one user has typed "We" so far, and the other "We need a tent",
  // the first user wants to write another sentence. Text that was sent before may have been continued by the other user.
  const whole = (text: readonly string[]) => (emptyLine && lineEnd && !isResent ? [emptyLine, ...text, lineEnd] : text);
  if (isPartOf(whole(mine), whole(theirs))) return theirs;
  if (isPartOf(whole(theirs), whole(mine))) return mine;
  if (emptyLine && lineEnd) {
    const [first, second] = ownLinesComeFirst(base, at, their) ? [mine, theirs] : [theirs, mine];
    return [...first, lineEnd, emptyLine, ...second];
  }
  // With both opening tags, an empty line would appear.
  if (replacesTag(mine) && replacesTag(theirs)) return [...theirs.slice(0, -1), ...mine];
  // A new line belongs to the section above, not to the one that the other user has begun at the same position.
  if (startsSection(theirs) && !startsSection(mine)) return [...mine, ...theirs];
  // Otherwise, sub-items would end up below an item that the other user has added.
  if (continuesList(mine) !== continuesList(theirs))
    return continuesList(mine) ? [...mine, ...theirs] : [...theirs, ...mine];
  // If the other user has turned the line above into a list item, their text begins with the end of this list. The user's new
  // list items still come first. Otherwise, they would end up below a heading with which the other user has divided the list.
  const endsList = /^<\/[ou]l>/.test(theirs[0] ?? '') && !mine[0]?.startsWith('<li');
  if (!endsList && areWholeLines(mine) && ownLinesComeFirst(base, at, their)) return [...mine, ...theirs];
  // If the other user has turned the line into a heading or a list item, their text begins with the new end of the line.
  return /^<\/(?:p|h\d|li|blockquote)>/.test(theirs[0] ?? '') ? [...mine, ...theirs] : [...theirs, ...mine];
}

/**
 * Repairs HTML after two users have changed the same lines. Adds missing tags, moves headings and other lines out of
 * lists, and moves list items that are outside a list into one. For example, one user may have made a list of some lines
 * while the other has added a heading below them.
 */
function repairTags(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const line of body.querySelectorAll(':is(ul, ol) > :is(p, h1, h2, h3, blockquote, pre, table)')) {
    const list = line.parentElement as HTMLElement;
    const rest = list.cloneNode() as HTMLElement;
    while (line.nextSibling) rest.append(line.nextSibling);
    list.after(line, ...(rest.hasChildNodes() ? [rest] : []));
  }
  for (const item of body.querySelectorAll('body > li')) {
    const above = item.previousElementSibling;
    const list = above?.matches('ul, ol') ? above : document.createElement('ul');
    item.before(list);
    list.append(item);
  }
  return body.innerHTML;
}

/** Returns the positions at which whole lines were added, keyed by the line. */
const findAddedLines = ({ written }: Growth) =>
  new Map(written.flatMap((added, at) => groupByLine(added).map((line) => [line.join(''), at] as const)));

/**
 * Applies the `other` user's changes, such as a tick, also to lines that `one` user has moved by cut and paste. If the
 * other user has deleted the line, it is also deleted at its new position. Lines that the other user has added to a section
 * move together with this section, and new sub-items move together with their item.
 */
function changeMovedLines(base: readonly string[], one: Growth, other: Growth): void {
  const [positionsOfOne, positionsOfOther] = [findAddedLines(one), findAddedLines(other)];
  const baseLines = groupByLine(base);
  let isHeadingLeft = true;
  let end = 0;
  for (const [index, line] of baseLines.entries()) {
    const start = end;
    end += line.length;
    // Only words count. If an empty line has taken the position of a moved line, the tags look unchanged.
    const hasWordLeft = line.some((piece, at) => one.isLeft[start + at] && isWord(piece));
    if (/^<h\d/.test(line[0] ?? '')) isHeadingLeft = hasWordLeft;
    if (!startsLine(line[0]) || !line.some(isWord) || hasWordLeft) continue;
    const text = line.join('');
    const position = positionsOfOne.get(text) ?? -1;
    const lines = groupByLine(one.written[position] ?? []);
    const moved = lines.findIndex((each) => each.join('') === text);
    const hasNewTag = !other.isLeft[start] && startsLine(other.written[start]?.at(-1));
    if (!hasNewTag && !other.isLeft.slice(start, end).includes(true)) {
      if (moved < 0) continue;
      one.written[position] = lines.toSpliced(moved, 1).flat();
      // If both users have moved the line, it only stays where the other user has put it. It must no longer look deleted in
      // `one`. Otherwise, the second call, in which the users are swapped, would delete it there too.
      if (positionsOfOther.has(text)) one.isLeft.fill(true, start, end);
      continue;
    }
    if (!hasNewTag && !other.isLeft[start]) continue;
    const changed = [(hasNewTag && other.written[start]?.at(-1)) || (line[0] as string)];
    for (let at = start + 1; at < end; at += 1)
      changed.push(...(other.written[at] ?? []), ...(other.isLeft[at] ? [base[at] as string] : []));
    // If the changes were sent before, the moved line may already contain them.
    if (!positionsOfOne.has(changed.join(''))) {
      if (moved < 0 || positionsOfOther.has(text)) continue;
      one.written[position] = lines.toSpliced(moved, 1, changed).flat();
    }
    // New lines below the moved line only move with it if their heading was moved too. If only the line was moved, for example
    // to a new section "Done", they stay in their section, except for sub-items.
    const isInSection = !isHeadingLeft && lines.slice(0, moved + 1).some(([tag]) => tag?.startsWith('<h'));
    // The other user may have written the new lines in an empty line below the moved one.
    const emptyLineBelow = baseLines[index + 1]?.join('') === EMPTY_LINE ? (baseLines[index + 1] as string[]) : [];
    const newLines = (emptyLineBelow.length > 0 && writtenIn(emptyLineBelow, end, other)) || (other.written[end] ?? []);
    const areSubItems = moved >= 0 && line[0]?.startsWith('<li') && /^<[ou]l\b/.test(newLines[0] ?? '');
    if ((isInSection || areSubItems) && areWholeLines(newLines) && !isPartOf(newLines, one.written[position] ?? [])) {
      const isEmptyBelow = lines[moved + 1]?.join('') === EMPTY_LINE;
      one.written[position] = lines.toSpliced(moved, isEmptyBelow ? 2 : 1, changed, newLines).flat();
      other.written.fill([], end, end + emptyLineBelow.length + 1);
      other.isLeft.fill(true, end, end + emptyLineBelow.length);
    }
    if (hasNewTag) other.written[start]?.pop();
    other.written.fill([], start + 1, end);
    other.isLeft.fill(true, start, end);
  }
}

/**
 * Decides which lines stay that `one` user has deleted while the `other` was changing them. If the other user has typed
 * in such a line, it stays. Otherwise, only the new words would be left, and could end up in the next line. If the
 * other user has only formatted the line, for example ticked it, it is deleted completely. Otherwise, an empty item
 * would be left.
 */
function mergeDeletedLines(base: readonly string[], one: Growth, other: Growth): void {
  let end = 0;
  for (const line of groupByLine(base)) {
    const start = end;
    end += line.length;
    if (!startsLine(line[0]) || one.isLeft.slice(start, end).includes(true)) continue;
    // A line with new formats has a new opening tag. In a long text, a line is a single piece that also contains its words.
    const hasNewTag = line.length > 1 && !other.isLeft[start] && startsLine(other.written[start]?.at(-1));
    if (!hasNewTag && !other.isLeft[start]) continue;
    const typed = other.written.slice(start + 1, end).flat();
    if (typed.some((piece) => !piece.startsWith('</'))) one.isLeft.fill(true, start, end);
    else if (hasNewTag) {
      other.written[start]?.pop();
      other.written.fill([], start + 1, end);
    }
  }
}

/**
 * Returns the pieces of the lines that a user has written in an empty line. Null if this line is still empty or was
 * deleted, or if the pieces aren't whole lines.
 */
function writtenIn(emptyLine: readonly string[], start: number, { written, isLeft }: Growth): string[] | null {
  // The last piece, '', stands for the position behind the empty line, where the user may have added more lines.
  const lines = [...emptyLine, ''].flatMap((piece, at) => [
    ...(written[start + at] ?? []),
    ...(piece && isLeft[start + at] ? [piece] : []),
  ]);
  const isEmpty =
    isLeft[start] &&
    !written
      .slice(start + 1, start + emptyLine.length)
      .flat()
      .some(isWord);
  const areWhole = /^<\w/.test(lines[0] ?? '') && lines.at(-1)?.startsWith('</') && !endsInLine(lines);
  return !isEmpty && areWhole && lines.some(isWord) ? lines : null;
}

/**
 * If both users have written in the same empty line, and at least one of them several lines, for example their name and a
 * list, the lines of each user stay together.
 */
function separateBlocks(base: readonly string[], one: Growth, other: Growth): void {
  let end = 0;
  for (const line of groupByLine(base)) {
    const start = end;
    end += line.length;
    if (line.join('') !== EMPTY_LINE) continue;
    const [ofOne, ofOther] = [writtenIn(line, start, one), writtenIn(line, start, other)];
    if (!ofOne || !ofOther) continue;
    const [lines, otherLines] = [ofOne, ofOther].map((block) =>
      groupByLine(block).flatMap((each) => (each.some(isWord) ? each.join('') : [])),
    ) as [string[], string[]];
    // If the text was sent before, the other user may have continued some of its lines.
    const isContinued =
      !isPartOf(ofOne, ofOther) &&
      lines.some((text) => otherLines.some((each) => each.startsWith(text.replace(/<\/.*/, ''))));
    if (isContinued || lines.length + otherLines.length < 3) continue;
    for (const [{ written, isLeft }, block] of [
      [one, ofOne],
      [other, ofOther],
    ] as const) {
      written.fill([], start, end + 1);
      written[start] = block;
      isLeft.fill(false, start, end);
    }
  }
}

function countLines(pieces: readonly string[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const line of groupByLine(pieces)) counts.set(line.join(''), (counts.get(line.join('')) ?? 0) + 1);
  return counts;
}

/** Deletes the lines that `merged` contains more often than both texts from which it was merged. */
function withoutDoubledLines(merged: readonly string[], mine: readonly string[], theirs: readonly string[]): string[] {
  const [my, their, counts] = [countLines(mine), countLines(theirs), new Map<string, number>()];
  const isDoubled = (line: readonly string[]) => {
    const text = line.join('');
    const count = (counts.get(text) ?? 0) + 1;
    counts.set(text, count);
    const known = Math.max(my.get(text) ?? 0, their.get(text) ?? 0);
    return startsLine(line[0]) && line.some(isWord) && known > 0 && count > known;
  };
  return groupByLine(merged)
    .filter((line) => !isDoubled(line))
    .flat();
}

/**
 * Merges two changed versions of `base`. The result contains all words that either user has added, and none that either
 * has deleted, except for deleted lines in which the other user was typing. `isResent` is true when `mine` was sent before,
 * so `theirs` may already contain some of its new lines. They aren't added again.
 */
export function mergeTexts(base: string, mine: string, theirs: string, isResent = false): string {
  if (theirs === base || theirs === mine) return mine;
  if (mine === base) return theirs;
  const [basePieces = [], minePieces = [], theirPieces = []] = split(base, mine, theirs);
  const my = diffByLine(basePieces, minePieces);
  const their = diffByLine(basePieces, theirPieces);
  separateBlocks(basePieces, my, their);
  changeMovedLines(basePieces, my, their);
  changeMovedLines(basePieces, their, my);
  mergeDeletedLines(basePieces, my, their);
  mergeDeletedLines(basePieces, their, my);
  const merged = my.written.flatMap((written, at) => {
    const theirWritten = their.written[at] ?? [];
    const replaced = my.isLeft[at] || their.isLeft[at] ? '' : (basePieces[at] ?? '');
    const sentence = joinSentence(replaced, written.join(''), theirWritten.join(''));
    return [
      ...(sentence === null ? joinWritten(written, their, basePieces, at, isResent) : [sentence]),
      ...(my.isLeft[at] && their.isLeft[at] ? [basePieces[at] as string] : []),
    ];
  });
  const joined = isResent ? withoutDoubledLines(merged, minePieces, theirPieces) : merged;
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

/**
 * Writes lists and empty lines as the editor does. The lists that the server makes from plain text have other tags, and so
 * do the empty lines of `noteHtmlFromText`.
 */
const asEditorWrites = (html: string): string =>
  html
    .replace(/<ol>(<li data-list="(?!ordered).*?)<\/ol>/gs, '<ul>$1</ul>')
    .replace(/ data-list="(?:bullet|ordered)"|<br>(?=<\/(?:p|li)>)/g, '');

/** Merges two changed versions of a note's HTML, and repairs tags that were broken by the merge. */
export function mergeNoteTexts(base: string, mine: string, theirs: string, isResent = false): string {
  // If both versions are from the editor, but `base` isn't, all bullets and empty lines would look changed. Bullets that a
  // user has joined, for example, would come apart again.
  const areFromEditor = asEditorWrites(mine + theirs) === mine + theirs;
  const text = mergeTexts(areFromEditor ? asEditorWrites(base) : base, mine, theirs, isResent);
  return text === theirs || text === mine ? text : repairTags(text);
}
