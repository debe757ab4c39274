// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { createNoteQuill } from './createNoteQuill';
import { NoteEditorToolbar } from './NoteEditorToolbar';

/**
 * Leaves out `formats`, so that each test adds its own. Undo and redo are possible here, so
 * neither button shows up among the disabled controls in the table test.
 */
const state = { canUndo: true, canRedo: true, isInTitle: false, selection: null };

it('a double click on "Bulleted list" starts a list, instead of ending it again', async () => {
  const editor = createNoteQuill(document.body.appendChild(document.createElement('div')));
  // `createNoteQuill` creates the editor read-only, and Quill ignores user changes until it is
  // enabled.
  editor.enable();
  await pageForTest()(
    <NoteEditorToolbar
      visible
      editor={editor}
      state={{ ...state, formats: {} }}
      onImages={() => {}}
      onLink={() => {}}
    />,
  );
  // A browser numbers the clicks of a double click 1 and 2 in `detail`. If the second click
  // toggled the format too, the list would be gone again.
  for (const detail of [1, 2]) {
    const click = new MouseEvent('click', { bubbles: true, detail });
    await act(async () => document.querySelector('[aria-label="Bulleted list"]')?.dispatchEvent(click));
  }
  expect(editor.getFormat()).toMatchObject({ list: 'bullet' });
});

it('disables lists and headings in a table, because their text would leave the table', async () => {
  const editor = createNoteQuill(document.createElement('div'));
  const draw = pageForTest();
  const disabled = async (formats: Record<string, unknown>) => {
    await draw(
      <NoteEditorToolbar visible editor={editor} state={{ ...state, formats }} onImages={() => {}} onLink={() => {}} />,
    );
    // Returns the labels in page order, so the expected list below must have the same order, with
    // the style menu first.
    return [...document.querySelectorAll(':disabled')].map((control) => control.getAttribute('aria-label'));
  };
  expect(await disabled({})).toEqual([]);
  expect(await disabled({ table: 'row-1' })).toEqual(['Text style', 'Bulleted list', 'Numbered list', 'Checklist']);
});
