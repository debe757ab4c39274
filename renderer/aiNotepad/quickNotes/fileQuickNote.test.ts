// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { aiNotepadService } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { fileQuickNote } from './fileQuickNote';

it('while a quick note opens in the notepad, typed words don’t go to the text that had the focus before', async () => {
  await signInToNotes();
  vi.spyOn(aiNotepadService, 'createQuickNote').mockReturnValue(new Promise(() => {}));
  const message = document.body.appendChild(document.createElement('textarea'));
  const file = (id: string, open: boolean) =>
    void store.dispatch(fileQuickNote({ id, title: 'Idea', body: '', open }, { available: true }));
  message.focus();
  file('closed-note', false);
  expect(document.activeElement).toBe(message);
  file('opened-note', true);
  expect(document.activeElement).toBe(document.body);
});
