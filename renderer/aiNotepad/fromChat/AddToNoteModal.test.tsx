// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { AddToNoteModal } from './AddToNoteModal';

// "Trip" and "Fair" are the only texts the device has. The query "tent" is in neither title, so
// "Fair" can appear only through the server's answer.
test('also shows notes that only the server can find, because their text is not on this device', async () => {
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  const notes = [aNote(5, { title: 'Trip' }), aNote(6, { title: 'Fair' })];
  // Without a query the server lists both notes. With one it returns just "Fair", whatever the
  // words are.
  vi.spyOn(service, 'listMeetings').mockImplementation(
    async (_token, { q } = {}) => ({ meetings: q ? notes.slice(1) : notes }) as never,
  );
  await pageForTest()(<AddToNoteModal source={{ text: 'Hi', authorName: 'Ann' }} onClose={() => {}} />);
  const titles = () => [...document.querySelectorAll('[data-arrow-row]')].map((row) => row.textContent);
  const type = (text: string) =>
    act(async () => {
      const field = document.querySelector('[role="dialog"] input') as HTMLInputElement;
      // React remembers the last value set through the element itself and ignores an `input` event
      // that brings no change. The setter of the prototype bypasses that memory, so `onChange`
      // runs.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
      field.dispatchEvent(new Event('input', { bubbles: true }));
    });
  await vi.waitFor(() => expect(titles()).toEqual(['Trip', 'Fair']));
  await type('t');
  expect(titles()).toEqual(['Trip']);
  await type('tent');
  await vi.waitFor(() => expect(titles()).toEqual(['Fair']));
});
