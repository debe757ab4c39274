// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { openIncomingWebhooks } from '../../conversation/panel/header/openIncomingWebhooks';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { transactions } from '../../server/transactions';
import { IncomingWebhooksContainer } from './IncomingWebhooksContainer';
import { addIncomingWebhookAsync } from './incomingWebhooks';

it('the webhook dialog can’t be closed with Escape while a webhook is being added or its address is shown', async () => {
  const { dispatch, getState } = store;
  dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
  vi.spyOn(transactions, 'getRequest').mockResolvedValue({ webhooks: [], can_add: true });
  // Only a placeholder. The promise's executor runs at once and puts the real resolver here, so
  // the test decides when the server answers.
  let respond = (_made: object) => {};
  vi.spyOn(transactions, 'postRequest').mockReturnValue(
    new Promise((resolve) => {
      respond = resolve;
    }) as never,
  );
  await dispatch(openIncomingWebhooks({ chatId: 'G5', roomId: 5, name: '#general' }));
  await pageForTest()(<IncomingWebhooksContainer />);
  const press = () => act(async () => void window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  // The thunk's result isn't awaited, because it stays pending until respond is called. The first
  // Escape therefore arrives while adding is true.
  await act(async () => void dispatch(addIncomingWebhookAsync('Build')));
  await press();
  await act(async () => respond({ webhook: { id: 4, name: 'Build' }, url: 'https://secret' }));
  // By now adding is false and created holds the address, so this press tests the other condition
  // of closeOnEscape.
  await press();
  // Closing would have reset open and created to null, so finding both still set shows that
  // neither press closed the dialog.
  expect(getState().incomingWebhooks).toMatchObject({ open: { roomId: 5 }, created: { url: 'https://secret' } });
});
