// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { createNoteQuill } from './createNoteQuill';
import { NoteEditorToolbar } from './NoteEditorToolbar';

it('disables lists and headings in a table, because their text would leave the table', async () => {
  const state = { canUndo: true, canRedo: true, isInTitle: false, selection: null };
  const editor = createNoteQuill(document.createElement('div'));
  const draw = pageForTest();
  const disabled = async (formats: Record<string, unknown>) => {
    await draw(
      <NoteEditorToolbar visible editor={editor} state={{ ...state, formats }} onImages={() => {}} onLink={() => {}} />,
    );
    return [...document.querySelectorAll(':disabled')].map((control) => control.getAttribute('aria-label'));
  };
  expect(await disabled({})).toEqual([]);
  expect(await disabled({ table: 'row-1' })).toEqual(['Text style', 'Bulleted list', 'Numbered list', 'Checklist']);
});
