// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { redirectKey } from '../../foundation/inputGuard/writing';
import { store } from '../../foundation/store/store';
import { aiNotepadService } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { fileQuickNote } from './fileQuickNote';

it('while a quick note opens in the notepad, typed words don’t go to the text that had the focus before', async () => {
  await signInToNotes();
  // Saving never ends, so no note opens during the test, and only the handling of the focus at the
  // start is observed.
  vi.spyOn(aiNotepadService, 'createQuickNote').mockReturnValue(new Promise(() => {}));
  const message = document.body.appendChild(document.createElement('textarea'));
  const file = (id: string, open: boolean, createdAt = new Date().toISOString()) =>
    void store.dispatch(fileQuickNote({ id, title: 'Idea', body: '', open, createdAt }, { available: true }));
  message.focus();
  file('closed-note', false);
  expect(document.activeElement).toBe(message);
  // The app tries again to save an earlier note while the user is typing a message.
  file('retried-note', true, new Date(Date.now() - 30_000).toISOString());
  // The note is 30 seconds old, more than the 10 seconds in which the user is taken to be waiting
  // for it.
  expect(document.activeElement).toBe(message);
  file('opened-note', true);
  // No waiting is needed, because the thunk removes the focus before its first `await`.
  expect(document.activeElement).toBe(document.body);
});

it('leaves a saved quick note closed if the user is typing a message by now', async () => {
  await signInToNotes();
  vi.spyOn(aiNotepadService, 'createQuickNote').mockResolvedValue({ id: 5, title: 'Idea' });
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const message = document.body.appendChild(document.createElement('textarea'));
  const filing = store.dispatch(
    fileQuickNote({ id: 'late-note', title: 'Idea', body: '', open: true }, { available: true }),
  );
  // The message gets the focus only after the filing has started, which would have taken it away.
  message.focus();
  // The focus alone isn't typing; the key press makes the user count as writing when the save
  // ends.
  redirectKey(new KeyboardEvent('keydown', { key: 'H' }));
  expect(await filing).toMatchObject({ ok: true });
  // The note was saved, as `ok` shows, but it must not replace what the user is doing.
  expect(store.getState().aiNotepad.selectedMeetingId).toBeNull();
});
