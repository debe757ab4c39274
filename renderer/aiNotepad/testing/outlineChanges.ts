/*
 * Provides small random edits of an outline, and helpers to look for words in it. An edit gets the
 * blocks, a new word and a source of random numbers, and returns a new list without changing the
 * old one. Some edits do not use the word, so callers must check whether it is there.
 */
import { newLineId } from '../outline/outlineLines';
import type { OutlineBlock } from '../records/artifactRecords';

/**
 * The word boundaries keep "w1" from being found in "w12". The word goes into the pattern
 * unescaped, so it may contain only letters, digits and underscores.
 */
export const holds = (html: string | undefined, word: string) => new RegExp(`\\b${word}\\b`).test(html ?? '');
export const wordsOf = (text: string): string[] => text.match(/\w+/g) ?? [];

export const textOfOutline = (blocks: readonly OutlineBlock[]): string =>
  blocks.map(({ text, children = [] }) => [text, ...children.map((child) => `(${child.text})`)].join(' ')).join(' | ');

type ChangeOutline = (
  blocks: readonly OutlineBlock[],
  word: string,
  below: (limit: number) => number,
) => OutlineBlock[];
const newBlock = (text: string): OutlineBlock => ({
  id: newLineId(),
  kind: 'bullet',
  text,
  source: 'user',
  anchors: [],
});
export const withText = (block: OutlineBlock, text: string): OutlineBlock => ({ ...block, text, source: 'edited' });

/**
 * Replaces the first match in each block and in its children, and leaves `source` as it was.
 */
export const withWord = (blocks: readonly OutlineBlock[], begun: string, word: string): OutlineBlock[] =>
  blocks.map((block) => ({
    ...block,
    text: block.text.replace(new RegExp(`\\b${begun}\\b`), word),
    ...(block.children && { children: withWord(block.children, begun, word) }),
  }));

export const outlineChanges: readonly ChangeOutline[] = [
  (blocks, word, below) => blocks.toSpliced(below(blocks.length + 1), 0, newBlock(word)),
  (blocks, word) => [...blocks, newBlock(word)],
  (blocks, word, below) => {
    const place = below(blocks.length);
    return blocks.map((block, at) => (at === place ? withText(block, `${block.text} ${word}`) : block));
  },
  // Moves a line to another place.
  (blocks, _word, below) => {
    const [moved] = blocks.slice(below(blocks.length));
    const left = blocks.filter((block) => block !== moved);
    // Of three lines, two are left, and the places 0, 1 and 2 include the one after the last line.
    return moved ? left.toSpliced(below(blocks.length), 0, moved) : left;
  },
  (blocks, word, below) => {
    const place = below(blocks.length);
    const [parent] = blocks.slice(place);
    if (!parent) return [...blocks];
    return blocks.toSpliced(place, 1, {
      ...parent,
      kind: 'bullet',
      children: [...(parent.children ?? []), newBlock(word)],
    });
  },
  (blocks, _word, below) => (blocks.length > 4 ? blocks.toSpliced(below(blocks.length), 1) : [...blocks]),
  // Splits a line, as the Enter key does.
  (blocks, word, below) => {
    const place = below(blocks.length);
    const [parted] = blocks.slice(place);
    if (!parted) return [...blocks];
    const [first = '', ...rest] = parted.text.split(' ');
    // With the word w9x, "desk w1x w2x" becomes "desk", which keeps its id and children, and a new
    // line "w1x w2x w9x".
    return blocks.toSpliced(place, 1, withText(parted, first), newBlock([...rest, word].join(' ')));
  },
];
