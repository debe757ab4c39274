// @vitest-environment jsdom
import Quill, { Range as TextRange } from 'quill/core';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { recordLastField } from '../../foundation/inputGuard/intendedTextField';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { meetingSelected, noteEditorLeft } from '../aiNotepadSlice';
import { outlineEditorRegistry } from '../outline/outlineEditorRegistry';
import type { PlaceInNote } from '../state/aiNotepadState';
import { createNoteQuill } from './createNoteQuill';
import { placeBubble } from './FormattingBubble';
import { installMarkdownShortcuts } from './installMarkdownShortcuts';
import { installPastedImageUpload } from './installPastedImageUpload';
import { finishPaste } from './longPaste';
import { linkAddress, normalizeLinkInput } from './normalizeLinkInput';
import { insertTable, setLineStyle, toggleFormat } from './noteCommands';
import { editorNodeFor } from './noteEditorHelpers';
import { changeNoteHtml, fillNote, loadNoteHtml, readNoteHtml } from './noteHtml';
import { beginLink, removeLink, saveLink } from './noteLink';
import { caretIn, rememberPlace, restoreUndo } from './placeInNote';
import { removeSelected } from './removeSelected';
import { installTitleLine } from './titleLine';

// The editor calls this function, which jsdom doesn't have.
Range.prototype.getBoundingClientRect = () => new DOMRect();
// The editor reads code from this property, which jsdom doesn't have either.
Object.defineProperty(HTMLElement.prototype, 'innerText', {
  configurable: true,
  // textContent takes no account of layout, so a br element doesn't become a line break here.
  // Tests with code therefore write their line breaks as characters.
  get(this: HTMLElement) {
    return this.textContent;
  },
});

/**
 * Replaced before each test. Helpers such as press and typeBefore read this variable when they are
 * called, so they work with the editor of the current test.
 */
let editor: ReturnType<typeof createNoteQuill>;
beforeEach(() => {
  // Also removes the elements that earlier tests have appended to the body, such as second editors
  // and input fields. The store and functions set on the document aren't reset here, so a test
  // that depends on them sets them itself.
  document.body.innerHTML = '<div id="note"></div>';
  editor = createNoteQuill(document.getElementById('note') as HTMLElement);
  // Quill ignores edits with the source 'user' while an editor is disabled, and nearly all tests
  // type with this source.
  editor.enable(true);
});

// Where the second value is undefined, the default parameter kept = html applies, so the HTML must
// come back unchanged. The other rows show what loading adds, moves or removes: a line below a
// table, a paragraph around a video, and no script in text or links.
test.each([
  ['', ''],
  ['<p>One</p><p>Two&nbsp; spaces, and <strong>bold</strong> text</p>', undefined],
  ['<ul><li data-list="checked">Done</li><li data-list="unchecked">To do</li></ul>', undefined],
  ['<ol><li>A<ul><li>B</li></ul></li></ol>', undefined],
  ['<ul><li>A</li><li><br><ul><li>Below an empty one</li></ul></li><li></li></ul>', undefined],
  ['<ul><li>A <img src="https://x.example/a.png"><ul><li>Below an image</li></ul></li></ul>', undefined],
  [
    '<table><tbody><tr><td>1</td><td>2</td></tr></tbody></table>',
    // An empty line below the table, so that the user can type there.
    expect.stringMatching(/<td data-row.*<\/table><p><\/p>$/),
  ],
  ['<p>a</p><p><iframe src="https://videos.example/1?a=1&amp;b=2" class="ql-video"></iframe></p><p>b</p>', undefined],
  ['<p>Here: <svg viewBox="0  0 1 1"><path d="M0 0"></path></svg></p>', undefined],
  ['<p>a</p><video src="x.mp4"><track></video><p>b</p>', '<p>a</p><p><video src="x.mp4"><track></video></p><p>b</p>'],
  ['<p>a<script>alert(1)</script><a href="javascript:alert(1)">b</a></p>', expect.not.stringMatching(/script/)],
])('loads the HTML "%s" and reads it back', (html, kept = html) => {
  loadNoteHtml(editor, html);
  const read = readNoteHtml(editor);
  expect(read).toEqual(kept);
  // The first reading may differ from the given HTML, for example by the row ids of a table. From
  // then on, the HTML must be stable, because a note that changes with each loading would look
  // edited. Hence the exact comparison with toBe.
  loadNoteHtml(editor, read);
  expect(readNoteHtml(editor)).toBe(read);
  // Loading must not be recorded. Otherwise, the first undo in an opened note would take away its
  // text.
  expect(editor.history.stack.undo).toEqual([]);
});

// Both variants are two characters wide: two spaces, or a non-breaking space and a space. The
// expected text has two ordinary spaces in both cases. It also lacks the line break right behind
// the pre tag, while the last one is the end of the final code line.
test.each(['  ', '&nbsp; '])('code has ordinary spaces, also if it was stored with "%s"', (spaces) => {
  loadNoteHtml(editor, `<pre>\nif x:\n${spaces}y = 1\n</pre>`);
  expect(editor.getText()).toBe('if x:\n  y = 1\n');
  expect(readNoteHtml(editor)).toContain('\n  y = 1\n');
});

test('a switch to bold italics before the next letter is not saved', () => {
  const html = '<p><strong>One</strong></p><ul><li>A<ul><li>B</li></ul></li></ul>';
  loadNoteHtml(editor, html);
  // The text is "One\nA\nB\n", so 3 is the end of the bold word and 5 is the position behind A,
  // which isn't bold. Nothing is typed between the steps, so the HTML must be the same after each
  // of them.
  for (const [index, format] of [
    [3, 'bold'],
    [5, 'bold'],
    [5, 'italic'],
  ] as const) {
    editor.setSelection(index, 0);
    // Without an argument, getFormat reads the formats at the cursor, so this line switches bold
    // off at 3 and on at 5. Quill keeps a format without text in a cursor element with an
    // invisible character, and neither of them may get into the saved HTML.
    editor.format(format, !editor.getFormat()[format], 'user');
    expect(readNoteHtml(editor)).toBe(html);
  }
});

// A cell holds a single line, so line breaks and paragraphs within it become spaces. A merged cell
// keeps its text in its first place, and the other places become empty cells, shown as a br
// element. For example, "Costs" spans two columns and gives "Costs" and an empty cell, so that
// each row of this table has three cells.
test.each([
  [
    'a table with headings and cells of several lines',
    '<table><tr><th>Name</th><th>Role</th></tr><tr><td>Lena<br>Fischer</td><td><p><b>Lead</b></p><p>Plans</p></td></tr></table>',
    [
      ['Name', 'Role'],
      ['Lena Fischer', '<strong>Lead</strong> Plans'],
    ],
  ],
  [
    'a table with merged cells',
    '<table><tr><th rowspan="2">Name</th><th colspan="2">Costs</th></tr><tr><th>May</th><th>June</th></tr><tr><td>Tent</td><td>1</td><td>2</td></tr></table>',
    [
      ['Name', 'Costs', '<br>'],
      ['<br>', 'May', 'June'],
      ['Tent', '1', '2'],
    ],
  ],
  ['a cell with a list', '<table><tr><td><ul><li>x</li><li>y</li></ul></td><td>B</td></tr></table>', [['x y', 'B']]],
])('loads %s without losing text', (_name, html, cells) => {
  loadNoteHtml(editor, html);
  const rows = [...editor.root.querySelectorAll('tr')];
  // Compares the content of the cells and not the HTML of the table, because the row ids that
  // Quill adds are random.
  expect(rows.map((row) => [...row.cells].map((cell) => cell.innerHTML))).toEqual(cells);
});

// The state of a checkbox ends up in data-list, whether it comes from an input element or from
// aria-checked, and an item without aria-checked is open. The signs that showed the state, such as
// an image of a box or "[x]", are removed, since the item would otherwise show it twice.
test.each([
  [
    '<ul><li><input type="checkbox" checked> done<ul><li><input type="checkbox"> open</li></ul></li></ul>',
    '<ul><li data-list="checked">done<ul><li data-list="unchecked">open</li></ul></li></ul>',
  ],
  [
    '<ul><li role="checkbox" aria-checked="true"><img src="https://x.example/box.png"><p>done</p></li></ul>',
    '<ul><li data-list="checked">done</li></ul>',
  ],
  [
    '<ul><li role="checkbox" aria-checked="true">[x] done</li><li role="checkbox">[ ] <b>Now</b>: pay</li></ul>',
    '<ul><li data-list="checked">done</li><li data-list="unchecked"><strong>Now</strong>: pay</li></ul>',
  ],
  ['<h5>Small</h5>', '<h3>Small</h3>'],
  ['<p><del>$20</del> $15</p>', '<p><s>$20</s> $15</p>'],
])('converts %s to the HTML of notes', (html, kept) => {
  loadNoteHtml(editor, html);
  expect(readNoteHtml(editor)).toBe(kept);
});

/**
 * Each entry combines formats that are stored differently: headings and an empty line, nested
 * lists, code and quotes, and a table. Changes here also affect the tests that load texts in
 * portions and that change one text into another.
 */
const kinds = [
  '<h1>Plan</h1><p>Text, <strong>bold</strong></p><p></p>',
  '<ul><li data-list="checked">Done</li></ul><ol><li><strong>A</strong><ul><li>B</li></ul></li><li>C</li></ol>',
  '<pre>one\ntwo\nthree</pre><blockquote>Said</blockquote>',
  '<table><tbody><tr><td>1</td><td>2</td></tr><tr><td>3</td><td>4</td></tr></tbody></table>',
];
/**
 * Rotates the list, so that each kind is the first one once and the last one once. For example,
 * index 1 gives the lists, the code, the table and then the heading. This matters because the
 * first and last lines of a text are edge cases for the editor.
 */
const kindsOfText = kinds.map((_, index) => kinds.slice(index).concat(kinds.slice(0, index)).join(''));
test.each(kindsOfText)('loading a text in portions gives the same result as loading it at once: %s', async (html) => {
  loadNoteHtml(editor, html);
  const whole = editor.getContents();
  // The text has 15 lines if a table cell counts as one: 3 with the heading, 4 in the lists, 4
  // with code and quote, and 4 cells. The values from 1 to 15 make the first portion end at
  // different places, including the middle of a list, of the code and of a table row.
  for (let first = 1; first < 16; first += 1) {
    const other = createNoteQuill(document.body.appendChild(document.createElement('div')));
    // fillNote reports by a callback that the last portion is in the editor. Comparing before that
    // would find an incomplete text.
    await new Promise<void>((resolve) => {
      fillNote(other, html, resolve, first);
    });
    // The contents show differences in Quill's own data, and the HTML below shows differences in
    // what would be saved.
    expect(other.getContents().ops).toEqual(whole.ops);
    expect(readNoteHtml(other)).toBe(readNoteHtml(editor));
  }
});

/**
 * 110 rows with two cells make 220 lines, as each cell counts as one. That is more than the 200
 * lines that longPaste.ts inserts at once, so a second portion is needed. With 100 rows or fewer,
 * the table would no longer test this.
 */
const manyRows = Array.from({ length: 110 }, (_, row) => `<tr><td>${row}</td><td><b>x</b></td></tr>`).join('');
/**
 * Every third line is a heading, so that a portion inserted at a wrong place also shows in the
 * formats. The last line is number 299, a normal paragraph, because 299 % 3 is 2. The expected
 * text of the last case relies on this when it adds " two" before the final closing tag.
 */
const manyLines = Array.from({ length: 300 }, (_, line) => (line % 3 ? `<p>${line}</p>` : `<h2>${line}</h2>`)).join('');
const table = `<table>${manyRows}</table>`;
// The text is "Plan\n\none two\n" before the paste, so 4 is the end of the title, 5 is the empty
// line and 9 is behind "one". In the table with missing cells, the row above each row whose number
// starts with 5 loses a cell. These are 11 rows, for 5 and 50 to 59, which leaves 209 cells and
// thus still more than one portion.
test.each([
  ['a table in an empty line', table, 5, `${table}<p></p><p>one two</p>`],
  ['a table behind words', table, 4, `${table}<p></p><p></p><p>one two</p>`],
  ['a table between text', `<p>a</p>${table}<p>b</p>`, 5, `<p>a</p>${table}<p>b</p><p>one two</p>`],
  [
    'a table in which some rows have fewer cells',
    table.replaceAll('<td><b>x</b></td></tr><tr><td>5', '</tr><tr><td>5'),
    5,
    `${table.replaceAll('<b>x</b></td></tr><tr><td>5', '</td></tr><tr><td>5')}<p></p><p>one two</p>`,
  ],
  ['lines between words', manyLines, 9, `<p></p><p>one</p>${manyLines.replace(/<.p>$/, ' two</p>')}`],
])('a long paste arrives completely and is undone in one step: %s', async (_name, html, index, after) => {
  loadNoteHtml(editor, `<h1>Plan</h1>${after}`);
  // The ids of table rows are random, so they would differ between two pastes of the same table.
  const rowless = () => readNoteHtml(editor).replace(/ data-row="[^"]*"/g, '');
  // The text as it looks when it is loaded directly. The paste in portions has to arrive at the
  // same result.
  const whole = rowless();

  const range = { index, length: 0 } as never;
  loadNoteHtml(editor, '<h1>Plan</h1><p></p><p>one two</p>');
  const before = editor.getContents();
  editor.clipboard.onPaste(range, { html, text: '' });
  // Right after the paste, the rest must still be missing. Without this check, the test would also
  // pass if the text were inserted at once, and the following steps would test nothing.
  expect(rowless()).not.toBe(whole);
  // The user types while the paste is running.
  editor.insertText(0, 'My ', 'user');
  // The three typed characters move the place where the next portion belongs. insertRest follows
  // such changes with transformPosition, so the rest must still arrive directly behind the first
  // portion.
  await vi.waitFor(() => expect(rowless()).toBe(whole.replace('Plan', 'My Plan')), 5000);
  // insertRest sets the time of the last recorded change before each portion, so Quill adds the
  // portions to the same undo step. The words typed meanwhile are part of this step too, which is
  // why the text is compared with the one before the paste.
  editor.history.undo();
  expect(editor.getContents().ops).toEqual(before.ops);

  // Leaving the note finishes the paste at once.
  editor.clipboard.onPaste(range, { html, text: '' });
  // Inserts the remaining text in a single portion without a size limit, so the result can be
  // checked without waiting.
  finishPaste(editor);
  expect(rowless()).toBe(whole);
  // The rest of the paste isn't inserted a second time.
  await settle();
  expect(rowless()).toBe(whole);
});

test.each([
  ['a line above', '<h1>Plan</h1><p>New</p><p>one two</p>', '<h1>Plan</h1><p>New</p><p>one two mine</p>'],
  ['the same line', '<h1>Plan</h1><p>all one two</p><p>end</p>', '<h1>Plan</h1><p>all one two mine</p><p>end</p>'],
])(
  'when a colleague changes %s, typing continues at the same place, and undo reverts only the user’s own words',
  (_name, theirs, both) => {
    loadNoteHtml(editor, '<h1>Plan</h1><p>one two</p>');
    installTitleLine(editor);
    // The title and its line break take 5 characters and "one two" takes 7, so 12 is the end of
    // the second line.
    editor.setSelection(12, 0);
    editor.insertText(12, ' mi', 'user');
    // With the source 'user', insertText leaves a cursor at the place of insertion in front of the
    // new text. The test therefore moves it behind the three new characters, from 12 to 15, as it
    // would be after real typing.
    editor.setSelection(15, 0);
    // The new text contains what the user has typed so far, " mi", along with the change of the
    // colleague. This must not be taken for a new edit, because undo would otherwise no longer
    // find the user's own words.
    changeNoteHtml(editor, both.replace('mine', 'mi'));
    const place = editor.getSelection()?.index ?? 0;
    editor.insertText(place, 'ne', 'user');
    expect(readNoteHtml(editor)).toBe(both);
    // " mi" and "ne" were typed before and after the change of the colleague. One undo removes
    // both and leaves the colleague's words.
    editor.history.undo();
    expect(readNoteHtml(editor)).toBe(theirs);
  },
);

test('when a colleague deletes and adds similar lines, the cursor stays in the line that the user is typing', () => {
  const textOf = (...lines: string[]) => lines.map((line) => `<p>${line}</p>`).join('');
  loadNoteHtml(editor, textOf('thank Omar about the tents', 'thank Anna on Monday', 'ask Om', 'write to Omar'));
  // The cursor is behind "Om", the beginning of a name that also appears in other lines. In the
  // new text, "ask Om" is the first line, so the cursor belongs at 6. A comparison by letters
  // alone could as well find "Om" in the added line about Omar.
  editor.setSelection(editor.getText().indexOf('ask Om') + 6, 0);
  changeNoteHtml(editor, textOf('ask Om', 'visit Omar with Ben', 'write to Omar'));
  expect(editor.getSelection()?.index).toBe(6);
});

test.each([
  ['the line with the cursor down', ['Tents', 'Stoves', 'Ropes', 'Maps', 'Lamps (Ann)']],
  ['the line with the cursor up', ['Lamps (Ann)', 'Tents', 'Stoves', 'Ropes', 'Maps']],
  ['the line below to the position above the cursor', ['Tents', 'Stoves', 'Ropes', 'Lamps (Ann)', 'Maps']],
])('when a colleague moves %s, the cursor stays behind the same word', (_, moved) => {
  const textOf = (lines: string[]) => lines.map((line) => `<p>${line}</p>`).join('');
  loadNoteHtml(editor, textOf(['Tents', 'Stoves', 'Lamps (Ann)', 'Ropes', 'Maps']));
  // The closing parenthesis occurs once in the text, so it marks the end of the line that is moved
  // or has others moved around it.
  editor.setSelection(editor.getText().indexOf(')') + 1, 0);
  changeNoteHtml(editor, textOf(moved));
  expect(editor.getText().slice(0, editor.getSelection()?.index)).toMatch(/Lamps \(Ann\)$/);
});

test('when a colleague changes one of two equal lines, the cursor stays in this line', () => {
  loadNoteHtml(editor, '<p>Tents</p><p>Tents</p>');
  editor.setSelection(5, 0);
  changeNoteHtml(editor, '<p>Tents (Ann)</p><p>Tents</p>');
  // The second line of the new text equals the old line with the cursor, but the first one is its
  // continuation. If equal lines were simply matched, the cursor would go to the end of the second
  // line, which is 12 + 5 = 17.
  expect(editor.getSelection()?.index).toBe(5);
});

test('when a colleague adds lines above and below a list item, the cursor stays in this item', () => {
  const textOf = (above: string, below: string) =>
    `<h1>Plan</h1><p>shelves from Amara</p>${above}<h2>To do</h2><ul><li data-list="unchecked">Send these minutes to everybody</li><li data-list="unchecked">The shelves&nbsp; 40 euros, says Nils</li>${below}<li data-list="unchecked">The invoices cost 65 euros, says Anna</li></ul>`;
  loadNoteHtml(editor, textOf('', ''));
  // The item has a non-breaking space followed by an ordinary one, and the search finds the
  // ordinary one. The cursor is therefore between two spaces, where a comparison that treats them
  // differently would easily lose the place.
  editor.setSelection(editor.getText().indexOf(' 40 euros'), 0);
  const above = '<p>Clara: shelves later</p><p>Clara asks the painters Friday, then Greta orders ropes</p>';
  const below = ['samples and prices - Henry', 'Paul calls the customers about the stoves'];
  const items = below.map((item) => `<li data-list="unchecked">${item}</li>`).join('');
  changeNoteHtml(editor, textOf(above, items));
  expect(editor.getText().slice(editor.getSelection()?.index)).toMatch(/^ 40 euros/);
});

test('when colleagues change the line with the cursor and add lines above it, the cursor stays at the same word', () => {
  loadNoteHtml(editor, '<p>Nine visitors had asked for maps</p>');
  // "Nine visitors had" has 17 characters. The line gets longer and also moves down by two lines,
  // so neither its position nor its full text is the same afterwards.
  editor.setSelection(17, 0);
  const changed = '<p>Nine visitors had asked for maps, and three for a guide to the mountain</p>';
  changeNoteHtml(editor, `<p>The shop is closed</p><p>Until Monday</p>${changed}`);
  expect(editor.getText().slice(editor.getSelection()?.index)).toMatch(/^ asked for maps/);
});

test('when a colleague presses Enter twice behind the cursor, the cursor stays at the same word', () => {
  loadNoteHtml(editor, '<p>call the hotel and ask about the rooms</p>');
  // "call the " has 9 characters, so the cursor is before "hotel". The old line is now spread over
  // three lines, and its first part must be recognised as the line with the cursor.
  editor.setSelection(9, 0);
  changeNoteHtml(editor, '<p>call the hotel</p><p></p><p>and ask about the rooms</p>');
  expect(editor.getText().slice(editor.getSelection()?.index)).toMatch(/^hotel/);
});

// The colleague's item begins exactly where the user's edit ended, so the position of the edit
// alone doesn't tell to which item it belongs. One case types a word and undoes this, the other
// one deletes a word and undoes that.
test.each([
  ['the cursor stays in the user’s item', '', ' blue', 'Tent|'],
  ['a deleted word returns to its own item', ' red', '', 'Tent red|'],
])('undo after a colleague has added an item directly below: %s', (_name, deleted, typed, undone) => {
  loadNoteHtml(editor, `<ul><li>Tent${deleted}</li></ul><h2>Next</h2>`);
  editor.setSelection(4 + deleted.length, 0, 'user');
  editor.deleteText(4, deleted.length, 'user');
  changeNoteHtml(editor, '<ul><li>Tent</li><li>Lamp</li></ul><h2>Next</h2>');
  editor.insertText(4, typed, 'user');
  editor.history.undo();
  const { index } = editor.getSelection() ?? { index: 0 };
  const text = editor.getText();
  // The bar marks the cursor, so a single comparison checks both the text and the position in it.
  expect(`${text.slice(0, index)}|${text.slice(index)}`).toBe(`${undone}\nLamp\nNext\n`);
});

/**
 * The heading below makes sure that the list isn't at the end of the note, where Quill's final
 * line break would be part of its last item.
 */
const listOf = (...items: string[]) => `<ul>${items.map((item) => `<li>${item}</li>`).join('')}</ul><h2>Next</h2>`;

// The second value lists the texts that arrive one after the other while the cursor waits in an
// empty item. An item that a colleague fills must not be mistaken for this one: "th" and then
// "theirs" stay the colleague's, and the user still gets an item of their own.
test.each([
  ['is missing in the new text', [listOf('one')], listOf('one', 'mine')],
  [
    'contains a word that a colleague is still typing',
    [listOf('one', 'th'), listOf('one', 'theirs')],
    listOf('one', 'theirs', 'mine'),
  ],
  [
    'contains formatted words of a colleague',
    [listOf('one', 'the <strong>new</strong> tent')],
    listOf('one', 'the <strong>new</strong> tent', 'mine'),
  ],
  ['is now below a new item', [listOf('one', 'theirs', '')], listOf('one', 'theirs', 'mine')],
  ['is now above a new item', [listOf('one', '', 'theirs')], listOf('one', 'mine', 'theirs')],
])(
  'the user can go on typing in a line of their own if the empty line with the cursor %s',
  (_case, steps, expected) => {
    loadNoteHtml(editor, listOf('one', ''));
    // "one" and its line break take 4 characters, so this is the start of the empty second item.
    editor.setSelection(4, 0);
    for (const html of steps) changeNoteHtml(editor, html);
    editor.insertText(editor.getSelection()?.index ?? 0, 'mine', 'user');
    expect(readNoteHtml(editor)).toBe(expected);
  },
);

test.each([
  ['in the middle', 'end', '<p>theirs</p><p>one</p><p>mine</p><p>end</p>'],
  ['at the end', '', '<p>theirs</p><p>one</p><p>mine</p>'],
])(
  'the user can go on typing in a line of their own if the line that they have typed is moved to another note: %s',
  (_case, below, expected) => {
    const rest = below && `<p>${below}</p>`;
    loadNoteHtml(editor, `<p>one</p>${rest}`);
    editor.insertText(3, '\nasks the printer', 'user');
    // The text up to the end of the new line is "one\nasks the printer", which has 4 + 16 = 20
    // characters. The cursor is thus in a line that is missing in the next text, and an empty line
    // must remain in its place.
    editor.setSelection(20, 0);
    changeNoteHtml(editor, `<p>theirs</p><p>one</p>${rest}`);
    editor.insertText(editor.getSelection()?.index ?? 0, 'mine', 'user');
    expect(readNoteHtml(editor)).toBe(expected);
  },
);

describe('when the cursor is in a line that a colleague deletes', () => {
  // Types elsewhere in the note, which moves the cursor out of the empty line that was kept for
  // it.
  const typeBefore = (word: string) => {
    editor.setSelection(editor.getText().indexOf(word), 0);
    editor.insertText(editor.getSelection()?.index ?? 0, '!', 'user');
  };
  const press = (key: string) => editor.root.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  // Runs after the outer beforeEach, so the editor already exists. "mine" ends at 3 + 5 = 8. The
  // first change takes the user's line away, and the second one shows that the empty line left for
  // the cursor survives further changes. The final check makes sure that the tests start from this
  // state.
  beforeEach(() => {
    loadNoteHtml(editor, '<p>one</p><p>two</p>');
    editor.insertText(3, '\nmine', 'user');
    editor.setSelection(8, 0);
    for (const theirs of ['', '<p>end</p>']) changeNoteHtml(editor, `<p>one</p><p>two</p>${theirs}`);
    expect(editor.getText()).toBe('one\n\ntwo\nend\n');
  });

  test.each([
    ['types above it', () => typeBefore('one'), '<p>!one</p><p>two</p>'],
    ['types below it', () => typeBefore('two'), '<p>one</p><p>!two</p>'],
    ['deletes it too', () => press('Backspace'), '<p>one</p><p>two</p>'],
  ])('it does not return as an empty line when the user %s', async (_case, edit, expected) => {
    edit();
    // The empty line may also be removed a moment after the edit, so the HTML is read after
    // pending work has finished.
    await settle();
    expect(readNoteHtml(editor)).toBe(`${expected}<p>end</p>`);
  });

  // Pressing Enter makes the empty line a part of the user's own text. It is therefore kept, and
  // the new words go into the line below it.
  test('the user can press Enter there and go on typing', async () => {
    press('Enter');
    await settle();
    editor.insertText(editor.getSelection()?.index ?? 0, 'new', 'user');
    expect(readNoteHtml(editor)).toBe('<p>one</p><p></p><p>new</p><p>two</p><p>end</p>');
  });
});

test('Ctrl+Z after Enter does not join a colleague’s new line to the line above it', () => {
  loadNoteHtml(editor, '<h1>Plan</h1><p>one</p><p>end</p>');
  editor.setSelection(8, 0);
  editor.insertText(8, '\n', 'user');
  // The text is now "Plan\none\ntheirs\n\nend\n". The user's line break was inserted at 8, where
  // the one behind "one" is now. Deleting the character at 8 would give "onetheirs", so undo has
  // to remove the break of the empty line further down instead.
  changeNoteHtml(editor, '<h1>Plan</h1><p>one</p><p>theirs</p><p></p><p>end</p>');
  editor.history.undo();
  expect(readNoteHtml(editor)).toBe('<h1>Plan</h1><p>one</p><p>theirs</p><p>end</p>');
});

test('Ctrl+Z after pressing Enter twice does not join a colleague’s new line to the line above it', () => {
  loadNoteHtml(editor, '<p>one</p><p>end</p>');
  // Both line breaks belong to one undo step. The colleague's line then comes between them, so
  // this step has to delete two characters that are no longer next to each other.
  editor.insertText(3, '\n\n', 'user');
  changeNoteHtml(editor, '<p>one</p><p></p><p>theirs</p><p></p><p>end</p>');
  editor.history.undo();
  expect(editor.getText()).toBe('one\ntheirs\nend\n');
});

test('pressing Ctrl+Z twice after Enter, a pause and Enter does not join a colleague’s new line to the line above it', () => {
  loadNoteHtml(editor, '<p>one</p><p>end</p>');
  editor.insertText(3, '\n', 'user');
  // Ends the current undo step, like a pause in typing. Otherwise, Quill would join two changes
  // that follow each other so quickly, and the second undo would have nothing left to revert.
  editor.history.cutoff();
  editor.insertText(4, '\n', 'user');
  changeNoteHtml(editor, '<p>one</p><p></p><p>theirs</p><p></p><p>end</p>');
  editor.history.undo();
  editor.history.undo();
  expect(editor.getText()).toBe('one\ntheirs\nend\n');
});

test('Ctrl+Z in a new note does not join a colleague’s new line to the line above it', () => {
  editor.insertText(0, 'one', 'user');
  editor.history.cutoff();
  // This edit begins with the line break, so undoing it removes "two" along with a break. The
  // colleague's line is inserted between the break behind "one" and "two", and has to keep a break
  // on both sides.
  editor.insertText(3, '\ntwo', 'user');
  changeNoteHtml(editor, '<p>one</p><p>theirs</p><p>two</p>');
  editor.history.undo();
  expect(editor.getText()).toBe('one\ntheirs\n');
});

test('Ctrl+Z after adding a line above another one does not join a colleague’s new line to the line below it', () => {
  loadNoteHtml(editor, listOf('one', 'two'));
  // Here the line break is behind the typed word and not before it, as it would be after Enter at
  // the end of a line. Undo must handle both orders, because the break to remove is on the other
  // side of the colleague's line.
  editor.insertText(4, 'mine\n', 'user');
  changeNoteHtml(editor, listOf('one', 'mine', 'theirs', 'two'));
  editor.history.undo();
  expect(editor.getText()).toBe('one\ntheirs\ntwo\nNext\n');
});

test('when a colleague adds a line above the selected text, this line is not selected', () => {
  loadNoteHtml(editor, listOf('one', 'two three'));
  // The selection covers "two" from 4 to 7. The new line is inserted exactly at 4 and has 7
  // characters with its line break, so the start must move to 11. If the start stayed behind at 4,
  // the selection would grow over the colleague's words.
  editor.setSelection(4, 3);
  changeNoteHtml(editor, listOf('one', 'theirs', 'two three'));
  expect(editor.getSelection()).toEqual({ index: 11, length: 3 });
});

test('when a colleague changes the note, the cursor stays in the empty line at the end', () => {
  loadNoteHtml(editor, '<h1>Plan</h1><p>one</p>');
  editor.insertText(8, '\n', 'user');
  // Position 9 is the empty last line, directly before the final line break that Quill keeps. The
  // title gets two characters longer, so the cursor has to arrive at 11 for "two" to land in the
  // same line.
  editor.setSelection(9, 0);
  changeNoteHtml(editor, '<h1>Plan A</h1><p>one</p><p></p>');
  editor.insertText(editor.getSelection()?.index ?? 0, 'two', 'user');
  expect(readNoteHtml(editor)).toBe('<h1>Plan A</h1><p>one</p><p>two</p>');
});

test.each(kindsOfText)(
  'changing a loaded text into a new one gives the same result as loading the new one: %s',
  (first) => {
    // Tries the four texts as the target for each of the four starting texts, which makes 16
    // changes, including those to an equal text. The result is read before the second text is
    // loaded, because loading replaces it in the same editor.
    for (const second of kindsOfText) {
      loadNoteHtml(editor, first);
      changeNoteHtml(editor, second);
      const changed = readNoteHtml(editor);
      loadNoteHtml(editor, second);
      expect(changed).toBe(readNoteHtml(editor));
    }
  },
);

test('formats the first line as the title, unless it is a quote', () => {
  loadNoteHtml(editor, '<p>Plan</p><p>Text</p>');
  // The title format is already applied on installation, not just after the next edit. Later, it
  // also wins over a heading of another level chosen by the user, but it leaves a quote alone.
  installTitleLine(editor);
  expect(readNoteHtml(editor)).toBe('<h1>Plan</h1><p>Text</p>');
  editor.setSelection(0, 0);
  setLineStyle(editor, '2');
  expect(readNoteHtml(editor)).toBe('<h1>Plan</h1><p>Text</p>');
  setLineStyle(editor, 'blockquote');
  expect(readNoteHtml(editor)).toBe('<blockquote>Plan</blockquote><p>Text</p>');
});

test('when the title is deleted, the next line becomes the title, and undo reverts both', () => {
  loadNoteHtml(editor, '<h1>Plan</h1><p>Text</p>');
  installTitleLine(editor);
  // Deletes "Plan" with its line break, so "Text" moves into the first line. Its change into a
  // heading is a second, automatic edit, which must share the undo step with the deletion.
  editor.deleteText(0, 5, 'user');
  expect(readNoteHtml(editor)).toBe('<h1>Text</h1>');
  editor.history.undo();
  expect(readNoteHtml(editor)).toBe('<h1>Plan</h1><p>Text</p>');
});

test('clearing a note that ends with an empty list item leaves an empty title', () => {
  loadNoteHtml(editor, '<h1>Plan</h1><ul><li>One</li><li></li></ul>');
  // Leaves out the last character, because Quill keeps a final line break in any text. In Quill,
  // the format of a line is stored with its line break, so the one that remains here would bring
  // along the format of the empty list item.
  removeSelected(editor, new TextRange(0, editor.getLength() - 1));
  expect(editor.getContents().ops).toEqual([{ insert: '\n', attributes: { header: 1 } }]);
});

test('clearing a note that begins with a table also deletes the table', () => {
  loadNoteHtml(editor, '<table><tr><td>One</td><td>Two</td></tr></table><p>Three</p>');
  removeSelected(editor, new TextRange(0, editor.getLength() - 1));
  // The remaining line has no attributes, so it is neither a table cell nor a heading. In the test
  // above, the title format stays because the first line was a heading.
  expect(editor.getContents().ops).toEqual([{ insert: '\n' }]);
});

test('undo reverts only the change in the last line, even if the user has just typed in another one', () => {
  loadNoteHtml(editor, '<p>Milk</p><p>Bread</p>');
  editor.insertText(4, ' and eggs', 'user');
  // The arrow key has to end the undo step. The two edits follow each other within milliseconds,
  // so Quill would otherwise join them, and undo would also take back " and eggs". That text moves
  // "Bread" to 14, where the next line deletes it.
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }));
  editor.deleteText(14, 5, 'user');
  editor.history.undo();
  expect(editor.getText()).toBe('Milk and eggs\nBread\n');
});

test('undo after deleting all restores the words that were typed right before', () => {
  loadNoteHtml(editor, '<h1>Plan</h1>');
  // Types before the final line break. The deletion follows immediately and must start an undo
  // step of its own, or undo would go back to the text before both words.
  for (const word of [' for', ' May']) editor.insertText(editor.getLength() - 1, word, 'user');
  removeSelected(editor, new TextRange(0, editor.getLength() - 1));
  editor.history.undo();
  expect(editor.getText()).toBe('Plan for May\n');
});

// The numbers are positions of the cursor. In "Plan" at 4, the line starts at 0 and has 5
// characters, so insertTable chooses position 5. That is the end of the note, so it adds a line
// first, which remains below the table. In the last case, the row has 12 characters, and the new
// rows begin behind it with three columns.
test.each([
  ['below the last line', '<h1>Plan</h1>', 4, /^<h1>Plan<\/h1><table.*<\/table><p><\/p>$/],
  ['below another line', '<p>One</p><ul><li>Two</li></ul>', 2, /^<p>One<\/p><table.*<\/table><ul><li>Two<\/li><\/ul>$/],
  ['below the empty title of a new note', '', 0, /^<p><\/p><table.*<\/table><p><\/p>$/],
  ['in an empty line', '<h1>Plan</h1><p></p>', 5, /^<h1>Plan<\/h1><table.*<\/table><p><\/p>$/],
  [
    'below the row of another table',
    `<table><tr>${'<td>One</td>'.repeat(3)}</tr></table>`,
    5,
    /^<table[^>]*><tbody><tr>(?:<td[^>]*>One<\/td>){3}<\/tr><tr>/,
  ],
])('inserts a table %s', (_, html, cursor, result) => {
  loadNoteHtml(editor, html);
  editor.setSelection(cursor, 0);
  insertTable(editor);
  expect(readNoteHtml(editor)).toMatch(result);
  // Typing right away shows that the cursor is in the first cell of a new row, and not in the old
  // line or the old row.
  editor.insertText(editor.getSelection()?.index ?? 0, 'Hall', 'user');
  expect(readNoteHtml(editor)).toMatch(/<tr><td[^>]*>Hall/);
});

// Each cell has one letter and a line break, so the cells begin at 0, 2, 4 and 6. Position 3 is
// behind "b", and the cell below begins with "d", so the typed letter gives "xd". Position 7 is
// behind "d" in the last row, which has no row below.
test.each([
  ['the cell below', 3, ['a', 'b', 'c', 'xd']],
  ['a new line below the table in the last row', 7, ['a', 'b', 'c', 'd', 'x']],
])('Enter in a table moves to %s', (_, cursor, result) => {
  loadNoteHtml(editor, '<table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>');
  editor.setSelection(cursor, 0);
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  editor.insertText(editor.getSelection()?.index ?? 0, 'x', 'user');
  expect(editor.getText().trim().split('\n')).toEqual(result);
});

// The first Backspace turns a heading or a single quote into a normal line, which stays. In a
// longer quote, it removes the empty line, and the cursor goes to the end of the line above. The
// typed letter shows where the cursor is.
test.each([
  ['heading', '<h2></h2>', '<p>One</p><p>x</p>'],
  ['quote', '<blockquote></blockquote>', '<p>One</p><p>x</p>'],
  [
    'line of a longer quote',
    '<blockquote>Two</blockquote><blockquote></blockquote>',
    '<p>One</p><blockquote>Twox</blockquote>',
  ],
])('Backspace in an empty %s keeps the line only if this removes a format', (_, html, result) => {
  loadNoteHtml(editor, `<p>One</p>${html}`);
  editor.setSelection(editor.getLength() - 1, 0);
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true, cancelable: true }));
  editor.insertText(editor.getSelection()?.index ?? 0, 'x', 'user');
  expect(readNoteHtml(editor)).toBe(result);
});

test('bullets and quotes follow the direction of their text, but the direction is not stored in the note', () => {
  const html = '<ul><li>جواز</li></ul><blockquote>قال</blockquote>';
  loadNoteHtml(editor, html);
  const lines = [...editor.root.querySelectorAll<HTMLElement>('li, blockquote')];
  // The direction is set on the elements of the editor so that the browser can choose it by the
  // text. It must not get into the HTML, which is compared with the loaded one below.
  expect(lines.map(({ dir }) => dir)).toEqual(['auto', 'auto']);
  expect(readNoteHtml(editor)).toBe(html);
});

test('the toolbar formats the text that was selected before the click', () => {
  loadNoteHtml(editor, '<p>One two</p>');
  editor.setSelection(0, 3);
  toggleFormat(editor, 'bold');
  // For a checklist, toggleFormat sets the value 'unchecked', as new items are open. hasFormat
  // accepts both 'checked' and 'unchecked' for 'check', so the second call recognises the list and
  // removes it. The bold word must survive both calls.
  toggleFormat(editor, 'list', 'check');
  expect(readNoteHtml(editor)).toBe('<ul><li data-list="unchecked"><strong>One</strong> two</li></ul>');
  toggleFormat(editor, 'list', 'check');
  expect(readNoteHtml(editor)).toBe('<p><strong>One</strong> two</p>');
});

test('a new link covers the word at the cursor, and the cursor stays where it is', () => {
  loadNoteHtml(editor, '<p>See the budget</p>');
  editor.setSelection(14, 0);
  // "See the " has 8 characters, and the cursor at 14 is directly behind "budget". The range of
  // the link is returned to the caller, but the selection in the editor must not change with it.
  expect(beginLink(editor, new TextRange(14, 0)).range).toEqual({ index: 8, length: 6 });
  expect(editor.getSelection()).toEqual({ index: 14, length: 0 });
});

// The link "the plan" goes from 4 to 12. Position 12 is already behind its last letter, but still
// counts as part of the link.
test.each([
  ['in', 6],
  ['behind', 12],
])('removes the whole link if the cursor is %s it', (_, cursor) => {
  loadNoteHtml(editor, '<p>See <a href="https://example.org">the plan</a> now</p>');
  removeLink(editor, new TextRange(cursor, 0));
  expect(readNoteHtml(editor)).toBe('<p>See the plan now</p>');
});

test('removes the whole link if one of its words is bold, but not the same link in the next line', () => {
  const next = '<p><a href="https://example.org">the plan</a></p>';
  loadNoteHtml(editor, `<p><a href="https://example.org">the <strong>new</strong> plan</a></p>${next}`);
  // Position 5 is within the bold word, which splits the link into several elements. The removal
  // has to continue through the neighbours with the same address on both sides, but must stop at
  // the end of the line.
  removeLink(editor, new TextRange(5, 0));
  expect(readNoteHtml(editor)).toMatch(/^<p>the <strong>new<.strong> plan<.p><p><a [^>]+>the plan<.a><.p>$/);
});

test('a video can be cut and pasted within notes, but not pasted from a web page', () => {
  const video = '<iframe src="https://videos.example/1"></iframe>';
  loadNoteHtml(editor, `<p>a${video}</p><p>b</p>`);
  // An embedded video counts as one character, so it has the index 1 and the length 1. After it is
  // cut, the text is "a\nb\n", and 3 is the end of the second line.
  const range = { index: 1, length: 1 } as never;
  const cut = editor.clipboard.onCopy(range, true);
  editor.deleteText(1, 1, 'user');
  editor.clipboard.onPaste({ index: 3, length: 0 } as never, cut);
  expect(readNoteHtml(editor)).toBe(`<p>a</p><p>b${video}</p>`);
  // The same kind of element with another address, but as plain HTML from outside instead of the
  // result of onCopy. The note must stay as it was.
  editor.clipboard.onPaste({ index: 0, length: 0 } as never, { html: video.replace('1', '2'), text: '' });
  expect(readNoteHtml(editor)).toBe(`<p>a</p><p>b${video}</p>`);
});

test('copied text has ordinary spaces, so that other programs can wrap its lines', () => {
  loadNoteHtml(editor, '<p>One or two words</p>');
  editor.setSelection(4, 6);
  expect(editor.clipboard.onCopy({ index: 4, length: 6 } as never, false)).toEqual({ text: 'or two', html: 'or two' });
});

test('the cells of a copied table are separated by tabs in the plain text, and by lines in emails', () => {
  loadNoteHtml(editor, '<p>x</p><table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td></td></tr></table><p>y</p>');
  // Two characters for "x", two for each of the three filled cells, one for the empty cell and one
  // for "y" make 10. The empty cell must keep its tab in the text, or the columns would shift in a
  // spreadsheet.
  const { text, html } = editor.clipboard.onCopy(new TextRange(0, 10), false);
  expect(text).toBe('x\na\tb\nc\t\ny');
  expect(html).toContain('<table border="1"');
});

test('copied minutes keep their numbers and empty lines in other programs', () => {
  loadNoteHtml(editor, '<ol><li>A</li></ol><ul><li>b</li></ul><ol><li>C</li></ol><p></p><p>d</p><ol><li>E</li></ol>');
  // The bullet between A and C doesn't interrupt the numbering, so the second list gets start="2".
  // Normal lines do, so E begins with 1 again. The empty line contains a br element, because an
  // empty div would have no height in other programs.
  expect(editor.clipboard.onCopy(new TextRange(0, 10), false).html).toBe(
    '<ol><li>A</li></ol><ul><li>b</li></ul><ol start="2"><li>C</li></ol><div><br></div><div>d</div><ol><li>E</li></ol>',
  );
});

test('emails show which items of a copied checklist are done, and another note shows their checkboxes again', () => {
  const list = '<ul><li data-list="checked">a<ul><li data-list="unchecked">b</li></ul></li></ul>';
  loadNoteHtml(editor, list);
  const { html } = editor.clipboard.onCopy(new TextRange(0, 4), false);
  // Without the tags, the states must still be readable as text. Loading the same HTML turns these
  // signs back into the states of the items, so they don't appear as words in the other note.
  expect(html.replace(/<[^>]+>/g, '')).toBe('[x] a[ ] b');
  loadNoteHtml(editor, html);
  expect(readNoteHtml(editor)).toBe(list);
});

test('copied lists keep their numbers and bullets in the plain text, except for a part of an item', () => {
  loadNoteHtml(editor, '<ol><li>a</li><li>b<ul><li>c</li></ul></li><li>d</li></ol><p>e</p>');
  const textOf = (from: number, length: number) => editor.clipboard.onCopy(new TextRange(from, length), false).text;
  expect(textOf(0, 9)).toBe('1. a\n2. b\n   - c\n3. d\ne');
  // The text is "a\nb\nc\nd\ne". A range within one item is copied without a number, as someone
  // who selects a word wants just this word. A range over several items gets numbers for the items
  // that begin in it: from 3 on, these are c and d, and d stays number 3.
  expect([textOf(2, 1), textOf(2, 2), textOf(3, 4)]).toEqual(['b', 'b\n', '\n   - c\n3. d']);
  loadNoteHtml(editor, '<ul><li data-list="checked">a</li><li data-list="unchecked">b</li></ul>');
  expect(textOf(0, 3)).toBe('- [x] a\n- [ ] b');
});

/**
 * Word has no list elements here: it writes paragraphs with the level in the style, and the number
 * as text in a span that is marked to be ignored.
 */
const wordItem = (number: string, text: string, level: number) =>
  `<p style="mso-list:l0 level${level} lfo1"><span style="mso-list:Ignore">${number}&nbsp; </span>${text}</p>\n`;

/** An item from Word on the web. */
const webItem = (list: string, level: number) =>
  `<${list}><li data-aria-level="${level}"><p>${level}</p></li></${list.slice(0, 2)}>`;

// An item stays in a real list if the note would give it the same number. Otherwise, its number
// becomes text. For example, "2." below a normal line would be counted as 1, so it is kept as "2.
// C". A list that starts at 24 becomes "24. May", and after the value 3 the next item is 4.
test.each([
  [
    `<html xmlns:w="urn:schemas-microsoft-com:office:word">${wordItem('1.', 'A', 1)}<p>b</p>${wordItem('2.', 'C', 1)}`,
    '<ol><li>A</li></ol><p>b</p><p>2. C</p>',
  ],
  [
    `<html xmlns:w="urn:schemas-microsoft-com:office:word">${wordItem('1.', 'A', 1)}${wordItem('a.', 'b', 2)}${wordItem('2.', 'C', 1)}${wordItem('2.1', 'D', 2)}`,
    '<ol><li>A<ol><li>b</li></ol></li><li>C</li></ol><p>2.1 D</p>',
  ],
  [
    '<ol start="24"><li>May</li><li value="3">June</li><li>July</li></ol>',
    '<p>24. May</p><p>3. June</p><p>4. July</p>',
  ],
  ['<ul><li>A</li><li><ol start="15"><li>May</li></ol></li></ul>', '<ul><li>A</li><li>15. May</li></ul>'],
  ['<ol><li>A<br>b</li><li>C<br><ul><li>d</li></ul></li></ol>', '<p>1. A</p><p>b</p><p>2. C</p><ul><li>d</li></ul>'],
  [
    '<ol><li>A<ol><li>b<br>c</li></ol></li><li>D</li></ol>',
    '<ol><li>A<ol><li>b</li><li>c</li></ol></li><li>D</li></ol>',
  ],
  [
    `<div>${webItem('ol start="1"', 1)}</div><div>${webItem('ul', 2)}</div><div>${webItem('ol start="2"', 1)}</div>`,
    '<ol><li>1<ul><li>2</li></ul></li><li>1</li></ol>',
  ],
  ['<ol start="2"><li><p>Run</p><ul><li>a</li></ul></li></ol>', '<p>2. Run</p><ul><li>a</li></ul>'],
  ['<ol><li>A<p>b</p></li></ol>', '<p>1. A</p><p>b</p>'],
  [
    '<ol><li>A</li></ol>\n<ul><li>b</li></ul>\n<ol start="2"><li>C</li></ol>',
    '<ol><li>A</li></ol><ul><li>b</li></ul><ol><li>C</li></ol>',
  ],
])('the numbers of the pasted list %s stay the same', (html, pasted) => {
  loadNoteHtml(editor, '<p></p>');
  // The clipboard has both forms. The text "x" would show up in the note if the plain text were
  // used instead of the HTML.
  editor.clipboard.onPaste(new TextRange(0, 0), { html, text: 'x' });
  expect(readNoteHtml(editor)).toBe(pasted);
});

test('uploads pasted images before inserting them', async () => {
  const names: string[] = [];
  const upload = async (file: File) => {
    names.push(file.name);
    // The first upload fails and returns no address, so this image is left out. The name was added
    // before, which gives the second one the address with the number 2.
    return names.length === 1 ? undefined : `https://x.example/${names.length}.png`;
  };
  installPastedImageUpload(editor, upload, vi.fn());
  const image = (kind: string) => `<img src="data:image/${kind};base64,AAAA">`;
  editor.setContents(editor.clipboard.convert({ html: `<p>a${image('png')}${image('JPEG')}</p>`, text: '' }), 'user');
  // After a microtask, the images must be gone from the text although no upload has added its
  // address yet. Otherwise, the whole image data could be saved in the note.
  await Promise.resolve();
  expect(readNoteHtml(editor)).toBe('<p>a</p>');
  await vi.waitFor(() => expect(readNoteHtml(editor)).toContain('src="https://x.example/2.png"'));
  // The files get a name with an ending that fits the type in the data address, also if that type
  // is written in capitals.
  expect(names).toEqual(['pasted-image.png', 'pasted-image.jpg']);
});

test('shows a spinner for each uploading image, and inserts the image where it was pasted, even if the user has left the note', async () => {
  const resolvers: Array<(address: string) => void> = [];
  const keepLate = vi.fn();
  const add = installPastedImageUpload(editor, () => new Promise((resolve) => resolvers.push(resolve)), keepLate);
  const images = ['one', 'two', 'three'].map((name) => new File(['x'], name, { type: 'image/png' }));
  loadNoteHtml(editor, '<p>before after</p>');
  editor.setSelection(7, 0);
  add(images);
  await settle();
  // The spinners are direct children of the container and thus outside the text, so they can't be
  // saved with the note or be counted in positions.
  const spinners = () => editor.container.querySelectorAll(':scope > span').length;
  expect(spinners()).toBe(3);
  // "before " ends at 7, and "Well " moves the place of the images to 12. The next word is
  // inserted exactly there and has to end up behind the images, as the expected HTML shows.
  editor.insertText(0, 'Well ', 'user');
  editor.insertText(12, 'long ', 'user');
  const respond = async (name: string) => {
    // The length must be 1 although three images wait, so the next upload starts only after the
    // previous one has ended. This also keeps the images in their order.
    await vi.waitFor(() => expect(resolvers).toHaveLength(1));
    resolvers.shift()?.(`https://x.example/${name}`);
    await settle();
  };
  const image = (name: string) => `<img src="https://x.example/${name}">`;
  await respond('one');
  await respond('two');
  expect(spinners()).toBe(1);
  const left = `<p>Well before ${image('one')}${image('two')}long after</p>`;
  expect(readNoteHtml(editor)).toBe(left);
  // Simulates that the user leaves the note. The third image can no longer be inserted in this
  // editor, so keepLate gets the HTML without it and the HTML with it, and the caller can still
  // store it.
  editor.container.remove();
  await respond('three');
  expect(keepLate).toHaveBeenCalledExactlyOnceWith(left, left.replace('long', `${image('three')}long`));
});

test('a click just above the text of a table cell puts the cursor at the clicked letter', () => {
  loadNoteHtml(editor, '<table><tr><td>Salad</td></tr></table>');
  const cell = editor.root.querySelector('td') as HTMLElement;
  const text = cell.firstChild as Text;
  // Imitates a browser that returns the start of the text for a point above it, and the clicked
  // letter for a point within it. The click is at -2, so the editor has to ask again with a y
  // above 0 to get the offset 5.
  document.caretPositionFromPoint = (_x, y) => ({ offsetNode: text, offset: y > 0 ? 5 : 0 }) as never;
  getSelection()?.collapse(text, 0);
  cell.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, detail: 1, clientY: -2 }));
  expect(getSelection()?.anchorOffset).toBe(5);
});

test('a mouse press in the selected text ends the selection, so that the user can select a part of it', () => {
  loadNoteHtml(editor, '<p>one two</p>');
  editor.setSelection(0, 7);
  editor.root.dispatchEvent(new MouseEvent('mousedown', { detail: 1 }));
  expect(editor.getSelection()).toEqual({ index: 0, length: 0 });
});

test('inserts a dropped image where the user drops it, and not at the cursor', async () => {
  installPastedImageUpload(editor, async () => 'https://x.example/a.png', vi.fn());
  loadNoteHtml(editor, '<p>above</p><p>below</p>');
  // Position 11 is the end of "below", in the other line than the drop, so that the two places can
  // be told apart. The drop is at the offset 5 of the first text, which is the end of "above".
  editor.setSelection(11, 0);
  document.caretPositionFromPoint = () => ({ offsetNode: editor.root.firstChild?.firstChild, offset: 5 }) as never;
  const dataTransfer = { getData: () => '', files: [new File(['x'], 'a.png', { type: 'image/png' })] };
  editor.root.dispatchEvent(Object.assign(new Event('drop'), { dataTransfer, clientX: 0, clientY: 0 }));
  await vi.waitFor(() => expect(readNoteHtml(editor)).toContain('above<img src="https://x.example/a.png">'));
});

test.each([
  ['an image', '<img src="https://x.example/a.png">', true],
  ['table cells, even if the clipboard also contains an image of them', '<table><tr><td>Tent</td></tr></table>', false],
])('pastes the content of the clipboard as %s', (_name, html, isImage) => {
  const upload = vi.fn(async () => undefined);
  installPastedImageUpload(editor, upload, vi.fn());
  const clipboardData = {
    getData: (type: string) => (type === 'text/html' ? html : ''),
    files: [new File(['x'], 'a.png', { type: 'image/png' })],
  };
  const paste = Object.assign(new Event('paste', { cancelable: true }), { clipboardData });
  editor.root.dispatchEvent(paste);
  return vi.waitFor(() =>
    expect([upload.mock.calls.length > 0, editor.getText().includes('Tent')]).toEqual([isImage, !isImage]),
  );
});

test.each([
  [' HTTPS://a.example/x ', 'HTTPS://a.example/x', 'HTTPS://a.example/x'],
  ['ann@a.example', 'mailto:ann@a.example', 'mailto:ann@a.example'],
  ['www.a.example/path', 'www.a.example/path', 'https://www.a.example/path'],
  ['two words', '', 'https://two words'],
  ['plan', '', 'https://plan'],
  ['a.example:8080/x', '', 'https://a.example:8080/x'],
  ['tel:030123', '', 'tel:030123'],
  ['', '', ''],
])('when the user makes a link from the text %j, the address %j is suggested', (text, suggested, address) =>
  expect([normalizeLinkInput(text), linkAddress(text)]).toEqual([suggested, address]),
);

test('a reopened note has the cursor at the same words, unless the user had left the text for a search field', () => {
  const placeAfterLeaving = () => {
    store.dispatch(rememberPlace(1, editor, noteEditorLeft));
    return store.getState().aiNotepad.placeInNote;
  };
  store.dispatch(navigationSliceActions.toggleNotepadPanel(true));
  store.dispatch(meetingSelected({ meetingId: 1 }));
  loadNoteHtml(editor, '<p>The hall</p><p>I call</p>');
  // The store learns from this listener which field had the focus last. It has to be added before
  // the focus call, because rememberPlace keeps the position of the cursor only if the user was in
  // the text.
  editor.root.addEventListener('focusin', recordLastField);
  editor.root.focus();
  editor.setSelection(editor.getLength() - 1);
  const place = placeAfterLeaving();
  // The title changes in both rounds, so the old position doesn't fit any more. The second round
  // also adds lines with "calls" and "all" above and below, which resemble the line with the
  // cursor but must not attract it.
  for (const added of ['', '<p>Clara calls the drivers</p><p>Ben calls all the bakers</p>']) {
    loadNoteHtml(editor, `<p>The hall and chairs</p>${added}<p>I call</p>${added}`);
    expect(editor.getText().slice(0, caretIn(editor, place))).toMatch(/\nI call$/);
  }
  document.body.appendChild(document.createElement('input')).focus();
  expect(placeAfterLeaving()?.caret).toBeNull();
});

test('a reopened note has the cursor in the same empty line if a colleague has added a line above it', () => {
  loadNoteHtml(editor, '<p>one</p><p>theirs</p><p></p>');
  // The remembered text consists of "one" and an empty line, with the cursor at 4. The empty line
  // has no words to search for, so its surroundings must lead to 4 + 7 = 11, behind the line that
  // was added.
  const place = { text: 'one\n\n', caret: 4, line: 0, below: 0 };
  expect(caretIn(editor, place)).toBe('one\ntheirs\n'.length);
});

test.each([
  ['the user can undo the last change', '<p>Plan B</p>', '<p>Plan</p>'],
  ['the user can restore a text that was deleted completely', '', '<p>Plan</p>'],
  ['undo changes nothing if a colleague has edited the note', '<p>Plan B or C</p>', '<p>Plan B or C</p>'],
])('after a look into a chat, %s', (_name, reopened, undone) => {
  store.dispatch(meetingSelected({ meetingId: 1 }));
  // Loads the text as it was before the user's edit, which is then either typing " B" or deleting
  // the title. In the third case, the reopened text differs from the one that the user left, so
  // the remembered undo step no longer fits and must not be applied.
  loadNoteHtml(editor, reopened ? '<p>Plan</p>' : '<h1>Plan</h1>');
  if (reopened) editor.insertText(4, ' B', 'user');
  else editor.deleteText(0, 4, 'user');
  store.dispatch(rememberPlace(1, editor, noteEditorLeft));
  // A reopened note gets a new editor with an empty history. The step to undo can therefore only
  // come from the place that was remembered in the store.
  const next = createNoteQuill(document.body.appendChild(document.createElement('div')));
  next.enable(true);
  loadNoteHtml(next, reopened);
  restoreUndo(next, store.getState().aiNotepad.placeInNote as PlaceInNote);
  next.history.undo();
  expect(readNoteHtml(next)).toBe(undone);
});

test('keeps the formatting bubble within the editor', () => {
  const bubble = { width: 200, height: 30 };
  const sheet = { width: 500, height: 400 };
  const at = (left: number, top: number) => placeBubble({ left, top, bottom: top + 20, width: 40 }, bubble, sheet);
  // The bubble is centred above the selection with a gap of 8: 100 + 20 - 100 = 20 from the left,
  // and 100 - 30 - 8 = 62 from the top. At 480, it would reach beyond the sheet, so it stops at
  // 500 - 200 = 300. At the top 10, there is no room above, so it goes below, to 30 + 8 = 38.
  expect([at(100, 100), at(480, 100), at(0, 10)]).toEqual([
    { left: 20, top: 62 },
    { left: 300, top: 62 },
    { left: 0, top: 38 },
  ]);
});

test.each([
  ['<p>Plan</p>', 0, false, '<p>Plan</p>'],
  ['<ul><li>A</li><li>B</li></ul>', 2, true, '<ul><li>A<ul><li>B</li></ul></li></ul>'],
  ['<ul><li>A</li><li>B</li></ul>', 3, true, '<ul><li>A<ul><li>B</li></ul></li></ul>'],
])('Tab in %s at position %d is handled by the editor: %s', (html, place, isTaken, after) => {
  loadNoteHtml(editor, html);
  editor.setSelection(place, 0);
  const press = new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true });
  editor.root.dispatchEvent(press);
  // In normal text, the event must not be cancelled, so that Tab still moves the focus for people
  // who use the keyboard. In a list, position 2 is the start of B and 3 is its end, and both
  // indent the item.
  expect([press.defaultPrevented, readNoteHtml(editor)]).toEqual([isTaken, after]);
});

test('Enter in an empty list item moves it up one level, and ends the list at the top level', () => {
  loadNoteHtml(editor, '<ul><li>A<ul><li></li></ul></li></ul>');
  editor.setSelection(2, 0);
  // Reads the format after each of two presses. The first one removes the indent and leaves the
  // bullet, the second one removes the bullet too, without adding a line.
  const formats = [0, 1].map(() => {
    editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
    return editor.getFormat(2);
  });
  expect(formats).toEqual([{ list: 'bullet' }, {}]);
});

test('Enter at the start of a ticked item adds an open item above it', () => {
  loadNoteHtml(editor, '<ul><li data-list="checked">A</li></ul>');
  editor.setSelection(0, 0);
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  expect(readNoteHtml(editor)).toBe('<ul><li data-list="unchecked"></li><li data-list="checked">A</li></ul>');
  // The new empty item takes one character, so the cursor at 1 is still before "A". The tick also
  // stays with the text that it belongs to.
  expect(editor.getSelection()?.index).toBe(1);
});

test('a space behind code ends the code', () => {
  loadNoteHtml(editor, '<p>Run <code>npm</code></p>');
  editor.setSelection(7, 0);
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true, cancelable: true }));
  // "Run npm" has 7 characters, and the space is the eighth. The letter is typed behind it and
  // must not be code, which is also true for the space itself.
  editor.insertText(8, 'x', 'user');
  expect(readNoteHtml(editor)).toBe('<p>Run <code>npm</code> x</p>');
});

test('Delete at the end of a heading joins the list item below to the heading', () => {
  loadNoteHtml(editor, '<h1>Plan</h1><ul><li>A</li><li>B</li></ul>');
  editor.setSelection(4, 0);
  // Quill stores the format of a line with its line break. Deleting the break at 4 leaves the one
  // of the list item, so the joined line would become a bullet unless it gets the heading's format
  // again.
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true, cancelable: true }));
  expect(readNoteHtml(editor)).toBe('<h1>PlanA</h1><ul><li>B</li></ul>');
});

/**
 * Returns false if a handler has prevented the default, and true if the key is left to the
 * browser. This works only because the event can be cancelled. jsdom itself doesn't move the
 * cursor on a key press, so a changed selection would come from the editor.
 */
const press = (init: KeyboardEventInit) =>
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...init }));

test.each([false, true])(
  'the browser handles the right arrow key in selected text above an empty line, Shift: %s',
  (shiftKey) => {
    loadNoteHtml(editor, '<p>One</p><p></p>');
    editor.setSelection(0, 3);
    expect(press({ key: 'ArrowRight', shiftKey })).toBe(true);
    expect(editor.getSelection()).toEqual({ index: 0, length: 3 });
  },
);

test('the browser handles Shift+Left in an empty line, so that the user can select several empty lines', () => {
  loadNoteHtml(editor, '<p>One</p><p></p><p></p><p>Two</p>');
  editor.setSelection(5, 0);
  expect(press({ key: 'ArrowLeft', shiftKey: true })).toBe(true);
});

// The change follows the typed letters without a pause, so Quill would put both into one undo
// step. Each command has to end the previous step first. The check after the change makes sure
// that it had an effect, since undo would otherwise revert the typing.
test.each([
  ['Ctrl+B', () => press({ key: 'b', ctrlKey: true })],
  ['Tab', () => press({ key: 'Tab' })],
  ['a format of the toolbar', () => toggleFormat(editor, 'bold')],
  ['a text style', () => setLineStyle(editor, 'blockquote')],
  ['a new table', () => insertTable(editor)],
  ['a new link', () => saveLink(editor, beginLink(editor, new TextRange(0, 3)), 'acme.example')],
])('undoing %s keeps the letters that were typed right before', (_, change) => {
  loadNoteHtml(editor, '<ul><li></li></ul>');
  editor.insertText(0, 'One', 'user');
  editor.setSelection(0, 3);
  change();
  expect(readNoteHtml(editor)).not.toBe('<ul><li>One</li></ul>');
  editor.history.undo();
  expect(readNoteHtml(editor)).toBe('<ul><li>One</li></ul>');
});

test('undoing the first word in a new table leaves the cursor in its cell', () => {
  loadNoteHtml(editor, '<h1>Plan</h1>');
  editor.setSelection(4, 0);
  insertTable(editor);
  // The cursor that insertTable has set. Quill restores the selection it has noted before an edit,
  // so insertTable notes this one in the history. Otherwise, undo would put the cursor back to
  // where it was before the table.
  const cell = editor.getSelection()?.index ?? 0;
  editor.history.cutoff();
  editor.insertText(cell, 'Hall', 'user');
  editor.history.undo();
  expect(editor.getSelection()?.index).toBe(cell);
});

test.each([
  ['a whole link removes the link', 4, 4, '<p>See n</p>'],
  [
    'the start of a link keeps the rest',
    4,
    2,
    '<p>See <a href="https://acme.example" rel="noopener noreferrer" target="_blank">nte</a></p>',
  ],
])('typing over %s', (_, index, length, result) => {
  // The link covers "site" from 4 to 8. If all four letters are replaced, the new letter is normal
  // text. If two of them are replaced, "n" joins the remaining "te" in the link.
  loadNoteHtml(editor, '<p>See <a href="https://acme.example">site</a></p>');
  const { replaceText } = editor.getModule('input') as { replaceText(range: TextRange, text: string): boolean };
  replaceText(new TextRange(index, length), 'n');
  expect(readNoteHtml(editor)).toBe(result);
});

test('Ctrl+Y repeats what was undone', () => {
  editor.insertText(0, 'One', 'user');
  editor.history.undo();
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'y', ctrlKey: true, bubbles: true, cancelable: true }));
  expect(editor.getText()).toBe('One\n');
});

test('a click on an image selects it', () => {
  loadNoteHtml(editor, '<p>Map: <img src="https://example.org/map.png"></p>');
  editor.setSelection(1, 0);
  editor.root.querySelector('img')?.click();
  // The image is a single character behind "Map: ", which has 5 characters. Selecting it as a
  // range of length 1 lets the usual commands work on it, such as deleting or copying.
  expect(editor.getSelection()).toEqual({ index: 5, length: 1 });
});

test('finds Quill’s node for an HTML element, or creates one if there is none', () => {
  loadNoteHtml(editor, '<p><strong>Bold</strong></p>');
  const bold = editor.root.querySelector('strong') as HTMLElement;
  expect(editorNodeFor(editor, bold, 'bold')).toBe(editor.scroll.find(bold));
  const slanted = document.createElement('em');
  const made = editorNodeFor(editor, slanted, 'italic');
  // The new node has to wrap the given element itself and not a copy, so that the caller can go on
  // working with the element in the page.
  expect([made.statics.blotName, made.domNode]).toEqual(['italic', slanted]);
});

test.each([
  [1, 0, 1],
  [3, 1, 2],
])('after %i clicks on a bullet, the selection begins behind the bullet', (detail, selectedTo, end) => {
  loadNoteHtml(editor, '<ul><li>Tents</li></ul>');
  const line = editor.root.querySelector('li') as HTMLElement;
  // The list item has two child nodes: Quill's element for the bullet and the text. Offset 0 is
  // before the bullet, 1 is behind it and 2 is behind the text. The browser's selection starts at
  // 0 in both cases and must be moved to 1, and after three clicks it must reach to 2.
  getSelection()?.setBaseAndExtent(line, 0, line, selectedTo);
  editor.root.dispatchEvent(new MouseEvent('mouseup', { detail }));
  const selected = getSelection()?.getRangeAt(0);
  expect([selected?.startOffset, selected?.endOffset]).toEqual([1, end]);
});

// A number becomes a list item only if the list would show the same number. "24." would turn into
// 1, so it stays text with a space. "2." works below a list with one item, even with a bullet in
// between, because the numbering continues there.
test.each([
  ['<p>1.December</p>', '<ol><li>December</li></ol>'],
  ['<p>24.December</p>', '<p>24. December</p>'],
  ['<ul><li>24.December</li></ul>', '<ul><li>24. December</li></ul>'],
  ['<ol><li>2.December</li></ol>', '<ol><li>December</li></ol>'],
  [
    '<ol><li>One</li></ol><ul><li>Note</li><li>2.Two</li></ul>',
    '<ol><li>One</li></ol><ul><li>Note</li></ul><ol><li>Two</li></ol>',
  ],
])('typing a space after the number in %s gives %s', (before, after) => {
  installMarkdownShortcuts(editor);
  loadNoteHtml(editor, before);
  // Puts the cursor directly behind the full stop, where the user would press the space bar.
  editor.setSelection(editor.getText().indexOf('.') + 1, 0);
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true, cancelable: true }));
  expect(readNoteHtml(editor)).toBe(after);
});

test.each([
  ['1.', '1. ', undefined],
  ['[x]', '[x] ', undefined],
  ['-', '', 'bullet'],
])('typing "%s" and a space at the start of an outline’s line leaves the text "%s"', (sign, words, list) => {
  const element = document.body.appendChild(document.createElement('div'));
  // A plain Quill editor with the formats of an outline instead of those of a note. The shortcuts
  // must check which lists the editor offers: signs for numbers and checkboxes stay as text with a
  // normal space, while the hyphen is replaced by a bullet.
  const quill = new Quill(element, { registry: outlineEditorRegistry(true) });
  installMarkdownShortcuts(quill);
  quill.setContents([{ insert: `${sign}Call\n` }]);
  quill.setSelection(sign.length, 0);
  quill.root.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true, cancelable: true }));
  expect([quill.getText(), quill.getFormat(0).list]).toEqual([`${words}Call\n`, list]);
});
