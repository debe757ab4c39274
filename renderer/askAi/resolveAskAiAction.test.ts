// @vitest-environment jsdom
import { beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { addMessages } from '../conversation/store/messageUpdates';
import { store } from '../foundation/store/store';
import * as toasts from '../foundation/utils/showToast';
import { aMessage } from '../server/chatAdapters/testRecords';
import { transactions } from '../server/transactions';
import { cancelAskAiActionAsync, confirmAskAiActionAsync } from './resolveAskAiActionAsync';

/**
 * Builds the part of a server reply that describes the action. The same shape is used for a
 * successful reply and for a rejected one.
 */
const payload = (status: string) => ({ action_request: { id: 'r1', kind: 'generic', status } });
const decision = { actionRequestId: 'r1', messageId: 'm1' };
const affordances = () => store.getState().messages.byId.get('m1')?.aiAffordances;
let send: MockInstance<typeof transactions.postRequest>;
let toast: MockInstance<typeof toasts.showToast>;

beforeEach(() => {
  // The spy has no default reply, so each test has to queue one for every request that it expects
  // to be sent.
  send = vi.spyOn(transactions, 'postRequest');
  toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The message starts with a provenance, so that a test can notice if the outcome replaces the
  // existing affordances instead of being added to them.
  store.dispatch(addMessages({ m1: aMessage({ id: 'm1', aiAffordances: { provenance: 'summary' } }) }));
});

it('shows whether a proposed action was carried out, even if another user has decided about it first', async () => {
  send.mockResolvedValueOnce(payload('confirmed'));
  await store.dispatch(confirmAskAiActionAsync(decision));
  expect(send.mock.lastCall?.[0]).toBe('/api/v1/chat/ask_ai/actions/r1/confirm');
  expect(affordances()).toMatchObject({ provenance: 'summary', actionRequest: { status: 'confirmed' } });
  // The request fails, but the error contains the action with its final status. This has to count
  // as an outcome: the message changes to "cancelled" and no error is shown.
  send.mockRejectedValueOnce({ error: 'settled', ...payload('cancelled') });
  await store.dispatch(cancelAskAiActionAsync(decision));
  expect(affordances()?.actionRequest?.status).toBe('cancelled');
  expect(toast).not.toHaveBeenCalled();
});

it('shows an error when the confirmation of an action can’t be sent', async () => {
  send.mockRejectedValueOnce({ error: 'forbidden' });
  await store.dispatch(confirmAskAiActionAsync(decision));
  // Without an action in the error, there is no outcome to show. The message must stay without an
  // action request, and the user gets the toast.
  expect([toast.mock.lastCall?.[0], affordances()?.actionRequest]).toEqual(['ask_ai_action_failed', undefined]);
});

it('while the confirmation of an action is being sent, marks the action as busy and ignores a cancellation', async () => {
  const isBusy = () => store.getState().askAi.resolvingActionIds.r1 === true;
  // Forgets calls from earlier tests, since the number of requests is compared with 1 below.
  send.mockClear();
  // Only a placeholder. The promise runs its callback immediately, so `settle` is already the real
  // resolver when the request is sent.
  let settle = (_response: unknown) => {};
  const response = new Promise((resolve) => {
    settle = resolve;
  });
  send.mockReturnValueOnce(response as never);
  const first = store.dispatch(confirmAskAiActionAsync(decision));
  // This can be awaited while the confirmation is still pending, because the thunk returns early
  // for a busy action and sends nothing.
  await store.dispatch(cancelAskAiActionAsync(decision));
  expect([isBusy(), send.mock.calls.length]).toEqual([true, 1]);
  settle(payload('confirmed'));
  await first;
  expect([isBusy(), affordances()?.actionRequest?.status]).toEqual([false, 'confirmed']);
});
