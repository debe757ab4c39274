// @vitest-environment jsdom
import { Range as TextRange } from 'quill/core';
import { beforeEach, expect, test } from 'vitest';
import { createNoteQuill } from './createNoteQuill';
import { insertTable } from './noteCommands';
import { loadNoteHtml, readNoteHtml } from './noteHtml';
import { removeSelected } from './removeSelected';

// The editor calls this function, which jsdom doesn't have.
Range.prototype.getBoundingClientRect = () => new DOMRect();

/**
 * Cells hold plain strings without escaping, and an empty string gives `<td></td>`.
 */
const row = (...cells: string[]) => `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
const tableOf = (...rows: string[]) => `<table><tbody>${rows.join('')}</tbody></table>`;
/**
 * Each cell takes up its text plus one line break in the editor. After `<p>Above</p>`, which fills
 * 0 to 5, the digits stand at 6, 8, 10, 12, 14 and 16, and the line below the table starts at 18.
 * The positions in the tests follow from this.
 */
const table = tableOf(row('1', '2', '3'), row('4', '5', '6'));

let editor: ReturnType<typeof createNoteQuill>;
beforeEach(() => {
  document.body.innerHTML = '<div id="note"></div>';
  editor = createNoteQuill(document.getElementById('note') as HTMLElement);
  editor.enable(true);
});
/**
 * Quill gives table rows random `data-row` values, so they are cut out before comparing. Styles go
 * too, which leaves the structure and the text.
 */
const html = () => readNoteHtml(editor).replaceAll(/ (?:data-row|style)="[^"]*"/g, '');

// The second number is a length, counted from position 6. Length 3 covers `1`, its line break and
// `2`, so two cells are emptied. Length 6 takes in the row's last line break, and the row goes.
// Length 11 reaches through `6`, the last text of the table.
test.each([
  ['some cells keeps the others in their columns', 6, 3, tableOf(row('', '', '3'), row('4', '5', '6'))],
  ['whole rows removes them', 6, 6, tableOf(row('4', '5', '6'))],
  ['all cells removes the table', 6, 11, '<p></p>'],
])('deleting %s', (_, index, length, result) => {
  loadNoteHtml(editor, `<p>Above</p>${table}<p>Below</p>`);
  removeSelected(editor, new TextRange(index, length));
  expect(html()).toBe(`<p>Above</p>${result}<p>Below</p>`);
});

// Position 18 is the start of the line below the table and 5 is the end of "Above". The keys would
// normally join the lines there. An empty line below may disappear, but the table stays as it was.
test.each([
  ['Backspace', 'below', 18, '<p>Below</p>', '<p>Below</p>'],
  ['Delete', 'above', 5, '<p>Below</p>', '<p>Below</p>'],
  ['Backspace', 'in an empty line below', 18, '<p></p><p>Below</p>', '<p>Below</p>'],
])('%s %s a table moves no text into the cells', (key, _, cursor, below, result) => {
  loadNoteHtml(editor, `<p>Above</p>${table}${below}`);
  editor.setSelection(cursor, 0);
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect(html()).toBe(`<p>Above</p>${table}${result}`);
});

// The last position of the editor is the empty line after the table. That line must remain between
// the two tables.
test('a table that is inserted in the empty line below another table stays separate', () => {
  loadNoteHtml(editor, table);
  editor.setSelection(editor.getLength() - 1, 0);
  insertTable(editor);
  const empty = tableOf(row('', '', ''), row('', '', ''), row('', '', ''));
  expect(html()).toBe(`${table}<p></p>${empty}<p></p>`);
});

// Position 1 is behind the `1`, so the three new rows come directly below the first row and have
// two columns instead of the usual three. The typed `x` shows where the cursor is. Without a
// selection it would land at 0 and the comparison would fail.
test('rows that are inserted in a table get its columns, and the cursor', () => {
  loadNoteHtml(editor, tableOf(row('1', '2'), row('3', '4')));
  editor.setSelection(1, 0);
  insertTable(editor);
  editor.insertText(editor.getSelection()?.index ?? 0, 'x', 'user');
  expect(html()).toContain(tableOf(row('1', '2'), row('x', ''), row('', ''), row('', ''), row('3', '4')));
});

// There is no line above the table here, so 11 is the end of the `6`. A single undo must take back
// both the typed `7` and the row that Tab added.
test('Tab in the last cell adds a row and moves the cursor there', () => {
  loadNoteHtml(editor, `${table}<p>Below</p>`);
  editor.setSelection(11, 0);
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true }));
  editor.insertText(editor.getSelection()?.index ?? 0, '7', 'user');
  expect(html()).toBe(`${tableOf(row('1', '2', '3'), row('4', '5', '6'), row('7', '', ''))}<p>Below</p>`);
  editor.history.undo();
  expect(html()).toBe(`${table}<p>Below</p>`);
});

// With "Above" in front, 10 is the first cell of the empty second row, and 6 the first cell of a
// table that has only one. The `x` proves that the cursor goes to the end of whatever comes
// before: the last cell of the previous row, or the paragraph if the whole table is gone.
test.each([
  ['the last row', tableOf(row('1', '2'), row('', '')), 10, `<p>Above</p>${tableOf(row('1', '2x'))}`],
  [
    'a middle row',
    tableOf(row('1', '2'), row('', ''), row('3', '4')),
    10,
    `<p>Above</p>${tableOf(row('1', '2x'), row('3', '4'))}`,
  ],
  ['the only row', tableOf(row('', '')), 6, '<p>Abovex</p>'],
])('Backspace deletes %s of a table if it is empty', (_, rows, cursor, result) => {
  loadNoteHtml(editor, `<p>Above</p>${rows}<p>Below</p>`);
  editor.setSelection(cursor, 0);
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true, cancelable: true }));
  editor.insertText(editor.getSelection()?.index ?? 0, 'x', 'user');
  expect(html()).toBe(`${result}<p>Below</p>`);
});

// Position 5 is behind the `3`. The first press deletes it and leaves an empty row, which the
// second press must not remove.
test('one Backspace too many after deleting the only letter of a row does not delete the row', () => {
  loadNoteHtml(editor, tableOf(row('1', '2'), row('3', '')));
  editor.setSelection(5, 0);
  for (let press = 0; press < 2; press += 1)
    editor.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true, cancelable: true }));
  expect(html()).toContain(tableOf(row('1', '2'), row('', '')));
});

// Each string is a row with its cells split at `|`. Positions 11 to 13 are the three cells of the
// empty last row, and 7 is behind the `4`. Rows or columns that don't fit are added to the table,
// while a cell with text takes the pasted cells as words. The `x` marks the cursor after the
// paste.
test.each([
  ['empty cells', 12, ['1|2|3', '4||6', '|a|bx'], 1],
  ['several rows', 11, ['1|2|3', '4||6', 'a|b|', 'a|bx|'], 2],
  ['more columns', 13, ['1|2|3|', '4||6|', '||a|bx'], 1],
  ['a cell with text', 7, ['1|2|3', '4a bx||6', '||'], 1],
])('rows pasted into %s of a table', (_, cursor, result, count) => {
  const rowsOf = (rows: string[]) => tableOf(...rows.map((cells) => row(...cells.split('|'))));
  loadNoteHtml(editor, rowsOf(['1|2|3', '4||6', '||']));
  editor.clipboard.onPaste(new TextRange(cursor, 0), { html: tableOf(...Array(count).fill(row('a', 'b'))), text: '' });
  editor.insertText(editor.getSelection()?.index ?? 0, 'x', 'user');
  expect(html()).toBe(`${rowsOf(result)}<p></p>`);
});

// The letters are inserted moments apart, so a history that merges quick edits could join them.
// The move between the cells has to separate them: undo takes away `b` and leaves `1a`.
test.each(['Tab', 'Enter'])('undo reverts only the text of the last cell after a move with %s', (key) => {
  loadNoteHtml(editor, `<p>Above</p>${table}`);
  editor.setSelection(7, 0);
  for (const text of ['a', 'b']) {
    const { index = 0 } = editor.getSelection() ?? {};
    editor.insertText(index, text, 'user');
    // Quill leaves the cursor in front of text inserted with the source `user`, so the test moves
    // it on as typing would.
    editor.setSelection(index + 1, 0, 'user');
    if (text === 'a') editor.root.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  }
  editor.history.undo();
  expect(html()).toContain(tableOf(row('1a', '2', '3'), row('4', '5', '6')));
});
