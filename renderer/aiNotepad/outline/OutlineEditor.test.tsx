// @vitest-environment jsdom
import Quill, { Range as TextRange } from 'quill/core';
import { expect, test } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { OutlineEditor } from './OutlineEditor';
import { linesFromEditorDocument, lineText, type OutlineLine } from './outlineLines';

// Nothing is laid out here.
Range.prototype.getBoundingClientRect = () => new DOMRect();

const lines = ['One', 'Two'].map(
  (text): OutlineLine => ({ id: text, kind: 'bullet', depth: 0, runs: [{ text }], source: 'ai' }),
);

async function openEditor(shown = lines): Promise<Quill> {
  const known = new Map(shown.map((line) => [line.id, { text: lineText(line) }]));
  await pageForTest()(
    <OutlineEditor lines={shown} seedKey="1" canEdit known={known} ariaLabel="Notes" onChange={() => {}} />,
  );
  return Quill.find([...document.querySelectorAll('.ql-container')].at(-1) as Element) as Quill;
}

const press = (editor: Quill, key: string) =>
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

test.each<[string, (editor: Quill) => void]>([
  ['Enter behind its words', (editor) => press(editor, 'Enter')],
  ['lines pasted behind its words', ({ clipboard }) => clipboard.onPaste(new TextRange(3), { text: 'x\ny' })],
])('an undo of %s leaves a line its block', async (_name, edit) => {
  const editor = await openEditor();
  editor.setSelection(3, 0);
  edit(editor);
  expect(editor.getLines()).toHaveLength(3);
  editor.history.undo();
  expect(linesFromEditorDocument(editor.getContents())).toEqual(lines);
});

test.each<[string, string, (editor: Quill) => void]>([
  ['Backspace', 'O', (editor) => press(editor, 'Backspace')],
  ['a paste', 'Ox', ({ clipboard }) => clipboard.onPaste(new TextRange(1, 9), { text: 'x' })],
])('%s over a line that can’t be changed leaves it and the next their blocks', async (_name, first, edit) => {
  const table: OutlineLine = { ...lines[0], id: 'table', runs: [{ text: 'Table' }], isLocked: true } as OutlineLine;
  const editor = await openEditor([lines[0], table, { ...lines[1], kind: 'paragraph' }] as OutlineLine[]);
  editor.setSelection(1, 9);
  edit(editor);
  const left = linesFromEditorDocument(editor.getContents()).map((line) => [line.id, line.kind, lineText(line)]);
  expect(left).toEqual([
    ['One', 'bullet', first],
    ['table', 'bullet', 'Table'],
    ['Two', 'paragraph', 'Two'],
  ]);
});

test('a sign at the beginning of a line stays, unless it makes a heading', async () => {
  const editor = await openEditor();
  const typed = ['>', '```', '##'].map((sign) => {
    editor.setContents([{ insert: `${sign}20,000\n` }]);
    editor.setSelection(sign.length, 0);
    // The browser types the space, unless it has become something else.
    return [press(editor, ' '), editor.getText()];
  });
  expect(typed).toEqual([
    [true, '>20,000\n'],
    [true, '```20,000\n'],
    [false, '20,000\n'],
  ]);
});
