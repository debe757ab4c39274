import type Quill from 'quill/core';
import { Range as TextRange } from 'quill/core';
import { TableCell } from 'quill/formats/table';
import type Table from 'quill/modules/table';
import { addBindingFirst } from './noteEditorHelpers';
import { removeSelected } from './removeSelected';

/** Time after a change in which Backspace deletes no row. */
const TYPING_MS = 500;

/**
 * Lets Enter move from a table cell to the one below. Quill would add an empty line above the table, or do nothing. At the
 * start of the table and in its last row, Quill still adds a line above or below the table.
 */
export function installTableKeys(editor: Quill): void {
  addBindingFirst(editor, { key: 'Enter', shiftKey: null, collapsed: true, format: ['table'] }, ({ index }) => {
    const cell = editor.getLine(index)[0] as unknown as TableCell;
    const below = cell.row().next?.children.at(cell.cellOffset());
    if (!below || index === editor.getIndex(cell.table())) return true;
    editor.history.cutoff();
    editor.setSelection(editor.getIndex(below), 0, 'user');
    return false;
  });

  // Tab in the last cell adds a row. With Quill, the user would leave the table.
  addBindingFirst(editor, { key: 'Tab', shiftKey: false, format: ['table'] }, ({ index }) => {
    const cell = editor.getLine(index)[0] as unknown as TableCell;
    if (cell.next || cell.row().next) return true;
    editor.history.cutoff();
    (editor.getModule('table') as Table).insertRowBelow();
    editor.setSelection(editor.getIndex(cell) + cell.length(), 0, 'user');
    return false;
  });

  let lastTyped = 0;
  editor.on('text-change', (_change, _before, source) => {
    if (source === 'user') lastTyped = Date.now();
  });

  // Backspace at the start of an empty row deletes the row, for example one that Tab has added. Holding the key down stops
  // there, so that it doesn't delete the words above. The first row is deleted last, because the cursor leaves the table.
  // Right after a change, Backspace was probably pressed once too often to delete a word. The next word would then be typed
  // into the row above.
  addBindingFirst(editor, { key: 'Backspace', collapsed: true, empty: true, format: ['table'] }, (range, { event }) => {
    const cell = editor.getLine(range.index)[0] as unknown as TableCell;
    const row = cell.row();
    const isTyping = event.repeat || Date.now() - lastTyped < TYPING_MS;
    if (isTyping || cell.prev || (row.next && !row.prev) || row.length() > row.children.length) return true;
    removeSelected(editor, new TextRange(range.index, row.length()));
    editor.setSelection(Math.max(0, range.index - 1), 0, 'user');
    return false;
  });

  // Without this, Backspace below a table would move the line of the cursor into a cell.
  const below = { key: 'Backspace', collapsed: true, offset: 0, format: { table: false, list: false, indent: false } };
  addBindingFirst(editor, below, ({ index }, { line }) => {
    if (!(editor.getLine(index - 1)[0] instanceof TableCell)) return true;
    if (line.length() > 1) return false;
    if (line.next) editor.deleteText(index, 1, 'user');
    editor.setSelection(index - 1, 0, 'user');
    return false;
  });
}
