import Quill, { type Delta } from 'quill/core';
import { inOneLine } from '../editor/installPasteRules';
import { NoteClipboard } from '../editor/NoteClipboard';

Quill.register('modules/clipboard', NoteClipboard, true);

/** A row of a pasted table is one line, with its cells parted as spreadsheets write them into a text. A lone cell is words. */
export const installRowPaste = ({ clipboard }: Quill): void =>
  clipboard.addMatcher('td, th', (node, text, scroll): Delta => {
    const cell = node as HTMLTableCellElement;
    const words = inOneLine(text, scroll);
    if (cell.nextElementSibling) return words.insert('\t');
    const { previousElementSibling, nextElementSibling } = cell.parentElement ?? cell;
    const isAlone = !cell.previousElementSibling && !previousElementSibling && !nextElementSibling;
    return isAlone ? words : words.insert('\n', { table: true });
  });
