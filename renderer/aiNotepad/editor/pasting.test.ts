// @vitest-environment jsdom
import Quill, { type AttributeMap, Delta, Range as TextRange } from 'quill/core';
import { expect, test, vi } from 'vitest';
import { settle } from '../../foundation/testing/settle';
import { installRowPaste } from '../outline/installRowPaste';
import { outlineEditorRegistry } from '../outline/outlineEditorRegistry';
import { createNoteQuill } from './createNoteQuill';
import { installPastedImageUpload } from './installPastedImageUpload';
import { readNoteHtml } from './noteHtml';

// The editor calls this function, which jsdom doesn't have.
Range.prototype.getBoundingClientRect = () => new DOMRect();

/**
 * The keys include the space behind the mark, because the pattern in `read` captures both
 * together. `draw` looks up the same table the other way round, so a format added here works in
 * both directions.
 */
const KINDS: Record<string, AttributeMap> = {
  '# ': { header: 1 },
  '## ': { header: 2 },
  '- ': { list: 'bullet' },
  '1. ': { list: 'ordered' },
  '[ ] ': { list: 'unchecked' },
  '[x] ': { list: 'checked' },
  '> ': { blockquote: true },
  '` ': { 'code-block': true },
};

/**
 * Parses the notation of these tests: "  - words" is an indented item, "|one|two" a table row, and "words@id" a line
 * with the ID of its outline block.
 */
function read(lines: string): Delta {
  // Example: "  - b@b" splits into two spaces, the mark "- " and the rest "b@b". This becomes the
  // word "b", and a line break with `list: 'bullet'`, `indent: 1` and the ID "b". The formats are
  // on the line break, because that is where Quill keeps the formats of a line.
  const text = new Delta();
  for (const [place, line] of lines.split('\n').entries()) {
    // A mark only counts with a space behind it, and further spaces belong to the words. So "  -
    // y" is an indented bullet whose text begins with two spaces.
    const [, spaces = '', mark = '', rest = ''] = /^( *)((?:#+|-|1\.|\[.\]|>|`) )?(.*)$/.exec(line) ?? [];
    const [words = '', id] = rest.split('@');
    // The line's number serves as the row ID. Cells from one line therefore form one row, and the
    // next line begins another row. In "|x|y", the first bar only marks the row, so it is cut off
    // before splitting.
    if (words.startsWith('|'))
      for (const cell of words.slice(1).split('|')) text.insert(cell).insert('\n', { table: `${place}` });
    else
      text.insert(words).insert('\n', {
        ...KINDS[mark],
        ...(spaces && { indent: spaces.length / 2 }),
        ...(id && { 'ai-id': id }),
      });
  }
  return text;
}

/**
 * The reverse of `read`, so tests can compare whole texts as short strings. Pictures and other
 * embedded objects appear as "*". An indented plain line and a line that begins with two spaces
 * look the same here.
 */
function draw(text: Delta): string {
  const lines: string[] = [];
  let row: unknown;
  // Takes out the formats that are drawn separately. `ai-source` is dropped without being drawn,
  // because a line that has it would otherwise match none of the `KINDS`.
  text.eachLine((words, { table, indent, 'ai-id': id, 'ai-source': _source, ...kind }) => {
    const mark = Object.entries(KINDS).find(([, one]) => JSON.stringify(one) === JSON.stringify(kind))?.[0];
    const shown = words.ops.map(({ insert }) => (typeof insert === 'string' ? insert : '*')).join('');
    // Cells arrive as separate lines. If one has the same row ID as the line before it, it is
    // added to the string already drawn for that row: "|x" becomes "|x|y".
    const isSameRow = table && row === table;
    row = table;
    if (isSameRow) lines.push(`${lines.pop()}|${shown}`);
    else {
      // A line whose formats match no mark, such as a heading that is also a list item, is drawn
      // with its formats as JSON. An unexpected combination thus shows up in the failure message
      // instead of passing as plain text.
      const kinds = mark ?? (Object.keys(kind).length > 0 ? JSON.stringify(kind) : '');
      lines.push(`${'  '.repeat(Number(indent ?? 0))}${table ? '|' : kinds}${shown}${id ? `@${id}` : ''}`);
    }
  });
  return lines.join('\n');
}

/**
 * Builds an editor from the notation, in which "^" marks the cursor, or two of them mark the ends
 * of a selection. The marks are removed from the editor's text and only determine the returned
 * range.
 */
function editorWith(kind: 'note' | 'write-up', lines: string) {
  const element = document.body.appendChild(document.createElement('div'));
  const editor =
    kind === 'note' ? createNoteQuill(element) : new Quill(element, { registry: outlineEditorRegistry(true) });
  if (kind === 'write-up') installRowPaste(editor);
  editor.enable(true);
  editor.setContents(read(lines.replaceAll('^', '')), 'silent');
  // Positions are counted in the parsed text, because marks such as "- " and IDs take up no
  // position in the editor. Without a "^", the range is empty and at the start.
  const text = draw(read(lines)).includes('^')
    ? read(lines)
        .ops.map(({ insert }) => insert)
        .join('')
    : '^';
  const from = text.indexOf('^');
  // The first "^" shifts the second by one, hence the subtraction. In "a\n> One ^two^", they are
  // at 6 and 10 of the parsed text, so the range is 6 to 9, which covers "two". With a single "^",
  // the subtraction would end before the start, and `Math.max` keeps the range empty.
  const to = Math.max(from, text.lastIndexOf('^') - 1);
  editor.history.clear();
  return { editor, range: new TextRange(from, to - from) };
}

/**
 * The two formats in which a clipboard offers the same content. Samples with an empty `html` stand
 * for programs that copy plain text only.
 */
const page = (html: string, text = '') => ({ html, text });
const cell = page('<table><tr><td>x</td></tr></table>', 'x\n');
const cells = page('<table><tr><td>x</td><td>y</td></tr><tr><td>z</td><td>!</td></tr></table>', 'x\ty\nz\t!\n');
const spacedCell = page('<table>\n<col>\n<col>\n<tr>\n<td>x</td>\n</tr>\n</table>', 'x\n');
/**
 * Two real tables inside the layout tables of `mail`. The layout tables should dissolve into
 * ordinary lines, while these two remain as rows. The plain text of `mail` is only "x", so the
 * expected result can't come from there.
 */
const list = '<table><tr><th>x</th><th>y</th></tr></table><div><table><tr><td>z</td><td>!</td></tr></table></div>';
const mail = page(
  `<table><tr><td><table><tr><td><h2>a</h2><p>b</p></td></tr></table></td></tr><tr><td>${list}c<br>d</td></tr></table>`,
  'x',
);
const titledCells = page('<table>\n<caption>t</caption>\n<col>\n<tr><td>x</td>\n<td>y</td></tr></table>', 't\nx\ty\n');
/**
 * `data-row` is the attribute in which Quill writes a cell's row ID. It distinguishes these cells
 * from those of other programs: below an existing table, they follow directly, whereas `cells` are
 * expected with an empty line in between.
 */
const noteCells = page('<table><tr><td data-row="row-x">x</td><td data-row="row-x">y</td></tr></table>', 'x\ny\n');
const paragraph = page('<p>x</p>', 'x');
const paragraphs = page('<p>x</p><p>y</p><p>z</p>', 'x\n\ny\n\nz');
/**
 * The second "y" equals the line above it, but begins a new paragraph. The result must have the
 * empty line before this "y" and not before the first one.
 */
const equalLines = page('<p>x<br>y</p><p>y</p>', 'x\ny\n\ny');
const heading = page('<h2>x</h2>', 'x');
const article = page('<h2>x</h2><p>y</p><p>z</p>', 'x\n\ny\n\nz');
const bullets = page('<ul><li>x</li><li>y<ul><li>z</li></ul></li></ul>', 'x\ny\nz');
const lastItems = page('<ol class="l" start="4"><li>x<br>y</li><li>z</li></ol>', 'x\ny\nz');
const steps = page('<ol><li><p>x</p><p>y</p></li><li><p>z</p></li></ol>', 'x\n\ny\n\nz');
const checklist = page('<ul><li><input type="checkbox" checked>x</li><li><input type="checkbox">y</li></ul>', 'x\ny');
const spacedBullets = page('<ul>\n<li><b>x</b>\n<ul>\n<li>y</li>\n</ul>\n</li>\n</ul>', 'x\ny');
const code = page('<pre>x\ny</pre>', 'x\ny');
const codeLines = page('<!--StartFragment--><code>x\n  y</code><!--EndFragment-->', 'x\n  y');
const text = page('', 'x\r\n\r\ny\r\n');
const spacedLines = page('<div>x</div><div>&nbsp;</div><div>y</div>', 'x\n\u00a0\ny');
const chatMessage = page('<div style="white-space: pre-wrap"><b>x</b>\n  y</div><div>z</div>', 'x\n  y\nz');
/**
 * The line breaks after `<br>` are only white space in the source. If they counted as well, there
 * would be empty lines between x, y and z.
 */
const letter = page('<p>x<br>\ny<br>\n<b>z</b></p>', 'x\ny\nz');
/**
 * The plain text has lost the emoji and has two spaces in its place, so the emoji must come from
 * the picture's `alt`.
 */
const emoji = page('x <img alt="👍🏽" src="data:image/gif;base64,AAAA"> y', 'x  y');
const columns = page('', 'x\ty\nz\t!');
const space = page('<span>&nbsp;</span>', '\u00a0');

/** Types a letter before and after the paste, and checks that undo reverts each change separately. */
function paste(kind: 'note' | 'write-up', place: string, pasted: typeof cell) {
  // The typed "~" at the start moves the text by one position, hence `range.index + 1` below.
  const { editor, range } = editorWith(kind, place);
  const shown = () => draw(editor.getContents());
  editor.insertText(0, '~', 'user');
  const before = shown();
  editor.clipboard.onPaste(new TextRange(range.index + 1, range.length), pasted);
  const after = shown();
  // Draws the cursor by inserting a "^" into a copy of the contents, so the editor itself stays
  // unchanged. The "~" is removed so that the expected results don't need it.
  const cursor = new Delta().retain(editor.getSelection()?.index ?? 0).insert('^');
  const drawn = draw(editor.getContents().compose(cursor)).replace('~', '');
  // This letter and the first one are typed directly around the paste. If the history merged the
  // paste with either of them, one of the two undo steps would go too far, and a comparison below
  // would fail.
  editor.insertText(0, '~', 'user');
  editor.history.undo();
  expect(shown()).toBe(after);
  editor.history.undo();
  expect(shown()).toBe(before);
  return drawn;
}

// Pasted lines take on the list of the line at the cursor, but not its tick: three paragraphs
// pasted into "[x] One^ two" give "[x] Onex", "[ ] y" and "[ ] z two". A single cell or paragraph
// is inserted as mere words, so the line there keeps its format.
test.each([
  ['a cell into an empty line', 'a\n^\nb', cell, 'a\nx^\nb'],
  ['a cell after text', 'a\n[x] One ^\nb', cell, 'a\n[x] One x^\nb'],
  ['a cell with white space around its tags', 'a\nOne ^\nb', spacedCell, 'a\nOne x^\nb'],
  ['a cell over selected words', 'a\n> One ^two^\nb', cell, 'a\n> One x^\nb'],
  ['a cell over selected lines', 'a\n- One ^two\n## thr^ee\nb', cell, 'a\n- One x^ee\nb'],
  ['a paragraph over whole selected lines', 'a\n- ^One\n## two\n^b', paragraph, 'a\n- x^\nb'],
  ['a paragraph over a selected empty line', 'a\n^\n^b', paragraph, 'a\nx^\nb'],
  ['cells into an empty line', 'a\n^\nb', cells, 'a\n|x|y\n|z|!\n^\nb'],
  ['cells into an empty note', '^', cells, '\n|x|y\n|z|!\n^'],
  ['cells after text', 'a\n- One^\n- b', cells, 'a\n- One\n|x|y\n|z|!\n^\n- b'],
  ['cells between two words', 'a\nOne^ two\nb', cells, 'a\nOne\n|x|y\n|z|!\n^ two\nb'],
  ['an e-mail made of tables', 'a\n^\nb', mail, 'a\n## a\nb\n|x|y\n|z|!\nc\nd^\nb'],
  ['cells with a title', 'a\n^\nb', titledCells, 'a\nt\n|x|y\n^\nb'],
  ['cells right below a table', 'a\n|1|2\n^\nb', cells, 'a\n|1|2\n\n|x|y\n|z|!\n^\nb'],
  ['cells of a note right below a table', 'a\n|1|2\n^\nb', noteCells, 'a\n|1|2\n|x|y\n^\nb'],
  ['cells into a cell', 'a\n|One^|two\nb', cells, 'a\n|Onex y z !^|two\nb'],
  ['a paragraph before text', 'a\n1. ^One\nb', paragraph, 'a\n1. x^One\nb'],
  ['paragraphs into an empty item', 'a\n[x] ^\nb', paragraphs, 'a\n[x] x\n[ ] y\n[ ] z^\nb'],
  ['paragraphs before text', 'a\n[x] ^One\nb', paragraphs, 'a\n[ ] x\n[ ] y\n[ ] z\n[x] ^One\nb'],
  ['paragraphs between two words', 'a\n[x] One^ two\nb', paragraphs, 'a\n[x] Onex\n[ ] y\n[ ] z^ two\nb'],
  ['paragraphs after the text of a heading', 'a\n## One^\nb', paragraphs, 'a\n## Onex\n\ny\n\nz^\nb'],
  ['paragraphs after an item with sub-items', 'a\n- One^\n  - b', paragraphs, 'a\n- Onex\n  - y\n  - z^\n  - b'],
  ['a paragraph that begins like another line', 'a\n^\nb', equalLines, 'a\nx\ny\n\ny^\nb'],
  ['a heading into an empty line', 'a\n^\nb', heading, 'a\n## x^\nb'],
  ['a heading into an empty item', 'a\n- ^\nb', heading, 'a\n- x^\nb'],
  ['a heading after text', 'a\nOne ^\nb', heading, 'a\nOne x^\nb'],
  ['a heading with text after text', 'a\n- One^\nb', article, 'a\n- One\n## x\ny\nz^\nb'],
  ['a list into an empty line', 'a\n^\nb', bullets, 'a\n- x\n- y\n  - z^\nb'],
  ['a list with line breaks between its tags', 'a\n^\nb', spacedBullets, 'a\n- x\n  - y^\nb'],
  ['a list after text', 'a\n  1. One^\nb', bullets, 'a\n  1. One\n  - x\n  - y\n    - z^\nb'],
  ['items of another list after a numbered item', 'a\n1. One\n1. ^\nb', lastItems, 'a\n1. One\n1. x\n1. y\n1. z^\nb'],
  ['steps with several paragraphs', 'a\n^\nb', steps, 'a\n1. x\n\ny\n\n2. z^\nb'],
  ['a checklist over a selected item', 'a\n- ^One^\nb', checklist, 'a\n[x] x\n[ ] y^\nb'],
  ['code after text', 'a\n- One^\nb', code, 'a\n- One\n` x\n` y^\nb'],
  ['two lines of a code block', 'a\n^\nb', codeLines, 'a\n` x\n`   y^\nb'],
  ['a list into code', 'a\n` One^\nb', bullets, 'a\n` Onex\n` y\n` z^\nb'],
  ['two lines with an empty line between them after an item', 'a\n- One^\nb', spacedLines, 'a\n- Onex\n- y^\nb'],
  ['a space after an item', 'a\n- One^\nb', space, 'a\n- One ^\nb'],
  ['a message with line breaks and spaces', 'a\n^\nb', chatMessage, 'a\nx\n  y\nz^\nb'],
  ['a letter from a word processor', 'a\n^\nb', letter, 'a\nx\ny\nz^\nb'],
  ['a message with an emoji of a web chat', 'a\n^\nb', emoji, 'a\nx 👍🏽 y^\nb'],
  ['text with tabs', 'a\n^\nb', columns, 'a\nx    y\nz    !^\nb'],
  ['text with tabs into code', 'a\n` ^\nb', columns, 'a\n` x\ty\n` z\t!^\nb'],
  ['text into an empty line', 'a\n^\nb', text, 'a\nx\n\ny^\nb'],
  ['text between two words', 'a\n- One^ two\nb', text, 'a\n- Onex\n- y\n- ^ two\nb'],
])('pastes %s in a note', (_name, place, pasted, after) => expect(paste('note', place, pasted)).toBe(after));

const section = (words: string) => `Sum@s\n## Plan@h\n  - ${words}@a\n  - b@b`;
// An existing line keeps its ID, and pasted lines have none. When paragraphs are pasted before
// "One", the ID moves down with "One"; when they are pasted after it, the ID stays at the first
// line. Table rows become lines with tabs here, not cells.
test.each([
  ['a cell after text', section('One ^'), cell, section('One x^')],
  ['rows after text', section('One^'), cells, section('One@a\n  x\ty\n  z\t!^').replace('^@a', '^')],
  [
    'rows below a heading',
    section('One').replace('Plan', 'Plan^'),
    cells,
    section('One').replace('@h', '@h\n  x\ty\n  z\t!^'),
  ],
  ['a paragraph after text', section('One ^'), paragraph, section('One x^')],
  ['paragraphs after text', section('One^'), paragraphs, section('Onex@a\n  - y\n  - z^').replace('^@a', '^')],
  ['a chat message after text', section('One^'), chatMessage, section('Onex@a\n  -   y\n  - z^').replace('^@a', '^')],
  ['paragraphs before text', section('^One'), paragraphs, section('x\n  - y\n  - z\n  - ^One')],
  ['paragraphs over selected words', section('^One^'), paragraphs, section('x@a\n  - y\n  - z^').replace('^@a', '^')],
  ['lists after text', section('One^'), checklist, section('One@a\n  - x\n  - y^').replace('^@a', '^')],
  ['a heading with text after text', section('One^'), article, section('One@a\n## x\n  y\n  z^').replace('^@a', '^')],
])('pastes %s in an outline without changing the IDs of the existing lines', (_name, place, pasted, after) =>
  expect(paste('write-up', place, pasted)).toBe(after),
);

/** Returns a function that sends copy, cut and paste events with a shared clipboard. */
function clipboardOf(editor: Quill) {
  // Shared by all events of one returned function, so a paste finds what an earlier copy or cut
  // has stored. Data of the same type is replaced.
  const kept: Record<string, string> = {};
  const clipboardData = {
    files: [],
    setData: (type: string, words: string) => void Object.assign(kept, { [type]: words }),
    // The system's clipboard adds a meta tag to the HTML.
    getData: (type: string) =>
      type === 'text/html' && kept[type] ? `<meta charset="utf-8">${kept[type]}` : kept[type],
  };
  // Selects the range first, because the events carry no range themselves. `clipboardData` is
  // assigned afterwards, because the constructor of `Event` ignores options that it doesn't know.
  return (kind: 'copy' | 'cut' | 'paste', range: TextRange) => {
    editor.setSelection(range, 'silent');
    editor.root.dispatchEvent(Object.assign(new Event(kind, { bubbles: true, cancelable: true }), { clipboardData }));
  };
}

test.each([
  ['note', 'Plan\n- a b\n[x] c\nd\n|e|f\n## g\n` h'],
  ['note', 'a\n|b|c\n|d|e\nf'],
  ['write-up', 'a@a\n## b@b\n  - c d@c\ne@e\n- f@f'],
] as const)(
  'when any part of a %s is cut and pasted back, the text is unchanged, even after both are undone',
  (kind, lines) => {
    const { editor } = editorWith(kind, lines);
    const ask = clipboardOf(editor);
    // Collects the failing selections instead of stopping at the first, so that the message lists
    // all of them.
    const wrong: string[] = [];
    // Goes through all selections that aren't empty, without the last line break, which Quill
    // always keeps. The text with "|b|c" has 12 positions, which makes 11 + 10 + … + 1 = 66
    // selections. Many of them begin or end inside a table.
    for (let from = 0; from < editor.getLength() - 1; from += 1)
      for (let to = from + 1; to < editor.getLength(); to += 1) {
        editor.setContents(read(lines), 'silent');
        ask('cut', new TextRange(from, to - from));
        ask('paste', new TextRange(from));
        const pasted = draw(editor.getContents());
        for (let step = 0; step < 2; step += 1) editor.history.undo();
        if (pasted !== lines || draw(editor.getContents()) !== lines)
          wrong.push(
            read(lines)
              .slice(from, to)
              .ops.map(({ insert }) => insert)
              .join(''),
          );
      }
    expect(wrong).toEqual([]);
  },
);

// The cut leaves " new", and the copy then takes "new" from position 1. If the paste still used
// something remembered from the cut, the result would be "old new".
test('after a cut and a copy, pasting inserts the copied word', () => {
  const { editor } = editorWith('note', 'old new');
  const ask = clipboardOf(editor);
  ask('cut', new TextRange(0, 3));
  ask('copy', new TextRange(1, 3));
  ask('paste', new TextRange(0));
  expect(draw(editor.getContents())).toBe('new new');
});

// The strings after the name are the text with the selection, the text after the copy or cut with
// the place to paste, and the result. A line that was cut returns with its ID, but a copied one
// gets none, as the original still has it. A whole line goes above the line at whose start the
// cursor is; in the middle or at the end of a line, only its words are inserted.
test.each<['copy' | 'cut', string, string, string, string]>([
  ['cut', 'a whole line', '- ^a@a\n^b@b\n## c@c', 'b@b\n## ^c@c', 'b@b\n- a@a\n## ^c@c'],
  ['copy', 'a whole line', '- ^a@a\n^b@b\n## c@c', '- a@a\nb@b\n## ^c@c', '- a@a\nb@b\n- a\n## ^c@c'],
  ['cut', 'whole lines', '- ^a@a\nb@b\n^c@c\nd@d', 'c@c\n^d@d', 'c@c\n- a@a\nb@b\n^d@d'],
  [
    'copy',
    'a section',
    '## ^a@a\n  - b^@b\n## c@c',
    '## a@a\n  - b@b\n## ^c@c',
    '## a@a\n  - b@b\n## a\n  - b\n## ^c@c',
  ],
  ['copy', 'a line’s words', '- ^a^@a\nb@b', '- a@a\nb^@b', '- a@a\nba^@b'],
  ['copy', 'a whole line', '- ^a@a\n^b@b', '- a@a\nb^@b', '- a@a\nba^@b'],
])('in an outline, the user can %s and paste %s: %s', (kind, _name, from, to, after) => {
  const { editor, range } = editorWith('write-up', from);
  const ask = clipboardOf(editor);
  ask(kind, range);
  expect(draw(editor.getContents())).toBe(to.replace('^', ''));
  // The second editor only serves to convert the "^" in `to` into a position.
  ask('paste', editorWith('write-up', to).range);
  const cursor = new Delta().retain(editor.getSelection()?.index ?? 0).insert('^');
  expect(draw(editor.getContents().compose(cursor))).toBe(after);
});

test.each([1, 300])('uploads an image only once if it is pasted with %i lines of text', async (count) => {
  const { editor } = editorWith('note', 'a\n^');
  const upload = vi.fn(async () => 'https://x.example/1');
  installPastedImageUpload(editor, upload, vi.fn());
  const image = '<img src="data:image/png;base64,AAAA">';
  editor.clipboard.onPaste(new TextRange(2), page(`${'<p>x</p>'.repeat(count)}<p>y${image}</p>`));
  await vi.waitFor(() => expect(readNoteHtml(editor)).toMatch(/<p>y<img src="https:..x.example.1"><.p>$/), 5000);
  // Waits once more after the picture has appeared, so that a late second upload would be counted
  // too.
  await settle();
  expect(upload).toHaveBeenCalledOnce();
});

// The copied bullets are indented, but the item they belong to isn't part of the list in the HTML.
// They must therefore move to the outermost level, next to "d" in the second case.
test.each([
  ['write-up', '^a@a\n  - b@b\n  - c^@c', '<div>a</div><ul><li>b</li><li>c</li></ul>'],
  ['note', '- a\n  - ^b\n  - c\n- d^', '<ul><li>b</li><li>c</li><li>d</li></ul>'],
] as const)('indented bullets of a %s have no empty bullet above them in emails', (kind, lines, html) => {
  const { editor, range } = editorWith(kind, lines);
  expect(editor.clipboard.onCopy(range, false).html).toBe(html);
});

test('emails contain all words of a copied list that begins with indented bullets and numbers', () => {
  // Kinds and levels both change within the selection: an indented bullet, an indented number,
  // then a number at the outer level. Only the words are compared, not the tags.
  const { editor, range } = editorWith('note', '1. a\n  - ^b\n  1. c\n1. d^');
  expect(editor.clipboard.onCopy(range, false).html.replace(/<[^>]+>/g, '')).toBe('bcd');
});

test.each([
  [1, 'stays'],
  [300, 'stays'],
  [1, 'leaves the note at once'],
])(
  'images that are pasted with %i lines of text appear where they were copied, and the user %s',
  async (count, then) => {
    const { editor } = editorWith('note', 'a\n^');
    installPastedImageUpload(editor, async () => 'https://x.example/1', vi.fn());
    const image = '<img src="data:image/png;base64,AAAA">';
    editor.clipboard.onPaste(new TextRange(2), page(`${'<p>x</p>'.repeat(count)}<p>${image}</p><p>y${image}z</p>`));
    // `off` without a function removes all listeners of this event. The pictures must therefore
    // reach their places without a `text-change` listener, and in an editor that is no longer on
    // the page.
    if (then !== 'stays') {
      // As when the editor closes.
      editor.off('text-change');
      editor.container.remove();
    }
    await vi.waitFor(() => expect(draw(editor.getContents())).toMatch(/x\n\*\ny\*z$/), 5000);
  },
);

test('an image between typed words is an undo step of its own', async () => {
  const { editor } = editorWith('note', 'a\n^');
  const add = installPastedImageUpload(editor, async () => 'https://x.example/1', vi.fn());
  const shown = () => draw(editor.getContents());
  editor.insertText(2, 'before ', 'user');
  editor.setSelection(9, 0);
  // The cursor is at 9, behind "before ". The picture takes up one position, so the next words are
  // typed at 10. Quill by default merges changes that follow each other quickly, so the picture
  // needs its own boundaries in the history on both sides.
  add([new File(['x'], 'one', { type: 'image/png' })]);
  await vi.waitFor(() => expect(shown()).toBe('a\nbefore *'));
  editor.insertText(10, ' after', 'user');
  const undone = [1, 2, 3].map(() => {
    editor.history.undo();
    return shown();
  });
  expect(undone).toEqual(['a\nbefore *', 'a\nbefore ', 'a\n']);
});

test('after a long paste, the editor scrolls to the cursor behind the pasted text', async () => {
  const { editor } = editorWith('note', 'a\n^');
  const scrolledTo: unknown[] = [];
  // Records where the text ends at the time of each scroll. A scroll before the whole text is
  // there would record a smaller number, so the last entry shows whether the editor scrolled again
  // at the end.
  vi.spyOn(editor, 'scrollSelectionIntoView').mockImplementation(() => {
    scrolledTo.push(editor.getLength() - 1);
  });
  editor.clipboard.onPaste(new TextRange(2), { text: 'x\n'.repeat(500) });
  // The note has 3 positions and the pasted text 1000, but its last line break isn't inserted: 3 +
  // 999 = 1002. The end of the last line is thus at 1001.
  await vi.waitFor(() => expect(editor.getLength()).toBe(1002), 5000);
  expect(scrolledTo.at(-1)).toBe(1001);
});

test('undoing the words that were typed after a paste leaves the cursor behind the pasted text', () => {
  const { editor } = editorWith('note', 'a\nb^');
  editor.clipboard.onPaste(new TextRange(3), page('<h2>Start</h2><pre><code>npm start\nnpm test</code></pre>'));
  // The paste ends in a code block with two lines, below a heading. After undo, the cursor must
  // return to this position, not to where it was before the paste.
  const end = editor.getSelection()?.index ?? 0;
  editor.insertText(end, 'x', 'user');
  editor.history.undo();
  expect(editor.getSelection()?.index).toBe(end);
});

test('pasted text loses the background colour of a web page, but keeps the highlight colour of another note', () => {
  const { editor } = editorWith('note', 'a\n^');
  // The first two are white and a near-black, as pages use them behind their text. Without them,
  // the first two letters have equal formats and share one `<strong>` in the result, while the
  // third keeps its own.
  const colours = ['255, 255, 255', '31, 31, 31', '255, 246, 231'];
  const spans = colours.map((colour) => `<b style="background-color: rgb(${colour})">x</b>`);
  editor.clipboard.onPaste(new TextRange(2), page(spans.join(''), 'xxx'));
  expect(readNoteHtml(editor)).toBe(
    '<p>a</p><p><strong>xx</strong><strong style="background-color: rgb(255, 246, 231);">x</strong></p>',
  );
});
