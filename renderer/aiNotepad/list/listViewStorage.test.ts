// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { broadcastNoteEvent, listenForNoteEvents } from '../noteEvents';
import { defaultListView, readListView, saveListView } from './listViewStorage';

test('restores the filter, search and order of the list for the same user, but drops invalid values', () => {
  const view = { selection: { kind: 'notebook', id: 4 }, query: 'plan', sort: 'title', openNoteId: 9 } as const;
  saveListView(7, view);
  // Saved with the number 7 and read with the text "7": both forms of the ID must lead to the same
  // entry.
  expect(readListView('7')).toEqual(view);
  expect([readListView(8), readListView(null)]).toEqual([null, null]);
  // Each value is checked separately. A blank notebook ID and a search of 201 characters fall back
  // to their defaults, while the order and the open note are kept.
  saveListView(7, { ...view, selection: { kind: 'notebook', id: ' ' }, query: 'x'.repeat(201) });
  expect(readListView(7)).toEqual({ ...view, selection: defaultListView.selection, query: '' });
});

test('a window tells the other windows about changed notes, but ignores its own messages', async () => {
  const hear = vi.fn();
  // A channel doesn't receive its own messages, but a second one with the same name does, even in
  // the same window. So this one can play the other window.
  const other = new BroadcastChannel('dadizi-notepad-notes');
  const heardThere = vi.fn();
  other.onmessage = ({ data }) => heardThere(data);
  // Nobody listens in this window yet, so this message isn't sent: `heardThere` gets only the
  // later one.
  broadcastNoteEvent('note-changed', 1);
  expect([listenForNoteEvents(hear), listenForNoteEvents(hear)]).toEqual([true, false]);
  broadcastNoteEvent('note-deleted', 5);
  // An ID that isn't text and an unknown type are ignored. The valid message comes last, so the
  // other two have already been handled when it is heard.
  other.postMessage({ type: 'note-changed', id: 6, from: 'x' });
  other.postMessage({ type: 'note-opened', id: '6', from: 'x' });
  other.postMessage({ type: 'note-changed', id: '6', from: 'x' });
  await vi.waitFor(() => expect(hear).toHaveBeenCalledOnce());
  expect(hear).toHaveBeenCalledWith({ type: 'note-changed', id: '6', from: 'x' });
  expect(heardThere).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ type: 'note-deleted', id: '5' }));
  other.close();
});
