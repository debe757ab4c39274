import { isWithin } from '../../../common/isWithin';
import type { OutlineBlock } from '../records/artifactRecords';
import { wordsOf } from '../saving/joinNoteTexts';
import { rebaseOutlineBlocks } from './outlineMerges';
import { blocksById, flattenOutlineBlocks } from './outlineTools';

/**
 * The server's recent outlines. If the server returns an outline that isn't among them, somebody else has edited the
 * note, and their changes are merged once into the text on the screen. If the outline is among them, the text stays
 * exactly as the user has typed it.
 */
export interface OutlineMemory {
  /** The latest outline that the server is known to have. */
  confirmed: OutlineBlock[];
  /** Outlines that the server has had, and those that were sent to it and may have arrived. The oldest comes first. */
  known: KnownOutline[];
  /**
   * Words that the server had accepted and then lost, in the blocks to which they belong. They are sent once more. If
   * they are missing again, somebody has deleted them.
   */
  missed: OutlineBlock[];
}

export interface KnownOutline {
  blocks: OutlineBlock[];
  /**
   * Milliseconds since the epoch: at first the time when the outline was sent, and later the time when the server's
   * response arrived. 0 if the outline was only loaded.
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

/** Returns a known outline, and those that were sent after it. */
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

/** Returns the items that were removed and added, regardless of their order. */
function changesBetween(from: readonly string[], to: readonly string[]): { gone: string[]; written: string[] } {
  const written = [...to];
  const gone = from.filter((each) => {
    const place = written.indexOf(each);
    if (place >= 0) written.splice(place, 1);
    return place < 0;
  });
  return { gone, written };
}

/** Returns the item with the smallest distance, or the first of several. */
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
  // An identical text is always the most similar one. Another text may have the same words with different spaces, and
  // would otherwise count as equally similar.
  if (from === to) return Number.NEGATIVE_INFINITY;
  const { gone, written } = changesBetween(wordsOf(from), wordsOf(to));
  const isParted = gone.length > 1 && newLines.some((words) => gone.every((word, at) => words[at]?.startsWith(word)));
  return written.length + (isParted ? -gone.join('').length / 1000 : gone.length);
}

/**
 * Finds out which outline a colleague was editing before they saved `saved`. For each line, compares all its earlier
 * texts, and returns the one that is most similar to the line in `saved`.
 */
function originOf(saved: readonly OutlineBlock[], known: readonly KnownOutline[], lines: readonly OutlineBlock[]) {
  const there = blocksById(saved);
  const earlier = known.map(({ blocks }) => blocksById(blocks));
  const isKnown = ({ id }: OutlineBlock) => earlier.some((each) => each.has(id));
  const newLines = [...there.values()].filter((block) => !isKnown(block)).map(({ text }) => wordsOf(text));
  const read = (block: OutlineBlock): OutlineBlock => {
    const now = there.get(block.id);
    const texts = earlier.flatMap((each) => each.get(block.id)?.text ?? []);
    // The AI always rewrites the latest text of a line, even if an older text of that line looks more similar to the
    // result.
    const isRewritten = now?.source === 'ai' && !texts.includes(now.text);
    const text = isRewritten
      ? texts.at(-1)
      : now && nearest([...new Set(texts)], (each) => wordsBetween(each, now.text, newLines));
    return { ...block, text: text ?? block.text, ...(block.children && { children: block.children.map(read) }) };
  };
  const listed = blocksById(lines);
  // The colleague's outline may contain lines that the user has deleted meanwhile. They are included here. Otherwise,
  // they would look as if the colleague had added them.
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

/**
 * Updates the server's data about the shown lines, such as their places in the transcript. The text of the lines stays.
 */
function withMarks(shown: readonly OutlineBlock[], saved: readonly OutlineBlock[]): OutlineBlock[] {
  const there = blocksById(saved);
  const mark = (block: OutlineBlock): OutlineBlock => {
    const { children: _, ...now } = there.get(block.id) ?? block;
    const marked = now.text === block.text ? { ...now, kind: block.kind } : { ...block, anchors: now.anchors };
    return { ...marked, ...(block.children && { children: block.children.map(mark) }) };
  };
  return shown.map(mark);
}

interface TakenUp {
  /** The outline to show. */
  blocks: OutlineBlock[];
  memory: OutlineMemory;
}

/** Processes an outline from the server. If it is the response to a save, `sent` is what was sent. */
export function takeUpOutline(
  shown: readonly OutlineBlock[],
  { confirmed, known: before, missed }: OutlineMemory,
  saved: OutlineBlock[],
  sent?: KnownOutline,
): TakenUp {
  const known = sent ? [...before.filter(({ blocks }) => !sameOutline(blocks, sent.blocks)), sent] : before;
  const place = placeIn(known, saved);
  // Usually, the sent outline is in `before`. If it isn't, a colleague's text was merged into the remembered outlines
  // while the save was running. The last of them is then a newer version of the sent outline, so only its time is
  // updated.
  const last = before.at(-1);
  const isOutdated = sent && last && placeIn(before, sent.blocks) < 0 && place < known.length - 1;
  const left = isOutdated ? [...before.slice(0, -1), { ...last, at: sent.at }] : known;
  const own: TakenUp = { blocks: withMarks(shown, saved), memory: { confirmed: saved, known: left, missed } };
  if (place >= 0 && place >= placeIn(known, confirmed)) return own;
  const joined = place >= 0 ? own : joinTheirs(shown, own.memory, saved, sent);
  return withoutTakenOut(joined, confirmed);
}

/**
 * Merges somebody else's changes into the shown outline and into all remembered ones. Without the changes in the
 * remembered outlines, a later comparison would look as if somebody had deleted them.
 */
function joinTheirs(
  shown: readonly OutlineBlock[],
  { known, missed }: OutlineMemory,
  saved: OutlineBlock[],
  sent?: KnownOutline,
): TakenUp {
  const read = nearest(known, ({ blocks }) => linesBetween(blocks, saved));
  const origin = originOf(saved, sent ? [...known, sent] : known, (sent ?? read)?.blocks ?? []);
  const join = (mine: readonly OutlineBlock[]) => rebaseOutlineBlocks(mine, origin, saved);
  const joined = known.map((each) => ({ ...each, blocks: each === read ? saved : join(each.blocks) }));
  const memory = { confirmed: saved, known: joined, missed: hasNewWords(origin, saved) ? [] : missed };
  return { blocks: join(shown), memory };
}

/**
 * Returns the blocks of `taken`, each with only those words that are missing in `saved`. A word isn't missing if its
 * beginning is there, because it may have been sent while the user was still typing it.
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
 * Handles words that the server had accepted and lost. Somebody with an older outline may have overwritten them, so
 * they are sent once more. If they are missing again, somebody has deleted them, and they disappear here as well.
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
 * Returns the outlines that must still be remembered. Those that were replaced more than `ms` milliseconds ago are
 * dropped, because nobody is editing them any more.
 */
export function recentOutlines({ confirmed, known }: OutlineMemory, ms: number, now: number): KnownOutline[] {
  const last = placeIn(known, confirmed);
  return known.filter((each, place) => place === last || isWithin(ms, (known[place + 1] ?? each).at, now));
}
