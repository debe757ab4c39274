// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { openIncomingWebhooks } from '../../conversation/panel/header/openIncomingWebhooks';
import { store } from '../../foundation/store/store';
import { transactions } from '../../server/transactions';
import {
  addIncomingWebhookAsync,
  closeIncomingWebhooks,
  loadIncomingWebhooksAsync,
  revokeIncomingWebhookAsync,
} from './incomingWebhooks';

const { dispatch, getState } = store;
/**
 * Called before each test, so that the spies can be given new answers there.
 */
const spies = () => ({
  get: vi.spyOn(transactions, 'getRequest'),
  post: vi.spyOn(transactions, 'postRequest'),
  remove: vi.spyOn(transactions, 'deleteRequest'),
});
/**
 * The empty object only gives the three variables their types. They hold no spies until beforeEach
 * has run.
 */
let { get, post, remove } = {} as ReturnType<typeof spies>;
const dialog = () => getState().incomingWebhooks;
/**
 * The id is text here while the tests expect the number 3, so the conversion of the server's
 * values is tested too.
 */
const build = { id: '3', name: 'Build', url_hint: '…9f', created_at: '2026-12-01T08:00:00Z' };
const open = () => dispatch(openIncomingWebhooks({ chatId: 'G5', roomId: 5, name: '#general' }));
const refusal = (code: string) => ({ status: 422, error: { code, message: 'No.' } });

// Each test starts with the dialog open for room 5 and webhook 3 loaded. The order matters: the
// answer must be set before the dialog opens, since opening it loads the list.
beforeEach(async () => {
  ({ get, post, remove } = spies());
  dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
  get.mockResolvedValue({ webhooks: [build] });
  await open();
});

// The answer contains neither flag. A missing enabled flag counts as true, but a missing can_add
// counts as false.
it('loads the webhooks, and allows adding one only if the server says so', async () => {
  const row = { id: 3, name: 'Build', urlHint: '…9f', createdByName: null, lastUsedAt: null };
  expect(dialog()).toMatchObject({ status: 'ready', enabled: true, canAdd: false, webhooks: [row] });
  get.mockRejectedValue(refusal('forbidden'));
  // Opening starts from the initial state, so webhook 3 from the earlier load must not remain
  // beside the error.
  await open();
  expect(dialog()).toMatchObject({ status: 'failed', loadError: 'chat_webhooks_forbidden', webhooks: [] });
});

it('adds a webhook without the extra spaces in its name, and shows the webhook’s address until the dialog closes', async () => {
  // Nothing is left of this name once its spaces are collapsed, so it counts as missing.
  expect(await dispatch(addIncomingWebhookAsync(' \t '))).toBe(false);
  expect(dialog().addError).toBe('chat_webhooks_name_needed');
  expect(await dispatch(addIncomingWebhookAsync('x'.repeat(81)))).toBe(false);
  // 81 characters are one too many. The call count of 0 covers both bad names: they were refused
  // before a request was made.
  expect([dialog().addError, post.mock.calls.length]).toEqual(['chat_webhooks_name_long', 0]);
  post.mockResolvedValue({ webhook: { id: 4, name: 'Prod alerts' }, url: 'https://secret' });
  expect(await dispatch(addIncomingWebhookAsync(' Prod \t alerts '))).toBe(true);
  // The outer spaces are gone, and the space, tab and space between the words have become one
  // space.
  expect(post.mock.calls[0]?.[1]).toEqual({ name: 'Prod alerts' });
  // The new webhook is put before the older one without loading the list again.
  expect(dialog()).toMatchObject({ created: { url: 'https://secret' }, webhooks: [{ id: 4 }, { id: 3 }] });
  dispatch(closeIncomingWebhooks());
  await open();
  expect(dialog().created).toBeNull();
});

// The dialog is reopened for the same room, so comparing rooms wouldn't notice the change. Only
// the generation number tells that the answer belongs to the earlier dialog.
it('does not show a new webhook if the dialog was closed and opened again before the response arrived', async () => {
  post.mockImplementation(async () => {
    dispatch(closeIncomingWebhooks());
    await open();
    return { webhook: { id: 4, name: 'Late' }, url: 'https://secret' };
  });
  expect(await dispatch(addIncomingWebhookAsync('Late'))).toBe(false);
  expect(dialog()).toMatchObject({ created: null, adding: false, webhooks: [{ id: 3 }] });
});

it('revoking a webhook succeeds if somebody else has already done so', async () => {
  // This code has no message of its own, so the general one is expected and the webhook stays in
  // the list.
  remove.mockRejectedValueOnce(refusal('other'));
  expect(await dispatch(revokeIncomingWebhookAsync(3))).toBe(false);
  expect(dialog()).toMatchObject({ revokeError: 'chat_webhooks_failed', revokingId: null, webhooks: [{ id: 3 }] });
  remove.mockRejectedValueOnce(refusal('webhook_not_found'));
  expect(await dispatch(revokeIncomingWebhookAsync(3))).toBe(true);
  expect(dialog()).toMatchObject({ revokeError: null, webhooks: [] });
});

// The failed request leaves open whether the webhook was deleted, so the list is asked. At first
// it still contains webhook 3, which means failure. Once it is empty, the same error leads to
// success.
it('after a lost response, checks whether the webhook was revoked', async () => {
  remove.mockRejectedValue(new Error('Failed to fetch'));
  expect(await dispatch(revokeIncomingWebhookAsync(3))).toBe(false);
  expect(dialog()).toMatchObject({ revokeError: 'chat_webhooks_failed', webhooks: [{ id: 3 }] });
  get.mockResolvedValue({ webhooks: [] });
  expect(await dispatch(revokeIncomingWebhookAsync(3))).toBe(true);
  expect(dialog()).toMatchObject({ revokeError: null, webhooks: [] });
});

// The webhook is revoked inside the list request, whose answer still contains it. That outdated
// answer must be dropped and the list requested again, which then returns no webhooks.
it('does not restore a webhook that was revoked while the list was loading', async () => {
  remove.mockResolvedValue({ success: true });
  get.mockImplementationOnce(async () => {
    await dispatch(revokeIncomingWebhookAsync(3));
    return { webhooks: [build] };
  });
  get.mockResolvedValue({ webhooks: [] });
  await dispatch(loadIncomingWebhooksAsync());
  expect(dialog()).toMatchObject({ status: 'ready', webhooks: [] });
});
