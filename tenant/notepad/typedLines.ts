import { htmlToText } from './htmlToText';
import type { Note, OutlineBlock } from './notes';

/** Returns the lines that users have written, without the marks for headings and lists. */
export const typedLines = (html: string): string[] =>
  htmlToText(html)
    .split('\n')
    .filter(Boolean)
    .map((line) => line.replace(/^(?:#+|-|\d+\.) /, ''));

const ID = 't';
const isTyped = ({ id }: OutlineBlock) => id.startsWith(ID);

export const typedBlock = (text: string, place: number): OutlineBlock => ({
  id: `${ID}${place}`,
  kind: 'paragraph',
  text,
  source: 'user',
  anchors: [],
});

/** When a summary is generated again, keeps the text that users have written or corrected. */
export function keepHandwritten(outline: readonly OutlineBlock[], earlier: readonly OutlineBlock[]): OutlineBlock[] {
  const flat = (blocks: readonly OutlineBlock[]) => blocks.flatMap((block) => [block, ...(block.children ?? [])]);
  const byHand = new Map(flat(earlier).flatMap((block) => (block.source === 'ai' ? [] : [[block.id, block]])));
  const take = (block: OutlineBlock): OutlineBlock => {
    const { text, source } = byHand.get(block.id) ?? block;
    return { ...block, text, source, ...(block.children && { children: block.children.map(take) }) };
  };
  const taken = outline.map(take);
  const known = new Set(flat(taken).map(({ text }) => text));
  const added = [...byHand.values()].filter(({ text }) => !known.has(text));
  return [...taken, ...added.map(({ children, ...block }) => block)];
}

/**
 * Copies changes in a note's text to its summary, because the client no longer shows the text once there is a summary.
 */
export function updateSummaryFromNote({ writeUp, html }: Note, before: string, nextId: () => number): void {
  if (!writeUp) return;
  const [known, now] = [typedLines(before), typedLines(html)];
  const isGone = (block: OutlineBlock) => isTyped(block) && known.includes(block.text) && !now.includes(block.text);
  const left = writeUp.outline.filter((block) => !isGone(block));
  const last = left.findLastIndex((block) => isTyped(block) || block.kind === 'summary');
  // Each old line matches only one current line. So if the user types a line a second time, the second line counts as
  // new.
  const isAdded = (line: string) => {
    const place = known.indexOf(line);
    if (place >= 0) known.splice(place, 1);
    return place < 0;
  };
  const added = now.filter(isAdded).map((line) => typedBlock(line, nextId()));
  writeUp.outline = left.toSpliced(last + 1, 0, ...added);
}
