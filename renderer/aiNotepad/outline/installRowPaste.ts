import Quill, { type Delta } from 'quill/core';
import { inOneLine, installTextRules } from '../editor/installPasteRules';
import { NoteClipboard } from '../editor/NoteClipboard';

Quill.register('modules/clipboard', NoteClipboard, true);

/**
 * Pastes each row of a copied table as one line, with tabs between the cells. A single cell is pasted without a line
 * break.
 */
export function installRowPaste(quill: Quill): void {
  installTextRules(quill);
  quill.clipboard.addMatcher('td, th', (node, text, scroll): Delta => {
    const cell = node as HTMLTableCellElement;
    const words = inOneLine(text, scroll);
    if (cell.nextElementSibling) return words.insert('\t');
    const { previousElementSibling, nextElementSibling } = cell.parentElement ?? cell;
    const isAlone = !cell.previousElementSibling && !previousElementSibling && !nextElementSibling;
    return isAlone ? words : words.insert('\n', { table: true });
  });
}
