// @vitest-environment jsdom
import Quill, { Delta } from 'quill/core';
import { expect, test } from 'vitest';
import type { OutlineBlock } from '../records/artifactRecords';
import { changeOfLines } from './changeOfLines';
import { installRowPaste } from './installRowPaste';
import { withoutLocked } from './lockedLines';
import { blocksFromOutlineLines, outlineLinesFromBlocks } from './outlineBlocks';
import { outlineEditorRegistry } from './outlineEditorRegistry';
import { linesFromEditorDocument, linesToEditorDocument, lineText, type OutlineLine } from './outlineLines';
import { reconcileLineIds } from './reconcileLineIds';
import { groupsDraftFromLines, sectionLinesFromContent, summaryMarkdownFromLines } from './sectionDrafts';

/**
 * The defaults describe an unindented paragraph by the AI. Pass `runs` in `more` to replace the
 * single run made from `text`.
 */
const line = (id: string, text: string, more: Partial<OutlineLine> = {}): OutlineLine => ({
  id,
  kind: 'paragraph',
  depth: 0,
  runs: [{ text }],
  source: 'ai',
  ...more,
});
/**
 * The text of block a before the user pressed Enter, with which the split lines are compared.
 */
const known = new Map([['a', { text: 'One two' }]]);

// After Enter, both lines carry the ID a. The line with the whole old text keeps the ID and stays
// "ai". If the text itself is split, the first part keeps the ID and becomes "edited", because
// "One" is no longer "One two". The other line counts as written by the user.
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
])('when the user presses Enter %s of a line, only one of the two lines keeps the old ID', (_, lines, expected) => {
  const reconciled = reconcileLineIds(lines, known);
  expect(reconciled.map(({ id, source }) => [id === 'a', source])).toEqual(expected);
  // The line that loses the old ID must get one that no other line has, or two lines would belong
  // to the same block.
  expect(new Set(reconciled.map(({ id }) => id)).size).toBe(lines.length);
});

test('a line in which the AI has written a line break does not count as edited by the user', () => {
  // The editor's document holds "One two", since a line break would split the line. The known text
  // still has the line break, so a plain comparison of the two would find a difference.
  const lines = linesFromEditorDocument(linesToEditorDocument([line('a', 'One\ntwo')]));
  expect(reconcileLineIds(lines, new Map([['a', { text: 'One\ntwo' }]]))[0]?.source).toBe('ai');
});

test('converting the lines of an outline to the editor’s format and back changes nothing, except that line breaks become spaces', () => {
  // The heading needs a level here, because reading it back always sets one. The two runs of the
  // bullet stay apart because their formatting differs.
  const lines = [
    line('s', 'All of it', { kind: 'summary' }),
    line('h', 'Plan', { kind: 'heading', level: 2, source: 'user' }),
    line('b', 'tents', { kind: 'bullet', depth: 1, runs: [{ text: 'tents', bold: true }, { text: ' now' }] }),
  ];
  expect(linesFromEditorDocument(linesToEditorDocument(lines))).toEqual(lines);
  expect(lineText(linesFromEditorDocument(linesToEditorDocument([line('x', 'a\nb')]))[0] as OutlineLine)).toBe('a b');
});

test('pastes each row of a spreadsheet as one line', () => {
  // The registry with rich formats is needed, or the bold cell couldn't be checked below.
  const quill = new Quill(document.createElement('div'), { registry: outlineEditorRegistry(true) });
  installRowPaste(quill);
  const html = `<table>
    <tr><td><b>Tent</b></td> <td></td> <td>12<br>each</td></tr>
    <tr><td colspan="2">All</td> <td><ul><li>30</li></ul></td></tr>
  </table><p>End</p>`;
  const lines = linesFromEditorDocument(quill.clipboard.convert({ html, text: '' }));
  // Cells are separated by tabs. The empty cell and the second column of the wide cell each keep
  // their tab, so "12 each" and "30" both stay in the third column. A line break in a cell becomes
  // a space, and a list in a cell doesn't make the row a bullet.
  expect(lines.map((each) => [each.kind, lineText(each)])).toEqual([
    ['paragraph', 'Tent\t\t12 each'],
    ['paragraph', 'All\t\t30'],
    ['paragraph', 'End'],
  ]);
  expect(lines[0]?.runs[0]).toEqual({ text: 'Tent', bold: true });
});

test('converts a Markdown summary to lines for the editor and back', () => {
  // Blank lines give no lines of their own, and three spaces before a hyphen are enough for an
  // indented bullet.
  const lines = sectionLinesFromContent('Intro\n\n## Plan\n- one *two* [x](https://a.example)\n   - two');
  expect(lines.map(({ kind, depth, level }) => [kind, depth, level])).toEqual([
    ['paragraph', 0, undefined],
    ['heading', 0, 2],
    ['bullet', 0, undefined],
    ['bullet', 1, undefined],
  ]);
  // The text is saved in a uniform layout: a blank line follows the heading, and the nested bullet
  // is indented by two spaces instead of three.
  expect(summaryMarkdownFromLines(lines)).toBe('Intro\n\n## Plan\n\n- one *two* [x](https://a.example)\n  - two');
});

test.each([
  ['a file name', 'See meeting_notes_final.pdf'],
  ['an address', 'https://example.org/a_b_c?d=_e_'],
  ['text that is both bold and italic', 'A ***very*** long day'],
  ['a table', 'Costs:\n\n| Tent | **12** |\n| --- | --- |\n| Food | 30 |\n\n- and more'],
])('the editor for summaries does not change %s', (_name, text) => {
  const lines = sectionLinesFromContent(text);
  // The lines must show no asterisks for bold text, not even in the table, while the saved text
  // must still contain them.
  expect(lines.map(lineText).join()).not.toContain('**');
  expect(summaryMarkdownFromLines(lines)).toBe(text);
});

test.each([
  'A **very *very* long** day',
  '2 ** 3 ** 4',
  '> One\n> two\n\n> Three',
  '| One |\n| --- |\n\n| Two |\n| --- |',
])('the editor for summaries leaves %j as it is', (text) => {
  // Only the saved text is checked here. These texts may look different in the editor, but opening
  // and saving them without a change must not alter a character.
  expect(summaryMarkdownFromLines(sectionLinesFromContent(text))).toBe(text);
});

test('saves bold text without the spaces around it, because Markdown would show the asterisks', () => {
  // The space belongs to the bold run. Written as it stands, it would give "**One **two", in which
  // the second pair of asterisks can't end the bold text. The space therefore goes behind the
  // asterisks.
  const runs = [{ text: 'One ', bold: true as const }, { text: 'two' }];
  expect(summaryMarkdownFromLines([line('a', '', { runs })])).toBe('**One** two');
});

test('saves a new heading in the insights as a new list, and a heading without items as an empty list', () => {
  const groups = [
    { key: 'decisions', label: 'Decisions', items: ['Go'] },
    { key: 'risks', label: 'Risks', items: ['Rain'] },
  ];
  const [decisions, go] = sectionLinesFromContent(groups) as [OutlineLine, OutlineLine];
  // The copied heading has the same ID as "Decisions" but another text. Its key is made from that
  // text: "Next steps!" becomes next_steps.
  const steps = { ...decisions, runs: [{ text: 'Next steps!' }] };
  // "Go" now follows the new heading and belongs to it, which leaves "Decisions" empty. "Risks"
  // isn't among the lines at all, but its key stays with an empty list.
  expect(JSON.parse(groupsDraftFromLines([decisions, steps, go], groups))).toEqual({
    decisions: [],
    risks: [],
    next_steps: ['Go'],
  });
});

/**
 * Applies the change to the document, as the editor would, and returns the text of each resulting
 * line.
 */
const shownIn = (lines: OutlineLine[], wanted: OutlineLine[]) => {
  const document = linesToEditorDocument(lines);
  return linesFromEditorDocument(document.compose(changeOfLines(document, wanted))).map(lineText);
};

test('changes by others do not touch the lines in which the user is typing', () => {
  const lines = [line('a', 'One'), line('m', 'Mine '), line('begun', ''), line('b', 'Two')];
  const wanted = [line('t', 'Theirs'), line('a', 'One more'), line('m', 'Mine'), line('u', 'Too')];
  // "Mine " differs from the wanted text only by the space at its end, so it stays. The empty line
  // stays too, although `wanted` doesn't have it. "Two" has text and isn't wanted any more, so it
  // goes.
  expect(shownIn(lines, wanted)).toEqual(['Theirs', 'One more', 'Mine ', '', 'Too']);
  // Position 9 is the end of "Mine ": four characters for "One" with its line break, and five for
  // the line itself. The added text has 7 + 5 characters, so the position becomes 21.
  const document = linesToEditorDocument(lines);
  const change = changeOfLines(document, wanted);
  // The cursor stays behind "Mine ", although other users have added text above it.
  expect(change.transformPosition(9)).toBe(9 + 'Theirs\n'.length + ' more'.length);
});

// The document is "One", "table" and "x", each with a line break. Deleting 11 characters covers
// everything but the last line break. Position 9 is the line break that ends "table". It carries
// the line's attributes, so without it the line would lose its lock.
test.each([
  ['deletes a selection that contains it', new Delta().delete(11), ['table', '']],
  ['joins the next line to it', new Delta().retain(9).delete(1), null],
  ['deletes text in another line', new Delta().delete(1), null],
])('a read-only line stays intact when the user %s', (_name, change, left) => {
  const before = linesToEditorDocument([line('a', 'One'), line('t', 'table', { isLocked: true }), line('b', 'x')]);
  // If `withoutLocked` returns nothing, the change is applied as it is.
  const after = before.compose(withoutLocked(change, before) ?? change);
  const shown = linesFromEditorDocument(after);
  expect(shown.find(({ isLocked }) => isLocked)?.runs).toEqual([{ text: 'table' }]);
  // The first line stays as an empty one, because joining it to the read-only line would affect
  // that line.
  if (left) expect(shown.map(lineText)).toEqual(['', ...left]);
});

test('blocks keep their places in the transcript when they are converted to lines and back, and a paragraph gets no children', () => {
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
  // Lines have no anchors, so these are looked up by ID in the blocks passed as the second
  // argument.
  expect(blocksFromOutlineLines(lines, blocks)).toEqual(blocks);
  // Headings in an outline have level 3, like those in the key insights.
  expect(linesFromEditorDocument(linesToEditorDocument(lines))[1]?.level).toBe(3);
  const [text, , child] = lines as [OutlineLine, OutlineLine, OutlineLine];
  // Without its heading, the indented bullet follows a paragraph, which can't be its parent, so it
  // moves to the top level. The line with only a space gives no block.
  expect(blocksFromOutlineLines([text, child, line('', ' ')], blocks).map(({ id }) => id)).toEqual(['p', 'c']);
});

test('the bullets below a heading stay side by side when the user types a line between them and the heading', () => {
  const bullet = { kind: 'bullet', depth: 1 } as const;
  const lines = [
    line('h', 'Plan', { kind: 'heading' }),
    line('p', 'New'),
    line('a', 'A', bullet),
    line('b', 'B', bullet),
  ];
  // The paragraph ends the heading's block. Bullet a then becomes a top-level block, but as an
  // indented line it doesn't become the parent of b.
  expect(blocksFromOutlineLines(lines, []).map(({ id }) => id)).toEqual(['h', 'p', 'a', 'b']);
});
