// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { store } from '../foundation/store/store';
import { openEditMessageModal } from './editMessageModal';

it('continues to edit a message when the server replaces its temporary ID', () => {
  const { dispatch, getState } = store;
  const replace = (oldMessageId: string, newMessageId: string) =>
    dispatch({ type: 'MESSAGE_PANEL_REPLACE_MESSAGE_ID', oldMessageId, newMessageId });
  dispatch(openEditMessageModal({ id: 'pending_1' } as never));
  // The ID of another message is replaced first, which must leave the edited one alone.
  replace('pending_2', '5_2');
  replace('pending_1', '5_1');
  // The new ID is followed, while firstId keeps the one with which editing began.
  expect(getState().modals.editMessageModal.editMessageData).toEqual({ id: '5_1', firstId: 'pending_1' });
});
