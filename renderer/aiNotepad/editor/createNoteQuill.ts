import Quill from 'quill/core';
import { BackgroundStyle } from 'quill/formats/background';
import Bold from 'quill/formats/bold';
import CodeBlock, { Code } from 'quill/formats/code';
import Header from 'quill/formats/header';
import Image from 'quill/formats/image';
import Indent from 'quill/formats/indent';
import Italic from 'quill/formats/italic';
import Link from 'quill/formats/link';
import Strike from 'quill/formats/strike';
import Underline from 'quill/formats/underline';
import Table from 'quill/modules/table';
import { installPasteRules } from './installPasteRules';
import { installTableKeys } from './installTableKeys';
import { NoteClipboard } from './NoteClipboard';
import { addBindingFirst, endUndoStepOnMove, noteKeyboard } from './noteEditorHelpers';
import { DirectedBlockquote, DirectedListItem } from './ownDirection';
import { installTypingOver } from './removeSelected';
import { leaveSelection, selectByMouse } from './selectByMouse';
import { installUnsupportedParts, UnsupportedPart } from './UnsupportedPart';

const UNDO_PAUSE_MS = 1000;
const UNDO_STEPS = 200;

Quill.register(
  {
    'formats/background': BackgroundStyle,
    'formats/blockquote': DirectedBlockquote,
    'formats/bold': Bold,
    'formats/code': Code,
    'formats/code-block': CodeBlock,
    'formats/header': Header,
    'formats/image': Image,
    'formats/indent': Indent,
    'formats/italic': Italic,
    'formats/kept-part': UnsupportedPart,
    'formats/link': Link,
    'formats/list': DirectedListItem,
    'formats/strike': Strike,
    'formats/underline': Underline,
    'modules/clipboard': NoteClipboard,
    'modules/table': Table,
  },
  true,
);

/** Creates a note editor in the element. Pasted formats that aren't registered above are dropped. */
export function createNoteQuill(element: HTMLElement): Quill {
  const editor = new Quill(element, {
    readOnly: true,
    modules: {
      history: { delay: UNDO_PAUSE_MS, maxStack: UNDO_STEPS, userOnly: true },
      table: true,
      keyboard: noteKeyboard,
      // Turns off Quill's own upload, because `installPastedImageUpload` handles images.
      uploader: { mimetypes: [] },
    },
  });
  editor.root.addEventListener('mousedown', leaveSelection);
  editor.root.addEventListener('mouseup', selectByMouse);
  // Selects a clicked image. The browser would leave the cursor where it was, and Backspace would delete a letter there.
  editor.root.addEventListener('click', ({ target }) => {
    const image = target instanceof HTMLImageElement ? editor.scroll.find(target) : null;
    if (image) editor.setSelection(editor.getIndex(image), 1, 'user');
  });
  endUndoStepOnMove(editor);
  // Without this, undoing a format would also remove the letters that were typed right before it.
  addBindingFirst(editor, { key: ['b', 'i', 'u'], shortKey: true }, () => {
    editor.history.cutoff();
    return true;
  });
  // Enter in an empty item of a list in a list moves the item up one level. Quill would end the whole list.
  const emptyItem = { key: 'Enter', collapsed: true, empty: true, format: { list: true, indent: true } };
  addBindingFirst(editor, emptyItem, () => {
    editor.format('indent', '-1', 'user');
    return false;
  });
  // Backspace in a new heading, quote or code changes it back to text, as in lists. With Quill, typing "# " by mistake and
  // pressing Backspace would delete the line.
  const kinds = { header: false, blockquote: false, 'code-block': false };
  const newLine = { key: 'Backspace', collapsed: true, empty: true, format: Object.keys(kinds) };
  addBindingFirst(editor, newLine, ({ index }, { format }) => {
    const above = index > 0 ? editor.getFormat(index - 1) : {};
    if ((format.blockquote && above.blockquote) || (format['code-block'] && above['code-block'])) return true;
    editor.formatLine(index, 1, kinds, 'user');
    return false;
  });
  // Enter at the start of a ticked item adds an open item above it. Quill would tick the new item instead of the old one.
  const ticked = { key: 'Enter', collapsed: true, empty: false, offset: 0, format: { list: 'checked' } };
  addBindingFirst(editor, ticked, ({ index }, { line }) => {
    editor.insertText(index, '\n', { ...line.formats(), list: 'unchecked' }, 'user');
    editor.setSelection(index + 1, 0, 'silent');
    return false;
  });
  // A space behind pasted code leaves the code. Otherwise, all further words would be code, and no button could change this.
  addBindingFirst(editor, { key: ' ', collapsed: true, format: ['code'] }, ({ index }) => {
    if (editor.getFormat(index, 1).code) return true;
    editor.insertText(index, ' ', 'code', false, 'user');
    editor.setSelection(index + 1, 0, 'silent');
    return false;
  });
  installPasteRules(editor);
  installTypingOver(editor);
  installTableKeys(editor);
  installUnsupportedParts(editor);
  return editor;
}
