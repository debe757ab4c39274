import Quill, { type Delta } from 'quill/core';
import { lineOfCell } from '../editor/installPasteRules';
import { NoteClipboard } from '../editor/NoteClipboard';

Quill.register('modules/clipboard', NoteClipboard, true);

/** A row of a pasted table is one line, with its cells parted as spreadsheets write them into a text. */
export const installRowPaste = ({ clipboard }: Quill): void =>
  clipboard.addMatcher('td, th', (node, text, scroll): Delta => {
    const isLast = (node as HTMLElement).nextElementSibling === null;
    return lineOfCell(text, scroll).insert(isLast ? '' : '\t');
  });
