// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { reactionsModalActions } from '../../modals/reactionsModal';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { addMessages, updateMessage } from '../store/messageUpdates';
import { ReactionsModalContainer } from './ReactionsModalContainer';

// Covers the effect that closes a dialog with nothing left to show. User 9's 👍 is the only
// reaction, so the update to an empty list removes the last one.
it('closes the dialog when the last reaction is removed', async () => {
  const isOpen = () => store.getState().modals.reactionsModal.isOpenReactionsModal;
  store.dispatch(addMessages({ m1: aMessage({ id: 'm1', reactions: [{ key: '👍', user_ids: [9] }] }) }));
  store.dispatch(reactionsModalActions.opened({ messageId: 'm1', tab: '👍' }));
  await pageForTest()(<ReactionsModalContainer />);
  // Makes sure that mounting alone doesn't close the dialog, which would let the last check pass
  // for the wrong reason.
  expect(isOpen()).toBe(true);
  // The act call lets the effect that dispatches the closing action run before the state is read.
  await act(async () => store.dispatch(updateMessage({ id: 'm1', reactions: [] })));
  expect(isOpen()).toBe(false);
});
