// @vitest-environment jsdom
import Quill, { Range as TextRange } from 'quill/core';
import { expect, test } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { OutlineEditor } from './OutlineEditor';
import { linesFromEditorDocument, lineText, type OutlineLine } from './outlineLines';

// The editor calls this function, which jsdom doesn't have.
Range.prototype.getBoundingClientRect = () => new DOMRect();

/**
 * Each ID equals the line's first text, so a test can tell which line a changed text came from.
 * With the line breaks, `One` starts at index 0, `Two` at 4 and `Six` at 8, and the selections
 * below count on this.
 */
const lines = ['One', 'Two', 'Six'].map(
  (text): OutlineLine => ({ id: text, kind: 'bullet', depth: 0, runs: [{ text }], source: 'ai' }),
);

/**
 * Treats all the shown lines as known. It takes the last editor on the page, so that one drawn
 * earlier isn't picked by mistake.
 */
async function openEditor(shown = lines): Promise<Quill> {
  const known = new Map(shown.map((line) => [line.id, { text: lineText(line) }]));
  await pageForTest()(
    <OutlineEditor lines={shown} seedKey="1" canEdit known={known} ariaLabel="Notes" onChange={() => {}} />,
  );
  return Quill.find([...document.querySelectorAll('.ql-container')].at(-1) as Element) as Quill;
}

/**
 * jsdom doesn't edit text in response to a key, so any change comes from the editor's own
 * handlers. The event has to be cancelable, or the result couldn't show that a handler took the
 * key.
 */
const press = (editor: Quill, key: string, shiftKey = false) =>
  editor.root.dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true }));

/** Types a letter with a `beforeinput` event, as the browser does. */
function type(editor: Quill, data: string): void {
  // The range to replace is the current selection, so a test has to set one before it calls
  // `type`.
  const getTargetRanges = () => [document.getSelection()?.getRangeAt(0)];
  const event = new Event('beforeinput', { bubbles: true, cancelable: true });
  editor.root.dispatchEvent(Object.assign(event, { inputType: 'insertText', data, getTargetRanges }));
}

// Each expected entry is a line's ID followed by its text. The selection [2, 3] covers the `e`,
// the line break and the `T`, so Enter leaves `On` and `wo` under their old IDs. The selection [0,
// 8] covers two whole lines with their breaks, so the typed letter lands in `Six`.
test.each<[string, [index: number, length: number], (editor: Quill) => void, string[]]>([
  ['Enter at the end of a line', [3, 0], (editor) => press(editor, 'Enter'), ['One One', 'new ', 'Two Two', 'Six Six']],
  [
    'Enter over a selection that ends in the next line',
    [2, 3],
    (editor) => press(editor, 'Enter'),
    ['One On', 'Two wo', 'Six Six'],
  ],
  [
    'lines pasted at the end of a line',
    [3, 0],
    ({ clipboard }) => clipboard.onPaste(new TextRange(3), { text: 'x\ny' }),
    ['One Onex', 'new y', 'Two Two', 'Six Six'],
  ],
  ['a letter typed over whole lines', [0, 8], (editor) => type(editor, 'x'), ['Six xSix']],
  [
    'Backspace until a line is joined to the one above',
    [4, 0],
    (editor) => {
      // The first press must not join the lines yet. If it did, the second would delete the `e` of
      // `One` and leave `OnTwo`.
      for (let time = 0; time < 2; time += 1) press(editor, 'Backspace');
    },
    ['One OneTwo', 'Six Six'],
  ],
  ['Delete at the end of a line', [3, 0], (editor) => press(editor, 'Delete'), ['One OneTwo', 'Six Six']],
])('lines keep their IDs after %s and after undo', async (_name, [index, length], edit, after) => {
  const editor = await openEditor();
  editor.setSelection(index, length);
  edit(editor);
  const left = linesFromEditorDocument(editor.getContents());
  // The ID of an added line can't be known in advance, so any ID that isn't in `lines` is written
  // as `new`.
  const nameOf = ({ id }: OutlineLine) => (lines.some((line) => line.id === id) ? id : 'new');
  expect(left.map((line) => `${nameOf(line)} ${lineText(line)}`)).toEqual(after);
  editor.history.undo();
  expect(linesFromEditorDocument(editor.getContents())).toEqual(lines);
});

// The selection starts at 1 and is 9 long, so it covers `ne`, a line break, and `Table` with its
// break. Only `ne` may disappear, which leaves `O`, or `Ox` after the paste. Because `Two` is a
// paragraph and the others are bullets, the result also shows whether a line has taken on its
// neighbour's kind.
test.each<[string, string, (editor: Quill) => void]>([
  ['Backspace', 'O', (editor) => press(editor, 'Backspace')],
  ['a paste', 'Ox', ({ clipboard }) => clipboard.onPaste(new TextRange(1, 9), { text: 'x' })],
])('%s does not delete a read-only line in the selection', async (_name, first, edit) => {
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

test('a bullet can be indented only once', async () => {
  const editor = await openEditor();
  editor.setSelection(0, 0);
  // Presses Tab twice and then Shift+Tab. The second Tab leaves the indent at 1, and Shift+Tab
  // removes the format altogether, so it is undefined and not 0.
  const depths = [false, false, true].map((shiftKey) => {
    press(editor, 'Tab', shiftKey);
    return editor.getFormat(0).indent;
  });
  expect(depths).toEqual([1, 1, undefined]);
});

test('Enter in an empty bullet ends the list, although the bullets are indented', async () => {
  const editor = await openEditor([{ id: 'a', kind: 'bullet', depth: 1, runs: [{ text: '' }], source: 'ai' }]);
  editor.setSelection(0, 0);
  // One press has to remove both the list and the indent, not just one level.
  press(editor, 'Enter');
  const { list, indent } = editor.getFormat(0);
  expect([list, indent]).toEqual([undefined, undefined]);
});

test('typing "## " makes a heading, but the Markdown signs for quotes and code stay text', async () => {
  const editor = await openEditor();
  const typed = ['>', '```', '##'].map((sign) => {
    // Replaces the whole text for each sign, so the cases don't affect each other. The cursor then
    // goes between the sign and the number.
    editor.setContents([{ insert: `${sign}20,000\n` }]);
    editor.setSelection(sign.length, 0);
    // `press` returns true when the browser types the space, and false when the editor has made a heading.
    return [press(editor, ' '), editor.getText()];
  });
  // Since jsdom doesn't insert the space, the text stays as it was where the editor leaves the key
  // alone.
  expect(typed).toEqual([
    [true, '>20,000\n'],
    [true, '```20,000\n'],
    [false, '20,000\n'],
  ]);
});

test('undo reverts a rewrite by the AI, and then what the user typed before it', async () => {
  const show = pageForTest();
  // Later calls update the same editor, whose history therefore survives. The new `seedKey` makes
  // it take over the new lines, and `canUndoSeed` lets the user undo that.
  const draw = (shown: OutlineLine[], seedKey: string) => {
    const known = new Map(shown.map((line) => [line.id, { text: lineText(line) }]));
    const fixed = { seedKey, known, canUndoSeed: true, canEdit: true, ariaLabel: 'Notes', onChange: () => {} };
    return show(<OutlineEditor lines={shown} {...fixed} />);
  };
  await draw(lines, '1');
  const editor = Quill.find([...document.querySelectorAll('.ql-container')].at(-1) as Element) as Quill;
  editor.insertText(3, ' more', 'user');
  // Index 8 is the end of `One more`. The first undo has to bring back this cursor along with the
  // text.
  editor.setSelection(8, 0, 'user');
  const typed = linesFromEditorDocument(editor.getContents());
  // Reuses the first two IDs and leaves out the third line, so undo has to restore a whole line as
  // well as the wording.
  const rewritten = ['Short', 'Shorter'].map((text, at) => ({ ...(lines[at] as OutlineLine), runs: [{ text }] }));
  await draw(rewritten, '2');
  expect(editor.getText()).toBe('Short\nShorter\n');
  editor.history.undo();
  expect(linesFromEditorDocument(editor.getContents())).toEqual(typed);
  expect(editor.getSelection()?.index).toBe(8);
  editor.history.undo();
  expect(linesFromEditorDocument(editor.getContents())).toEqual(lines);
});

test('undo reverts only the change in the last line, even if the user has just typed in another one', async () => {
  const editor = await openEditor();
  editor.insertText(3, ' more', 'user');
  // Quill merges changes made in quick succession into one undo step. Moving to another line has
  // to end that step, or undo would remove ` more` too.
  press(editor, 'ArrowDown');
  // `One more` and its break take up 9 characters, so 12 is the end of `Two`.
  editor.insertText(12, ' too', 'user');
  editor.history.undo();
  expect(editor.getText()).toBe('One more\nTwo\nSix\n');
});

test.each([true, false])(
  'when the connection is lost, the text stays editable only while the user is writing: %s',
  async (isWriting) => {
    const show = pageForTest();
    const draw = (isOffline: boolean) => {
      const fixed = { lines, seedKey: '1', ariaLabel: 'Notes', onChange: () => {} };
      return show(<OutlineEditor {...fixed} canEdit={!isOffline} isOffline={isOffline} />);
    };
    await draw(false);
    const editor = Quill.find([...document.querySelectorAll('.ql-container')].at(-1) as Element) as Quill;
    // The selection puts the cursor in the text, which counts as writing. `canEdit` turns false in
    // both cases, so this alone makes the difference.
    if (isWriting) editor.setSelection(3, 0);
    await draw(true);
    expect(editor.isEnabled()).toBe(isWriting);
  },
);

test('when a colleague moves the line with the cursor up, the cursor does not become a selection', async () => {
  const draw = pageForTest();
  const show = (seedKey: string, shown: OutlineLine[]) =>
    draw(<OutlineEditor lines={shown} seedKey={seedKey} canEdit ariaLabel="Notes" onChange={() => {}} />);
  await show('1', lines);
  const editor = Quill.find([...document.querySelectorAll('.ql-container')].at(-1) as Element) as Quill;
  editor.focus();
  // The cursor is at 11, the end of `Six`. Once that line is first, its end is at 3, and the
  // cursor has to be there with length 0 instead of stretching over the moved text.
  editor.setSelection('One\nTwo\nSix'.length, 0);
  const [one, two, six] = lines as [OutlineLine, OutlineLine, OutlineLine];
  await show('2', [six, one, two]);
  expect(editor.getSelection()).toEqual({ index: 'Six'.length, length: 0 });
});
