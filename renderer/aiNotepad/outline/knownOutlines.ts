import { isWithin } from '../../../common/isWithin';
import type { OutlineBlock } from '../records/artifactRecords';
import { wordsOf } from '../saving/joinNoteTexts';
import { rebaseOutlineBlocks } from './outlineMerges';
import { blocksById, flattenOutlineBlocks } from './outlineTools';

/**
 * An outline is what its writer typed, as long as nobody else has written. To know that, it remembers what the server has had
 * of late. When the server has something else, somebody has written: theirs is joined with the text here, once.
 */
export interface OutlineMemory {
  /** What the server has, as far as is known here. */
  confirmed: OutlineBlock[];
  /** What it has had, and what it was sent and may have: the oldest first. */
  known: KnownOutline[];
  /** The words that it had taken and lacked when that last happened, in their lines. */
  missed: OutlineBlock[];
}

export interface KnownOutline {
  blocks: OutlineBlock[];
  /** When it was sent, and then when that was answered; 0 where it was only read. */
  at: number;
}

/** What people see of an outline: anchors and sources are the server's affair. */
const shownOf = (blocks: readonly OutlineBlock[]) =>
  blocks.map((block) => flattenOutlineBlocks([block]).map(({ id, kind, text }) => [id, kind, text.trimEnd()]));

export const sameOutline = (one: readonly OutlineBlock[], other: readonly OutlineBlock[]): boolean =>
  JSON.stringify(shownOf(one)) === JSON.stringify(shownOf(other));

const placeIn = (known: readonly KnownOutline[], blocks: readonly OutlineBlock[]) =>
  known.findLastIndex((each) => sameOutline(each.blocks, blocks));

/** One of the known outlines, and what was sent after it. */
export const outlinesSince = (known: readonly KnownOutline[], blocks: readonly OutlineBlock[]): KnownOutline[] =>
  known.slice(Math.max(0, placeIn(known, blocks)));

/** The known outlines as if the lines had never been there that these blocks lack. */
export function outlinesWithout(known: readonly KnownOutline[], blocks: readonly OutlineBlock[]): KnownOutline[] {
  const there = blocksById(blocks);
  const left = (all: readonly OutlineBlock[]): OutlineBlock[] =>
    all.flatMap(({ children, ...block }) => {
      const below = left(children ?? []);
      return there.has(block.id) ? { ...block, ...(children && { children: below }) } : below;
    });
  return known.map((each) => ({ ...each, blocks: left(each.blocks) }));
}

/** What was taken out and put in, wherever it stands. */
function changesBetween(from: readonly string[], to: readonly string[]): { gone: string[]; written: string[] } {
  const written = [...to];
  const gone = from.filter((each) => {
    const place = written.indexOf(each);
    if (place >= 0) written.splice(place, 1);
    return place < 0;
  });
  return { gone, written };
}

/** Of equals the first. */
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

/** Words that Enter has parted from a line, and that begin one of the `newLines` now, are still there. */
function wordsBetween(from: string, to: string, newLines: readonly string[][]): number {
  // Others may have the same words, and another space between them.
  if (from === to) return Number.NEGATIVE_INFINITY;
  const { gone, written } = changesBetween(wordsOf(from), wordsOf(to));
  const isParted = gone.length > 1 && newLines.some((words) => gone.every((word, at) => words[at]?.startsWith(word)));
  return written.length + (isParted ? -gone.join('').length / 1000 : gone.length);
}

/**
 * What somebody had before them who has made `saved` of it: the `lines` that they have read, each with the one of its known
 * texts that is most like theirs.
 */
function originOf(saved: readonly OutlineBlock[], known: readonly KnownOutline[], lines: readonly OutlineBlock[]) {
  const there = blocksById(saved);
  const earlier = known.map(({ blocks }) => blocksById(blocks));
  const isKnown = ({ id }: OutlineBlock) => earlier.some((each) => each.has(id));
  const newLines = [...there.values()].filter((block) => !isKnown(block)).map(({ text }) => wordsOf(text));
  const read = (block: OutlineBlock): OutlineBlock => {
    const now = there.get(block.id);
    const texts = earlier.flatMap((each) => each.get(block.id)?.text ?? []);
    // The AI writes a line anew from its last words.
    const isRewritten = now?.source === 'ai' && !texts.includes(now.text);
    const text = isRewritten
      ? texts.at(-1)
      : now && nearest([...new Set(texts)], (each) => wordsBetween(each, now.text, newLines));
    return { ...block, text: text ?? block.text, ...(block.children && { children: block.children.map(read) }) };
  };
  const listed = blocksById(lines);
  // A line that was deleted here meanwhile is no new one of theirs.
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

/** Takes up what the server says of lines beside their words. */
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
  /** What is to be shown. */
  blocks: OutlineBlock[];
  memory: OutlineMemory;
}

/** Takes up the outline that the server has. Its answer to a save has grown from what it was `sent`. */
export function takeUpOutline(
  shown: readonly OutlineBlock[],
  { confirmed, known: before, missed }: OutlineMemory,
  saved: OutlineBlock[],
  sent?: KnownOutline,
): TakenUp {
  const known = sent ? [...before.filter(({ blocks }) => !sameOutline(blocks, sent.blocks)), sent] : before;
  const place = placeIn(known, saved);
  // What others wrote since it was sent has been laid into the last one: as it was, nobody has it any more.
  const last = before.at(-1);
  const isOutdated = sent && last && placeIn(before, sent.blocks) < 0 && place < known.length - 1;
  const left = isOutdated ? [...before.slice(0, -1), { ...last, at: sent.at }] : known;
  const own: TakenUp = { blocks: withMarks(shown, saved), memory: { confirmed: saved, known: left, missed } };
  if (place >= 0 && place >= placeIn(known, confirmed)) return own;
  const joined = place >= 0 ? own : joinTheirs(shown, own.memory, saved, sent);
  return withoutTakenOut(joined, confirmed);
}

/** Somebody else has written. Their words are laid into all that is known, too: it would else pass for what lacks them. */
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

/** The lines of which words are gone, with those words alone. Of some the beginning may be left, which was sent before. */
const goneFrom = (taken: readonly OutlineBlock[], saved: readonly OutlineBlock[]): OutlineBlock[] => {
  const there = blocksById(saved);
  return flattenOutlineBlocks(taken).flatMap(({ children: _, ...block }) => {
    const { gone, written } = changesBetween(wordsOf(block.text), wordsOf(there.get(block.id)?.text ?? ''));
    const words = gone.filter((word) => !written.some((each) => word.startsWith(each)));
    return words.length > 0 ? { ...block, text: words.join(' ') } : [];
  });
};

/**
 * Words that the server had taken and lacks may have been written over by somebody who had read the outline before: they are
 * sent once more. When it lacks them again, somebody has taken them out.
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

/** What is still remembered: nobody writes any more who has read an outline that was replaced longer than some ms ago. */
export function recentOutlines({ confirmed, known }: OutlineMemory, ms: number, now: number): KnownOutline[] {
  const last = placeIn(known, confirmed);
  return known.filter((each, place) => place === last || isWithin(ms, (known[place + 1] ?? each).at, now));
}
