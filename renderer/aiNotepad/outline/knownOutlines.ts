import { isWithin } from '../../../common/isWithin';
import type { OutlineBlock } from '../records/artifactRecords';
import { wordsOf } from '../saving/diffByLine';
import { rebaseOutlineBlocks } from './outlineMerges';
import { blocksById, flattenOutlineBlocks } from './outlineTools';

/**
 * Recent versions of an outline. If the server returns any other version, somebody else has edited the outline, and
 * their changes are merged into the shown text.
 */
export interface RecentOutlines {
  /** The outline that the server returned last. */
  confirmed: OutlineBlock[];
  /** Outlines that were loaded from the server or sent to it, the oldest first. */
  known: KnownOutline[];
  /**
   * Words that have disappeared from the server's outline, in the blocks to which they belong. They are sent once more.
   * If they disappear again, somebody has deleted them on purpose.
   */
  missed: OutlineBlock[];
}

export interface KnownOutline {
  blocks: OutlineBlock[];
  /**
   * Milliseconds since the epoch when the server's response to the outline arrived. Until then, the time of sending. 0
   * for an outline that was only loaded.
   */
  at: number;
}

/**
 * Returns the part of an outline that users see. Outlines with the same text and structure are treated as equal, even
 * if other data of their lines differs, such as the author.
 */
const shownOf = (blocks: readonly OutlineBlock[]) =>
  blocks.map((block) => flattenOutlineBlocks([block]).map(({ id, kind, text }) => [id, kind, text.trimEnd()]));

export const sameOutline = (one: readonly OutlineBlock[], other: readonly OutlineBlock[]): boolean =>
  JSON.stringify(shownOf(one)) === JSON.stringify(shownOf(other));

const placeIn = (known: readonly KnownOutline[], blocks: readonly OutlineBlock[]) =>
  known.findLastIndex((each) => sameOutline(each.blocks, blocks));

/** Returns the known outline that is the same as `blocks`, and all later ones. */
export const outlinesSince = (known: readonly KnownOutline[], blocks: readonly OutlineBlock[]): KnownOutline[] =>
  known.slice(Math.max(0, placeIn(known, blocks)));

/** Returns the known outlines without the lines that are missing in `blocks`. */
export function outlinesWithout(known: readonly KnownOutline[], blocks: readonly OutlineBlock[]): KnownOutline[] {
  const there = blocksById(blocks);
  const left = (all: readonly OutlineBlock[]): OutlineBlock[] =>
    all.flatMap(({ children, ...block }) => {
      const below = left(children ?? []);
      return there.has(block.id) ? { ...block, ...(children && { children: below }) } : below;
    });
  return known.map((each) => ({ ...each, blocks: left(each.blocks) }));
}

/** Returns the removed and the added items. Items that have only moved are ignored. */
function changesBetween(from: readonly string[], to: readonly string[]): { gone: string[]; written: string[] } {
  const written = [...to];
  const gone = from.filter((each) => {
    const place = written.indexOf(each);
    if (place >= 0) written.splice(place, 1);
    return place < 0;
  });
  return { gone, written };
}

/** Returns the item with the smallest distance. If several have the same distance, returns the first of them. */
function nearest<Item>(items: readonly Item[], distanceOf: (item: Item) => number): Item | undefined {
  if (items.length < 2) return items[0];
  const distances = items.map(distanceOf);
  return items[distances.indexOf(Math.min(...distances))];
}

function linesBetween(from: readonly OutlineBlock[], to: readonly OutlineBlock[]): number {
  const [before, after] = [from, to].map((blocks) => [...blocksById(blocks).keys()]) as [string[], string[]];
  const { gone, written } = changesBetween(before, after);
  return gone.length + written.length;
}

/**
 * Returns how much the words of two texts differ. When a line was split with Enter, the words that moved to one of the
 * `newLines` don't count as removed.
 */
function wordsBetween(from: string, to: string, newLines: readonly string[][]): number {
  // An identical text must count as more similar than a text with the same words but different spaces.
  if (from === to) return Number.NEGATIVE_INFINITY;
  const { gone, written } = changesBetween(wordsOf(from), wordsOf(to));
  const isParted = gone.length > 1 && newLines.some((words) => gone.every((word, at) => words[at]?.startsWith(word)));
  return written.length + (isParted ? -gone.join('').length / 1000 : gone.length);
}

/**
 * Guesses which outline a colleague had loaded and then changed to `saved`. For each line, chooses the known text that
 * is most similar to the saved one. `known` must end with the outline that the server confirmed last.
 */
function originOf(saved: readonly OutlineBlock[], known: readonly KnownOutline[], lines: readonly OutlineBlock[]) {
  const there = blocksById(saved);
  const earlier = known.map(({ blocks }) => blocksById(blocks));
  const isKnown = ({ id }: OutlineBlock) => earlier.some((each) => each.has(id));
  const newLines = [...there.values()].filter((block) => !isKnown(block)).map(({ text }) => wordsOf(text));
  const read = (block: OutlineBlock): OutlineBlock => {
    const now = there.get(block.id);
    const texts = earlier.flatMap((each) => each.get(block.id)?.text ?? []);
    // The AI always rewrites the latest text of a line, even if the result is more similar to an older text.
    const isRewritten = now?.source === 'ai' && !texts.includes(now.text);
    const text = isRewritten
      ? texts.at(-1)
      : now && nearest([...new Set(texts)], (each) => wordsBetween(each, now.text, newLines));
    return { ...block, text: text ?? block.text, ...(block.children && { children: block.children.map(read) }) };
  };
  const listed = blocksById(lines);
  // Includes lines that the user has deleted meanwhile. Otherwise, they would look like new lines by a colleague.
  const others = [...there.values()].filter((block) => !listed.has(block.id) && isKnown(block));
  return [...lines, ...others.map(({ children: _, ...block }) => block)].map(read);
}

function hasNewWords(from: readonly OutlineBlock[], to: readonly OutlineBlock[]): boolean {
  const before = blocksById(from);
  return [...blocksById(to).values()].some(({ id, text }) => {
    const was = before.get(id)?.text ?? '';
    return text !== was && changesBetween(wordsOf(was), wordsOf(text)).written.length > 0;
  });
}

/** Copies the server's data to the shown lines, such as their places in the transcript, but not their text. */
function withMarks(shown: readonly OutlineBlock[], saved: readonly OutlineBlock[]): OutlineBlock[] {
  const there = blocksById(saved);
  const mark = (block: OutlineBlock): OutlineBlock => {
    const { children: _, ...now } = there.get(block.id) ?? block;
    const marked = now.text === block.text ? { ...now, kind: block.kind } : { ...block, anchors: now.anchors };
    return { ...marked, ...(block.children && { children: block.children.map(mark) }) };
  };
  return shown.map(mark);
}

/**
 * Colleagues could load the `confirmed` outline until the time `at`, when a later one replaced it on the server. So all
 * later ones get this time. Otherwise, the app would forget the `confirmed` one too early.
 */
function replacedAt(known: readonly KnownOutline[], confirmed: readonly OutlineBlock[], at: number): KnownOutline[] {
  const last = placeIn(known, confirmed);
  return known.map((each, place) => (place > last ? { ...each, at: Math.max(each.at, at) } : each));
}

/** Adds the sent outline to the known ones. */
const withSent = (known: readonly KnownOutline[], confirmed: readonly OutlineBlock[], sent: KnownOutline) => [
  ...replacedAt(known, confirmed, sent.at).filter(({ blocks }) => !sameOutline(blocks, sent.blocks)),
  sent,
];

interface TakenUp {
  /** The outline to show. */
  blocks: OutlineBlock[];
  memory: RecentOutlines;
}

/** Merges an outline from the server into the shown one. After a save, `sent` is the outline that was sent. */
export function mergeServerOutline(
  shown: readonly OutlineBlock[],
  { confirmed, known: before, missed }: RecentOutlines,
  saved: OutlineBlock[],
  sent?: KnownOutline,
): TakenUp {
  const known = sent
    ? withSent(before, confirmed, sent)
    : replacedAt(before, confirmed, before[placeIn(before, saved)]?.at ?? 0);
  const place = placeIn(known, saved);
  // If a colleague's text arrived during the save, it was merged into the sent outline, the last item of `before`. So
  // the sent outline isn't added again.
  const last = before.at(-1);
  const isMerged = sent && last && placeIn(before, sent.blocks) < 0;
  const left = isMerged && place < known.length - 1 ? [...before.slice(0, -1), { ...last, at: sent.at }] : known;
  // The server may have sent the colleague's text after this response. Then it seems that the user's words disappear
  // again, although they were not sent again yet.
  const memory = { confirmed: saved, known: left, missed: isMerged ? [] : missed };
  const own: TakenUp = { blocks: withMarks(shown, saved), memory };
  if (place >= 0 && place >= placeIn(known, confirmed)) return own;
  const joined = place >= 0 ? own : joinTheirs(shown, { confirmed, known: left, missed }, saved, sent);
  return withoutTakenOut(joined, confirmed);
}

/**
 * Merges somebody else's changes into the shown outline. Does the same with the `known` outlines, because the server's
 * next outline is compared with them.
 */
function joinTheirs(
  shown: readonly OutlineBlock[],
  { confirmed, known, missed }: RecentOutlines,
  saved: OutlineBlock[],
  sent?: KnownOutline,
): TakenUp {
  const read = nearest(known, ({ blocks }) => linesBetween(blocks, saved));
  // The AI may have rewritten a line before the server received the user's latest words. If these words counted as part
  // of the old text, the rewrite would delete them.
  const latest = sent ?? { blocks: confirmed, at: 0 };
  const origin = originOf(saved, [...known, latest], (sent ?? read)?.blocks ?? []);
  const join = (mine: readonly OutlineBlock[]) => rebaseOutlineBlocks(mine, origin, saved);
  const joined = known.map((each) => ({ ...each, blocks: each === read ? saved : join(each.blocks) }));
  const memory = { confirmed: saved, known: joined, missed: hasNewWords(origin, saved) ? [] : missed };
  return { blocks: join(shown), memory };
}

/**
 * Returns the blocks of `taken`, each with only the words that are missing in `saved`. A word isn't missing if `saved`
 * contains its beginning, because the user may still have been typing it.
 */
const goneFrom = (taken: readonly OutlineBlock[], saved: readonly OutlineBlock[]): OutlineBlock[] => {
  const there = blocksById(saved);
  return flattenOutlineBlocks(taken).flatMap(({ children: _, ...block }) => {
    const { gone, written } = changesBetween(wordsOf(block.text), wordsOf(there.get(block.id)?.text ?? ''));
    const words = gone.filter((word) => !written.some((each) => word.startsWith(each)));
    return words.length > 0 ? { ...block, text: words.join(' ') } : [];
  });
};

/**
 * Deletes words that have disappeared from the server twice. The first time, the app sends them again, because a
 * colleague with an older outline may have overwritten them.
 */
function withoutTakenOut({ blocks, memory }: TakenUp, taken: readonly OutlineBlock[]): TakenUp {
  const { confirmed: saved, missed } = memory;
  const gone = goneFrom(taken, saved);
  const before = blocksById(missed);
  const again = gone.flatMap((block) => {
    const goneBefore = wordsOf(before.get(block.id)?.text ?? '');
    const words = wordsOf(block.text).filter((word) => goneBefore.includes(word));
    return words.length > 0 ? { ...block, text: words.join(' ') } : [];
  });
  const left = again.length > 0 ? rebaseOutlineBlocks(blocks, rebaseOutlineBlocks(again, [], saved), saved) : blocks;
  return { blocks: left, memory: { ...memory, missed: gone } };
}

/**
 * Returns the outlines that somebody may still be editing. Leaves out those that were replaced more than `ms`
 * milliseconds ago.
 */
export function recentOutlines({ confirmed, known }: RecentOutlines, ms: number, now: number): KnownOutline[] {
  const last = placeIn(known, confirmed);
  return known.filter((each, place) => place === last || isWithin(ms, (known[place + 1] ?? each).at, now));
}
