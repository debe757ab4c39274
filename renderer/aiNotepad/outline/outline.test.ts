import { expect, test } from 'vitest';
import type { OutlineBlock } from '../records/artifactRecords';
import { mergeAdoptedSection, rebaseOutlineBlocks, withSentChanges } from './outlineMerges';
import { outlineToMarkdown } from './outlineToMarkdown';
import { outlineSections, withBaseTexts } from './outlineTools';

const block = (id: string, kind: OutlineBlock['kind'], text = id, children?: OutlineBlock[]): OutlineBlock => ({
  id,
  kind,
  text,
  source: 'ai',
  anchors: [],
  ...(children && { children }),
});
const texts = (blocks: readonly OutlineBlock[]): unknown[] =>
  blocks.map(({ text, children }) => (children ? [text, ...texts(children)] : text));

test('keeps what was typed after a save was sent, and takes the server’s words for the rest', () => {
  const sent = [block('a', 'bullet', 'old a'), block('b', 'bullet', 'old b'), block('gone', 'bullet')];
  const current = [
    block('a', 'bullet', 'newer a'),
    block('b', 'bullet', 'old b'),
    sent[2] as OutlineBlock,
    block('new', 'bullet'),
  ];
  const saved = [block('a', 'bullet', 'server a'), block('b', 'bullet', 'server b')];
  expect(texts(rebaseOutlineBlocks(current, sent, saved))).toEqual(['newer a', 'server b', 'new']);
});

test('leaves the children of a heading that the server removed in its place', () => {
  const before = [block('first', 'bullet'), block('h', 'heading', 'h', [block('x', 'bullet'), block('y', 'bullet')])];
  const saved = [block('first', 'bullet'), block('x', 'bullet', 'X'), block('y', 'bullet', 'Y')];
  expect(texts(rebaseOutlineBlocks(before, before, saved))).toEqual(['first', 'X', 'Y']);
  const emptied = rebaseOutlineBlocks(before, before, [block('first', 'bullet'), block('h', 'heading')]);
  expect(emptied[1]).not.toHaveProperty('children');
});

/** A heading's children follow its text. */
const typedBy = (who: string, id: string, text: string, children?: OutlineBlock[]): OutlineBlock => ({
  ...block(id, 'bullet', text, children),
  source: who === 'ai' ? 'ai' : 'edited',
});
const [a, b, c] = ['a', 'b', 'c'].map((id) => typedBy('us', id, id)) as [OutlineBlock, OutlineBlock, OutlineBlock];
const line = (id: string) => typedBy('us', id, id);

test.each<[string, mine: OutlineBlock[], theirs: OutlineBlock[], joined: unknown[]]>([
  ['add lines at one place', [a, line('m'), line('m2'), b, c], [a, line('t'), b, c], ['a', 'm', 'm2', 't', 'b', 'c']],
  [
    'write in one line',
    [typedBy('us', 'a', 'a mine'), b, c],
    [typedBy('us', 'a', 'a theirs'), b, c],
    ['a theirs mine', 'b', 'c'],
  ],
  ['move and add', [c, a, b], [a, line('t'), b, c], ['c', 'a', 't', 'b']],
  ['remove a line and write in it', [a, c], [a, typedBy('us', 'b', 'b theirs'), c], ['a', 'b theirs', 'c']],
  ['write in a line and remove it', [a, typedBy('us', 'b', 'b mine'), c], [a, c], ['a', 'b mine', 'c']],
  ['shorten a line and remove it', [a, typedBy('us', 'b', ''), c], [a, c], ['a', 'c']],
  ['remove different lines', [a, b], [b, c], ['b']],
  [
    'put a line below another, and one below that',
    [{ ...a, children: [b] }, c],
    [a, { ...b, children: [c] }],
    [['a', 'b', 'c']],
  ],
  ['put two lines below each other', [{ ...a, children: [b] }, c], [{ ...b, children: [a] }, c], ['c', ['b', 'a']]],
])('two who %s keep what either has done', (_name, mine, theirs, joined) => {
  const after = rebaseOutlineBlocks(mine, [a, b, c], theirs);
  expect(texts(after)).toEqual(joined);
  // What has arrived already changes nothing.
  expect(rebaseOutlineBlocks(mine, [a, b, c], after)).toEqual(after);
});

test('both have written in a line whose beginning is no longer known', () => {
  const after = rebaseOutlineBlocks([a, typedBy('us', 'n', 'one mine')], [a], [a, typedBy('us', 'n', 'one theirs')]);
  expect(texts(after)).toEqual(['a', 'one theirs mine']);
});

test('what the server was sent and has lost is laid in again, once', () => {
  const change = (base: OutlineBlock[], blocks: OutlineBlock[]) => ({ base, blocks, sentAt: 1 });
  const begun = [a, typedBy('us', 'n', 'on')];
  const ended = [a, typedBy('us', 'n', 'one line')];
  const changes = [change([a], begun), change(begun, ended)];
  const after = (saved: OutlineBlock[]) => texts([...withSentChanges(changes, saved)]);
  expect(after([a, line('t')])).toEqual(['a', 'one line', 't']);
  expect(after([...begun, line('t')])).toEqual(['a', 'one line', 't']);
  expect(after([a, typedBy('us', 'n', 'one long line')])).toEqual(['a', 'one long line']);
  // The second change was made when the server had lost the first.
  const again = [change([a], ended), change([a], [a, typedBy('us', 'n', 'one line on')])];
  expect(texts([...withSentChanges(again, [a])])).toEqual(['a', 'one line on']);
  // The server had lost the first half of a word before the whole was sent.
  const [begin, half, other, whole] = ['We', 'We br', 'We all', 'We bring it all'].map((text) => [
    typedBy('us', 'a', text),
  ]) as [OutlineBlock[], OutlineBlock[], OutlineBlock[], OutlineBlock[]];
  const words = [change(begin, half), change(other, whole)];
  const seen = [whole, other, [typedBy('us', 'a', 'We all go')]].map((saved) =>
    texts([...withSentChanges(words, saved)]),
  );
  expect(seen).toEqual([['We bring it all'], ['We bring it all'], ['We bring it all go']]);
  // A line that somebody else holds on to isn't taken out for ever.
  const out = change([a, b], [a]);
  expect([[out], [out, out]].map((each) => texts([...withSentChanges(each, [a, b])]))).toEqual([['a'], ['a', 'b']]);
});

test('adopts a section that the AI wrote anew, but for what the person changed in it', () => {
  const confirmed = [block('h', 'heading'), block('a', 'bullet'), block('b', 'bullet'), block('h2', 'heading')];
  const current = confirmed.map((each) => (each.id === 'a' ? { ...each, text: 'mine' } : each));
  const revised = confirmed.map((each) => ({ ...each, text: `${each.text}!` }));
  expect(texts(mergeAdoptedSection(current, confirmed, revised, 'h'))).toEqual(['h!', 'mine', 'b!', 'h2']);
  expect(mergeAdoptedSection(current, confirmed, revised, 'nothing')).toEqual(current);
});

test('knows the sections, and what is sent of each block', () => {
  const blocks = [
    block('loose', 'bullet'),
    block('h', 'heading', ' Next ', [block('x', 'bullet')]),
    block('a', 'paragraph'),
    block('s', 'summary'),
    block('b', 'bullet'),
  ];
  expect(outlineSections(blocks)).toEqual([
    { id: 'h', kind: 'heading', text: 'Next', blockIds: ['h', 'x', 'a'], hasAi: true },
    { id: 's', kind: 'summary', text: 's', blockIds: ['s'], hasAi: true },
  ]);
  expect(withBaseTexts(blocks.slice(1, 2), [block('x', 'bullet', 'was')])).toEqual([
    {
      id: 'h',
      kind: 'heading',
      text: ' Next ',
      source: 'ai',
      children: [{ id: 'x', kind: 'bullet', text: 'x', source: 'ai', base_text: 'was' }],
    },
  ]);
});

test('writes the outline as Markdown', () => {
  const blocks = [
    block('s', 'summary', 'It went well.'),
    block('h', 'heading', 'Next', [block('a', 'bullet'), block('b', 'bullet'), block('c', 'paragraph')]),
  ];
  expect(outlineToMarkdown({ version: 1, blocks })).toBe('It went well.\n\n### Next\n  - a\n  - b\n  c');
  expect(outlineToMarkdown(null)).toBe('');
});
