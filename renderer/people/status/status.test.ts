// @vitest-environment jsdom
import { beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { chatService } from '../../server/chatService/chatService';
import {
  loadOwnStatus,
  onOwnStatusChanged,
  openStatusDialog,
  pauseNotificationsAsync,
  setOwnStatusAsync,
} from './ownStatus';
import { isDndActive, selectOwnStatus, selectStatusDialog, selectUserStatus } from './statusSelectors';
import { wantStatuses } from './userStatuses';

/**
 * Vitest moves `vi.mock` above the imports. `vi.hoisted` moves the array along with it, so that
 * the mock can use it.
 */
const toasts: unknown[][] = vi.hoisted(() => []);
vi.mock('../../foundation/utils/showToast', () => ({ showToast: (...toast: unknown[]) => toasts.push(toast) }));

const NOW = Date.UTC(2030, 0, 1, 12);
const inMs = (ms: number) => new Date(NOW + ms).toISOString();
const statusOf = (id: number) => selectUserStatus(store.getState(), id);
let asked: MockInstance<typeof chatService.listUserStatuses>;
let write: MockInstance<typeof chatService.setOwnStatus>;
let read: MockInstance<typeof chatService.getOwnStatus>;

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  // Runs the handlers for the end of a session. The one in ownStatus.ts increases `generation`, so
  // a response left over from the previous test is ignored.
  endSession();
  // Empties the array in place, because the mocked `showToast` keeps adding to this same array.
  toasts.length = 0;
  asked = vi.spyOn(chatService, 'listUserStatuses').mockResolvedValue({ statuses: [] });
  write = vi.spyOn(chatService, 'setOwnStatus');
  read = vi.spyOn(chatService, 'getOwnStatus');
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
});

it('requests the statuses of all visible people together, and none twice within a minute unless a fresh one is needed', async () => {
  // Only 1 and 2 are requested from this list: 7 is the user, and the last three are not valid
  // IDs.
  store.dispatch(wantStatuses([1, 2, 7, 0, -3, 'x']));
  await vi.advanceTimersByTimeAsync(10);
  // This comes 10 ms later and still joins the same request. Person 2 is already wanted, so only 3
  // is added.
  store.dispatch(wantStatuses([2, 3]));
  await vi.advanceTimersByTimeAsync(100);
  expect(asked.mock.calls.map(([, ids]) => ids)).toEqual([[1, 2, 3]]);
  await vi.advanceTimersByTimeAsync(6000);
  // Person 1 was requested about six seconds ago and is skipped. Person 2 is requested again only
  // because of `fresh`.
  store.dispatch(wantStatuses([1]));
  store.dispatch(wantStatuses([2], { fresh: true }));
  await vi.advanceTimersByTimeAsync(100);
  expect(asked.mock.lastCall?.[1]).toEqual([2]);
});

it('splits the request for the statuses of many people, and retries a part that failed', async () => {
  // The first part gets an empty answer, the second fails, and the third gets the default answer
  // from `beforeEach`.
  asked.mockResolvedValueOnce({ statuses: [] }).mockRejectedValueOnce({ error: 'no' });
  store.dispatch(wantStatuses(Array.from({ length: 450 }, (_, index) => index + 100)));
  await vi.advanceTimersByTimeAsync(100);
  expect(asked.mock.calls.map(([, ids]) => ids.length)).toEqual([200, 200, 50]);
  await vi.advanceTimersByTimeAsync(2000);
  // The IDs run from 100 to 549, so the second part starts at 300. Only this part is requested
  // again.
  expect(asked.mock.calls.slice(3).map(([, ids]) => [ids.length, ids[0]])).toEqual([[200, 300]]);
});

it('requests no status again if the server refuses it, for example because the user has no access to the chat', async () => {
  // Removes the spies so that the real service runs down to `fetch`, and the refusal takes the
  // same way as in the app.
  for (const spy of [asked, read]) spy.mockRestore();
  const refusal = { error: { code: 'forbidden', message: 'No chat' } };
  // Creates a new response for each call, because a response body can be read only once.
  const request = vi.fn(async () => new Response(JSON.stringify(refusal), { status: 403 }));
  vi.stubGlobal('fetch', request);
  void store.dispatch(loadOwnStatus());
  store.dispatch(wantStatuses([1, 2]));
  await vi.advanceTimersByTimeAsync(60_000);
  // One request is for the user's own status and one for persons 1 and 2 together. Neither is
  // repeated within the minute.
  expect(request).toHaveBeenCalledTimes(2);
});

it('clears a status when it ends, but still shows that the person is out of the office', async () => {
  const status = { emoji: '☕', text: 'Break', expires_at: inMs(1000), dnd: false, out_of_office: false };
  const statuses = [
    { user_id: 1, ...status },
    { user_id: 2, ...status, out_of_office: true },
    { user_id: 3, ...status, expires_at: null },
  ];
  asked.mockResolvedValueOnce({ statuses });
  store.dispatch(wantStatuses([1, 2, 3]));
  await vi.advanceTimersByTimeAsync(900);
  const lasting = statusOf(3);
  expect(statusOf(1)).toMatchObject({ text: 'Break' });
  // The clock is now at 1100 ms, just after the end time of 1000 ms.
  await vi.advanceTimersByTimeAsync(200);
  expect(statusOf(1)).toBeNull();
  expect(statusOf(2)).toMatchObject({ emoji: null, text: null, expiresAt: null, outOfOffice: true });
  // It must be the same object as before, so clearing ended statuses leaves the others untouched.
  expect(statusOf(3)).toBe(lasting);
});

it('reloads a colleague’s status when the server reports a change', async () => {
  store.dispatch(wantStatuses([1]));
  await vi.advanceTimersByTimeAsync(100);
  asked.mockResolvedValueOnce({ statuses: [{ user_id: 1, emoji: '🌴', text: '' }] });
  store.dispatch(onOwnStatusChanged({ user_id: 1 }));
  // The status of person 2 was never requested, so a change of it causes no request.
  store.dispatch(onOwnStatusChanged({ user_id: 2 }));
  await vi.advanceTimersByTimeAsync(100);
  expect(statusOf(1)?.emoji).toBe('🌴');
  expect(asked).toHaveBeenCalledTimes(2);
  expect(read).not.toHaveBeenCalled();
});

it('pauses notifications, and ends the pause when its time is over', async () => {
  // The pause ends after the server's 60 seconds, not after the 30 minutes that were chosen.
  write.mockResolvedValueOnce({ status: { dnd: true, dnd_until: inMs(60_000) } });
  expect(await store.dispatch(pauseNotificationsAsync('30_minutes'))).toBe(true);
  expect(write).toHaveBeenCalledWith('token', { dndFor: '30_minutes' });
  expect(isDndActive(selectOwnStatus(store.getState()))).toBe(true);
  await vi.advanceTimersByTimeAsync(60_100);
  expect(selectOwnStatus(store.getState())).toMatchObject({ dnd: false, dndUntil: null });

  // A refused pause shows the server's words in a toast and must also reset `pausing`.
  write.mockRejectedValueOnce({ status: 422, error: { message: 'Not now' } });
  expect(await store.dispatch(pauseNotificationsAsync('tomorrow'))).toBe(false);
  expect(toasts).toEqual([['Not now', 'error']]);
  expect(store.getState().status.pausing).toBe(false);
});

it('when the response to a changed status is lost, checks whether the change was saved', async () => {
  write.mockRejectedValue({ status: 0 });
  const tea = { emoji: '🍵', text: 'Tea', clearAfter: 'today' };
  // The status read after the failure has the emoji and text that were sent and differs from the
  // earlier status, so the change counts as saved.
  read.mockResolvedValueOnce({ status: { emoji: '🍵', text: 'Tea' } });
  expect(await store.dispatch(setOwnStatusAsync(tea))).toBe(true);
  expect(selectOwnStatus(store.getState())?.text).toBe('Tea');
  const paused = { status: { emoji: '🍵', text: 'Tea', dnd: true, dnd_until: inMs(60_000) } };
  read.mockResolvedValue(paused);
  expect(await store.dispatch(pauseNotificationsAsync('30_minutes'))).toBe(true);
  expect(toasts).toEqual([]);
  // The loaded status still contains the first pause, so the second one was not saved.
  expect(await store.dispatch(pauseNotificationsAsync('tomorrow'))).toBe(false);
  // One toast for the pause that failed, and three writes for three changes: no change was sent
  // twice.
  expect([toasts.length, write.mock.calls.length]).toEqual([1, 3]);
});

it.each([
  ['accepted', async () => ({ status: { text: 'Tea' } })],
  ['refused', () => Promise.reject({ status: 422, error: { message: 'No' } })],
])('does not close a reopened status dialog when the server has %s the previous change', async (_case, respond) => {
  write.mockImplementationOnce(respond);
  read.mockResolvedValue({ status: null });
  const command = store.dispatch(setOwnStatusAsync({ emoji: '', text: 'Tea', clearAfter: 'today' }));
  // Opens the dialog while the change is still being saved. The state then holds a new dialog
  // object, so the end of the save neither closes it nor shows an error in it.
  store.dispatch(openStatusDialog());
  await command;
  expect(selectStatusDialog(store.getState())).toEqual({ open: true, saving: false, error: null });
});

it('stores the user’s own status even if the app learns their ID only during the request', async () => {
  read.mockResolvedValue({ status: { emoji: '🎧', text: 'Deep work' } });
  // The request starts without a known user ID. Learning the ID later must not count as a
  // sign-out, or the response would be dropped.
  store.dispatch(authSliceActions.setCredentials({ currentUserId: '' }));
  const reading = store.dispatch(loadOwnStatus());
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7 }));
  await reading;
  expect(selectOwnStatus(store.getState())?.text).toBe('Deep work');
});

it('when the user’s status has changed on another device, requests it until the server responds', async () => {
  read.mockRejectedValueOnce({ status: 502 }).mockResolvedValue({ status: { dnd: true } });
  write.mockRejectedValue({ status: 403, error: { code: 'forbidden' } });
  store.dispatch(onOwnStatusChanged({ user_id: 7 }));
  // A refused change must not increase `generation`. Otherwise the repeated reading of the status
  // would stop, and the pause from the other device would never appear.
  expect(await store.dispatch(pauseNotificationsAsync('off'))).toBe(false);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(isDndActive(selectOwnStatus(store.getState()))).toBe(true);
});

it('shows the newest status if it was changed on another device while the user was saving one', async () => {
  let current = 'Tea';
  read.mockImplementation(async () => ({ status: { text: current } }));
  // The event arrives during the save and starts a load, which increases `generation`. The save
  // notices this and loads the status once more, so 'In a call' replaces its own 'Tea'.
  write.mockImplementationOnce(async () => {
    current = 'In a call';
    store.dispatch(onOwnStatusChanged({ user_id: 7 }));
    return { status: { text: 'Tea' } };
  });
  await store.dispatch(setOwnStatusAsync({ emoji: '', text: 'Tea', clearAfter: 'today' }));
  await vi.advanceTimersByTimeAsync(100);
  expect(selectOwnStatus(store.getState())?.text).toBe('In a call');
});

it('ignores a late response about the user’s status after they have saved a new status or signed out', async () => {
  let respond = (_value: object) => {};
  read.mockReturnValueOnce(
    new Promise((resolve) => {
      respond = resolve as typeof respond;
    }),
  );
  // This load stays open until `respond` is called, after the new status has been saved.
  const reading = store.dispatch(loadOwnStatus());
  write.mockResolvedValue({ status: { emoji: '🤒', text: 'Off sick' } });
  // The spaces around the text are removed before it is sent.
  const sick = { emoji: '🤒', text: ' Off sick ', clearAfter: 'today' };
  expect(await store.dispatch(setOwnStatusAsync(sick))).toBe(true);
  // The old response says that there is no status. It belongs to an older `generation`, so it must
  // not clear the saved one.
  respond({ status: null });
  await reading;
  expect(selectOwnStatus(store.getState())?.text).toBe('Off sick');

  const saving = store.dispatch(setOwnStatusAsync(sick));
  // The session ends while the change is being sent. The command must then resolve to false and
  // store nothing, although the server accepts the change.
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
  expect(await saving).toBe(false);
  expect(selectOwnStatus(store.getState())).toBeNull();
});
