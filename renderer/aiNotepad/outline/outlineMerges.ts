import type { OutlineBlock } from '../records/artifactRecords';
import { wordsOf } from '../saving/diffByLine';
import { commonText, mergeTexts } from '../saving/mergeNoteTexts';
import { blocksById, outlineSections } from './outlineTools';

const TOP = '';

interface Tree {
  /** Keyed by ID, in the order in which the blocks appear in the text. */
  blocks: Map<string, { block: OutlineBlock; parent: string }>;
  /** IDs of the children, keyed by their parent's ID or `TOP`. */
  lists: Map<string, string[]>;
}

function treeOf(blocks: readonly OutlineBlock[]): Tree {
  const tree: Tree = { blocks: new Map(), lists: new Map() };
  const add = (list: readonly OutlineBlock[], parent: string) => {
    if (list.length > 0) tree.lists.set(parent, [...new Set(list.map(({ id }) => id))]);
    for (const block of list) {
      tree.blocks.set(block.id, { block, parent });
      add(block.children ?? [], block.id);
    }
  };
  add(blocks, TOP);
  return tree;
}

/**
 * Returns the longest ascending subsequence of the blocks' old positions. For 1, 5, 3, 4, this is 1, 3, 4, so only
 * block 5 was moved.
 */
function risingOf(places: readonly number[]): Set<number> {
  const runs: number[][] = [];
  for (const place of places) {
    const longest = runs.reduce<number[]>(
      (best, run) => ((run.at(-1) as number) < place && run.length > best.length ? run : best),
      [],
    );
    runs.push([...longest, place]);
  }
  return new Set(runs.reduce((best, run) => (run.length > best.length ? run : best), []));
}

/** Returns the IDs of blocks that have another parent in `to`, or another place among their siblings. */
function movedBetween(from: Tree, to: Tree): Set<string> {
  const moved = new Set<string>();
  for (const [parent, ids] of to.lists) {
    const places = new Map((from.lists.get(parent) ?? []).map((id, place) => [id, place]));
    const common = ids.flatMap((id) => places.get(id) ?? []);
    const isRising = common.every((place, at) => at === 0 || place > (common[at - 1] as number));
    const left = isRising ? null : risingOf(common);
    for (const id of ids) {
      const place = places.get(id);
      if (place === undefined ? from.blocks.has(id) : left && !left.has(place)) moved.add(id);
    }
  }
  return moved;
}

/** Merges two versions of a block's text. `was` is the block before both changes, if it is known. */
function joinWords(was: OutlineBlock | undefined, mine: OutlineBlock, theirs: OutlineBlock): string {
  // If the user and the AI have both changed the text, the user's version stays. Spaces at the end don't count as a
  // change.
  const isChanged = was !== undefined && was.text.trimEnd() !== mine.text.trimEnd();
  if (isChanged && theirs.source === 'ai' && theirs.text !== was.text) return mine.text;
  return mergeTexts(was?.text ?? commonText(mine.text, theirs.text), mine.text, theirs.text);
}

function joinBlock(
  mine: OutlineBlock | undefined,
  was: OutlineBlock | undefined,
  theirs: OutlineBlock | undefined,
): OutlineBlock | undefined {
  const newest = theirs ?? mine;
  if (!newest) return undefined;
  const { children: _, ...block } = newest;
  if (!mine || !theirs || theirs.given) return block;
  const isTheirs = was?.text === mine.text || theirs.text === mine.text;
  const text = isTheirs ? theirs.text : joinWords(was, mine, theirs);
  const isKindMine = was !== undefined && was.kind !== mine.kind;
  return {
    ...block,
    kind: isKindMine ? mine.kind : theirs.kind,
    text,
    source: text === theirs.text ? theirs.source : mine.source,
  };
}

const hasNewWords = (before: string, now: string): boolean => wordsOf(now).some((word) => !before.includes(word));

/**
 * Merges the user's outline `current` with the server's outline `saved`. Both are based on `sent`. A block that only
 * one side has deleted stays if the other side has added words to it.
 */
export function rebaseOutlineBlocks(
  current: readonly OutlineBlock[],
  sent: readonly OutlineBlock[],
  saved: readonly OutlineBlock[],
): OutlineBlock[] {
  const [mine, base, theirs] = [treeOf(current), treeOf(sent), treeOf(saved)];
  const [myMoves, theirMoves] = [movedBetween(base, mine), movedBetween(base, theirs)];
  const isLeft = (id: string): boolean => {
    const [my, was, their] = [mine, base, theirs].map(({ blocks }) => blocks.get(id)?.block);
    return !was || (my && their ? true : hasNewWords(was.text, (my ?? their)?.text ?? ''));
  };

  const { lists } = theirs;
  const parents = new Map([...theirs.blocks].map(([id, { parent }]) => [id, parent]));
  const passed: string[] = [];
  for (const [id, { parent }] of mine.blocks) {
    const isPlacedHere = !theirs.blocks.has(id) || (myMoves.has(id) && !theirMoves.has(id));
    if (isLeft(id) && isPlacedHere) {
      const home = parents.has(parent) && isLeft(parent) ? parent : TOP;
      const before = parents.get(id);
      if (before !== undefined)
        lists.set(
          before,
          (lists.get(before) ?? []).filter((each) => each !== id),
        );
      const list = lists.get(home) ?? [];
      const neighbour = passed.findLast((each) => parents.get(each) === home);
      lists.set(home, list.toSpliced(neighbour === undefined ? 0 : list.indexOf(neighbour) + 1, 0, id));
      parents.set(id, home);
    }
    passed.push(id);
  }

  const drawn = new Set<string>();
  /** Returns everything below a block as a flat list. */
  const below = (parent: string): OutlineBlock[] =>
    (lists.get(parent) ?? []).flatMap((id) => {
      if (drawn.has(id)) return [];
      drawn.add(id);
      return [...blockOf(id), ...below(id)];
    });
  const blockOf = (id: string): OutlineBlock[] => {
    const [my, was, their] = [mine, base, theirs].map(({ blocks }) => blocks.get(id)?.block);
    const block = isLeft(id) ? joinBlock(my, was, their) : undefined;
    return block ? [block] : [];
  };
  const draw = (id: string): OutlineBlock[] => {
    if (drawn.has(id)) return [];
    drawn.add(id);
    const [block] = blockOf(id);
    const children = below(id);
    if (!block || children.length === 0) return [...(block ? [block] : []), ...children];
    const mayHold = block.kind === 'heading' || block.kind === 'bullet' || children.every(({ given }) => given);
    return mayHold ? [{ ...block, children }] : [block, ...children];
  };
  // If one user moves block a into b while another moves b into a, neither can be reached from the top level. Both are
  // added at the end, so that they aren't lost.
  return [...(lists.get(TOP) ?? []), ...parents.keys()].flatMap(draw);
}

const withWords = (block: OutlineBlock, { text, source, anchors }: OutlineBlock): OutlineBlock => ({
  ...block,
  text,
  source,
  anchors,
});

/** Copies the AI's new text of one section into the outline, except for blocks that the user has changed meanwhile. */
export function mergeAdoptedSection(
  current: readonly OutlineBlock[],
  confirmed: readonly OutlineBlock[],
  revised: readonly OutlineBlock[],
  sectionId: string | null | undefined,
): OutlineBlock[] {
  const section = outlineSections(revised).find(({ id }) => id === sectionId);
  if (!section) return [...current];
  const adopted = new Set(section.blockIds);
  const revisedById = blocksById(revised);
  const confirmedById = blocksById(confirmed);
  const adopt = (block: OutlineBlock): OutlineBlock => {
    const rewritten = adopted.has(block.id) ? revisedById.get(block.id) : undefined;
    const isChangedHere = (confirmedById.get(block.id) ?? block).text !== block.text;
    return rewritten && !isChangedHere ? withWords(block, rewritten) : block;
  };
  return current.map((block) => ({
    ...adopt(block),
    ...(block.children && { children: block.children.map(adopt) }),
  }));
}
