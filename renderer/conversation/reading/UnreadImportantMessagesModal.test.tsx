// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { UnreadImportantMessagesModal } from './UnreadImportantMessagesModal';
import { unreadImportantMessagesActions as actions } from './unreadImportantMessagesActions';
import { unreadImportantTypes as types } from './unreadImportantTypes';

it('shows that a message is being confirmed, and lets the user try again after an error', async () => {
  let respond = () => {};
  // Opening the dialog dispatches this fetch. An empty thunk leaves the message that the test puts
  // into the store untouched.
  vi.spyOn(actions, 'fetchAsync').mockReturnValue(async () => {});
  // `respond` receives the promise's resolver only when the button is clicked, so the test decides
  // when the request ends.
  vi.spyOn(actions, 'acknowledgeOneAsync').mockReturnValue(() => new Promise<void>((resolve) => (respond = resolve)));
  store.dispatch({ type: types.TOGGLE, toggle: true });
  store.dispatch({ type: types.SET_MESSAGES, messages: [{ id: 5, userId: 7, body: 'Gate B is closed' }] });
  await pageForTest()(<UnreadImportantMessagesModal />);
  const button = document.querySelector('li button') as HTMLButtonElement;
  await act(async () => button.click());
  expect(button.disabled).toBe(true);
  // The mock doesn't remove the message from the store, just as after a failed request. The row
  // therefore stays, and its button must work again.
  await act(async () => respond());
  expect(button.disabled).toBe(false);
});
