import { htmlToText } from './htmlToText';
import type { Note, OutlineBlock } from './notes';

/** What people have written themselves, line by line, without the marks of headings and lists. */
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

/** Of a meeting that has been written up people see the outline alone: what changes in its text changes there too. */
export function weaveIn({ writeUp, html }: Note, before: string, nextId: () => number): void {
  if (!writeUp) return;
  const [known, now] = [typedLines(before), typedLines(html)];
  const isGone = (block: OutlineBlock) => isTyped(block) && known.includes(block.text) && !now.includes(block.text);
  const left = writeUp.outline.filter((block) => !isGone(block));
  const last = left.findLastIndex((block) => isTyped(block) || block.kind === 'summary');
  const added = now.filter((line) => !known.includes(line)).map((line) => typedBlock(line, nextId()));
  writeUp.outline = left.toSpliced(last + 1, 0, ...added);
}
