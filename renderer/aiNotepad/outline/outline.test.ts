/*
 * Checks how two versions of an outline are merged, how an outline is split into sections and how
 * it is written as Markdown. Small blocks are built whose text defaults to their ID, so an
 * expected result can name a block by its text. Most results are reduced to nested lists of texts,
 * which show order and nesting but not source or kind.
 */
import { expect, test } from 'vitest';
import type { OutlineBlock } from '../records/artifactRecords';
import { mergeAdoptedSection, rebaseOutlineBlocks } from './outlineMerges';
import { outlineToMarkdown } from './outlineToMarkdown';
import { outlineSections, withBaseTexts } from './outlineTools';

/**
 * The `children` key is left out when no children are passed, because one test below checks that
 * the key itself is absent.
 */
const block = (id: string, kind: OutlineBlock['kind'], text = id, children?: OutlineBlock[]): OutlineBlock => ({
  id,
  kind,
  text,
  source: 'ai',
  anchors: [],
  ...(children && { children }),
});
/**
 * A block with children becomes a list that starts with its own text, so a with b and c below it
 * gives ['a', 'b', 'c'] inside the outer list.
 */
const texts = (blocks: readonly OutlineBlock[]): unknown[] =>
  blocks.map(({ text, children }) => (children ? [text, ...texts(children)] : text));

test('after a save, keeps what the user has typed meanwhile, and takes all other text from the server', () => {
  // Block "gone" is in `sent` and unchanged in `current`, but not in `saved`. The user has added
  // no words to it, so the server's deletion counts. Block "new" isn't in `sent`, so it counts as
  // added here and goes behind b, its nearest predecessor that the server still has.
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

test('the lines below a heading stay in place when the server has removed the heading', () => {
  // The server's tree has x and y at the top level. The user hasn't moved them, so the server's
  // places apply and the heading, which has no new words, disappears.
  const before = [block('first', 'bullet'), block('h', 'heading', 'h', [block('x', 'bullet'), block('y', 'bullet')])];
  const saved = [block('first', 'bullet'), block('x', 'bullet', 'X'), block('y', 'bullet', 'Y')];
  expect(texts(rebaseOutlineBlocks(before, before, saved))).toEqual(['first', 'X', 'Y']);
  const emptied = rebaseOutlineBlocks(before, before, [block('first', 'bullet'), block('h', 'heading')]);
  expect(emptied[1]).not.toHaveProperty('children');
});

/**
 * Source "edited" matters here: if the server's text came from the AI, a line changed on both
 * sides would keep the user's text instead of joining both.
 */
const typedBy = (who: string, id: string, text: string, children?: OutlineBlock[]): OutlineBlock => ({
  ...block(id, 'bullet', text, children),
  source: who === 'ai' ? 'ai' : 'edited',
});
const [a, b, c] = ['a', 'b', 'c'].map((id) => typedBy('us', id, id)) as [OutlineBlock, OutlineBlock, OutlineBlock];
const line = (id: string) => typedBy('us', id, id);

// Both sides start from the lines a, b, c. In the third case, c, a, b has the old positions 2, 0,
// 1. The longest ascending part is 0, 1, so only c counts as moved, and it goes to the start
// because no line precedes it in `mine`. In the last case, a and b end up below each other and
// can't be reached from the top level, so they are added after c.
test.each<[string, mine: OutlineBlock[], theirs: OutlineBlock[], joined: unknown[]]>([
  [
    'both add lines at the same place',
    [a, line('m'), line('m2'), b, c],
    [a, line('t'), b, c],
    ['a', 'm', 'm2', 't', 'b', 'c'],
  ],
  [
    'both write in the same line',
    [typedBy('us', 'a', 'a mine'), b, c],
    [typedBy('us', 'a', 'a theirs'), b, c],
    ['a theirs mine', 'b', 'c'],
  ],
  ['one moves a line and the other adds a line', [c, a, b], [a, line('t'), b, c], ['c', 'a', 't', 'b']],
  [
    'one deletes a line in which the other writes',
    [a, c],
    [a, typedBy('us', 'b', 'b theirs'), c],
    ['a', 'b theirs', 'c'],
  ],
  ['one writes in a line that the other deletes', [a, typedBy('us', 'b', 'b mine'), c], [a, c], ['a', 'b mine', 'c']],
  ['one deletes the text of a line, and the other the whole line', [a, typedBy('us', 'b', ''), c], [a, c], ['a', 'c']],
  ['both delete different lines', [a, b], [b, c], ['b']],
  [
    'one moves line b below a, and the other line c below b',
    [{ ...a, children: [b] }, c],
    [a, { ...b, children: [c] }],
    [['a', 'b', 'c']],
  ],
  [
    'one moves line b below a, and the other line a below b',
    [{ ...a, children: [b] }, c],
    [{ ...b, children: [a] }, c],
    ['c', ['b', 'a']],
  ],
])('merges the changes of two users when %s', (_name, mine, theirs, joined) => {
  // The second argument is the common starting point. Without it, a line missing on one side
  // couldn't be told from a line added on the other.
  const after = rebaseOutlineBlocks(mine, [a, b, c], theirs);
  expect(texts(after)).toEqual(joined);
  // Merging the result again changes nothing.
  expect(rebaseOutlineBlocks(mine, [a, b, c], after)).toEqual(after);
});

test('merges two versions of a line whose original text is unknown', () => {
  // Block n is missing from the base, so what the two texts have in common serves as the original.
  // Both additions to "one" are kept, the server's first.
  const after = rebaseOutlineBlocks([a, typedBy('us', 'n', 'one mine')], [a], [a, typedBy('us', 'n', 'one theirs')]);
  expect(texts(after)).toEqual(['a', 'one theirs mine']);
});

test('uses the AI’s new text of a section, except for lines that the user has changed', () => {
  // The section of h ends before h2, so it holds h, a and b. Block h2 keeps its text although the
  // revised outline has a new one for it.
  const confirmed = [block('h', 'heading'), block('a', 'bullet'), block('b', 'bullet'), block('h2', 'heading')];
  const current = confirmed.map((each) => (each.id === 'a' ? { ...each, text: 'mine' } : each));
  const revised = confirmed.map((each) => ({ ...each, text: `${each.text}!` }));
  expect(texts(mergeAdoptedSection(current, confirmed, revised, 'h'))).toEqual(['h!', 'mine', 'b!', 'h2']);
  // An unknown section ID must leave the outline as it is.
  expect(mergeAdoptedSection(current, confirmed, revised, 'nothing')).toEqual(current);
});

test('lists the sections of an outline, and adds to a block the text that the server last confirmed', () => {
  const blocks = [
    block('loose', 'bullet'),
    block('h', 'heading', ' Next ', [block('x', 'bullet')]),
    block('a', 'paragraph'),
    block('s', 'summary'),
    block('b', 'bullet'),
  ];
  // "loose" comes before any heading, and the summary ends the section of h, so neither "loose"
  // nor b is listed. The child x counts as part of its heading's section.
  expect(outlineSections(blocks)).toEqual([
    { id: 'h', kind: 'heading', text: 'Next', blockIds: ['h', 'x', 'a'], hasAi: true },
    { id: 's', kind: 'summary', text: 's', blockIds: ['s'], hasAi: true },
  ]);
  // Only x has a confirmed text, so only x gets `base_text`. The anchors aren't sent.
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

test('converts an outline to Markdown', () => {
  const blocks = [
    block('s', 'summary', 'It went well.'),
    block('h', 'heading', 'Next', [block('a', 'bullet'), block('b', 'bullet'), block('c', 'paragraph')]),
  ];
  // The blank lines after the summary and before the heading add up to three line breaks, which
  // are reduced to two. The children follow the heading without a blank line.
  expect(outlineToMarkdown({ version: 1, blocks })).toBe('It went well.\n\n### Next\n  - a\n  - b\n  c');
  expect(outlineToMarkdown(null)).toBe('');
});
