// @vitest-environment jsdom
import { expect, test } from 'vitest';
import type { OutlineBlock } from '../records/artifactRecords';
import { blocksFromOutlineLines, outlineLinesFromBlocks } from './outlineBlocks';
import { linesFromEditorDocument, linesToEditorDocument, lineText, type OutlineLine } from './outlineLines';
import { reconcileLineIds } from './reconcileLineIds';
import { groupsDraftFromLines, sectionLinesFromContent, summaryMarkdownFromLines } from './sectionDrafts';

const line = (id: string, text: string, more: Partial<OutlineLine> = {}): OutlineLine => ({
  id,
  kind: 'paragraph',
  depth: 0,
  runs: [{ text }],
  source: 'ai',
  ...more,
});
const known = new Map([['a', { text: 'One two' }]]);

test.each<[string, OutlineLine[], [isOwner: boolean, source: string][]]>([
  [
    'at the start',
    [line('a', ''), line('a', 'One two')],
    [
      [false, 'user'],
      [true, 'ai'],
    ],
  ],
  [
    'in the middle',
    [line('a', 'One'), line('a', ' two')],
    [
      [true, 'edited'],
      [false, 'user'],
    ],
  ],
  [
    'at the end',
    [line('a', 'One two'), line('a', '')],
    [
      [true, 'ai'],
      [false, 'user'],
    ],
  ],
])('Enter %s of a line leaves the block where its words are', (_, lines, expected) => {
  const reconciled = reconcileLineIds(lines, known);
  expect(reconciled.map(({ id, source }) => [id === 'a', source])).toEqual(expected);
  expect(new Set(reconciled.map(({ id }) => id)).size).toBe(lines.length);
});

test('lines go through the editor and come back, in as many kinds as it knows', () => {
  const lines = [
    line('s', 'All of it', { kind: 'summary' }),
    line('h', 'Plan', { kind: 'heading', level: 2, source: 'user' }),
    line('b', 'tents', { kind: 'bullet', depth: 1, runs: [{ text: 'tents', bold: true }, { text: ' now' }] }),
  ];
  expect(linesFromEditorDocument(linesToEditorDocument(lines))).toEqual(lines);
  expect(lineText(linesFromEditorDocument(linesToEditorDocument([line('x', 'a\nb')]))[0] as OutlineLine)).toBe('a b');
});

test('a summary is written as it was read', () => {
  const lines = sectionLinesFromContent('Intro\n\n## Plan\n- one *two* [x](https://a.example)\n   - two');
  expect(lines.map(({ kind, depth, level }) => [kind, depth, level])).toEqual([
    ['paragraph', 0, undefined],
    ['heading', 0, 2],
    ['bullet', 0, undefined],
    ['bullet', 1, undefined],
  ]);
  expect(summaryMarkdownFromLines(lines)).toBe('Intro\n\n## Plan\n\n- one *two* [x](https://a.example)\n  - two');
});

test('a group whose lines are gone is saved empty, and a new heading makes a new one', () => {
  const groups = [
    { key: 'decisions', label: 'Decisions', items: ['Go'] },
    { key: 'risks', label: 'Risks', items: ['Rain'] },
  ];
  const [decisions, go] = sectionLinesFromContent(groups) as [OutlineLine, OutlineLine];
  const steps = { ...decisions, runs: [{ text: 'Next steps!' }] };
  expect(JSON.parse(groupsDraftFromLines([decisions, steps, go], groups))).toEqual({
    decisions: [],
    risks: [],
    next_steps: ['Go'],
  });
});

test('blocks keep their places in the transcript, and only headings and bullets have children', () => {
  const anchors = [{ seq: 3, start_ms: 4000 }];
  const blocks: OutlineBlock[] = [
    { id: 'p', kind: 'paragraph', text: 'Text', source: 'ai', anchors: [] },
    {
      id: 'h',
      kind: 'heading',
      text: 'Plan',
      source: 'ai',
      anchors,
      children: [{ id: 'c', kind: 'bullet', text: 'x', source: 'ai', anchors }],
    },
  ];
  const lines = outlineLinesFromBlocks(blocks);
  expect(blocksFromOutlineLines(lines, blocks)).toEqual(blocks);
  const [text, , child] = lines as [OutlineLine, OutlineLine, OutlineLine];
  expect(blocksFromOutlineLines([text, child, line('', ' ')], blocks).map(({ id }) => id)).toEqual(['p', 'c']);
});
