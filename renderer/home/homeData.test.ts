// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { toggleActionItemDoneAsync } from '../aiNotepad/actionItems/actionItemThunks';
import { aiNotepadService } from '../aiNotepad/service/aiNotepadService';
import { authSliceActions } from '../auth/authSlice';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { announce } from '../realtime/featureHooks';
import { transactions } from '../server/transactions';
import { homeAccountKey } from './homeAccountKey';
import { homeService } from './homeService';
import { homeActions } from './homeSlice';
import './joinRealtime';
import { loadHomePartAsync, refreshHomeAttention } from './loadHomePart';

const { dispatch, getState } = store;
/**
 * A function, because Redux replaces the state with each change. A stored result would keep
 * showing the old one.
 */
const home = () => getState().home;
const signIn = (currentUserId: number) =>
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true }));

/**
 * Takes the place of `transactions.getRequest`. Each test sets the responses itself.
 */
const read = vi.fn<(path: string) => Promise<unknown>>();
/**
 * Takes the place of `transactions.postRequest`. It records what was sent and answers with an
 * empty object by default.
 */
const write = vi.fn(async (..._sent: unknown[]): Promise<unknown> => ({}));

const request = (id: number | string, source = 'leave') => ({
  id,
  source,
  title: `Request ${id}`,
  can_approve: true,
  can_decline: true,
  decline_needs_reason: false,
});
/**
 * `count` may be higher than the number of rows, as when the server sends just the first ones:
 * `attention([1, '2', 3], 9)` has three rows but says that nine are waiting.
 */
const attention = (ids: (number | string)[], count = ids.length) => ({
  status: 'ready',
  web_path: '/inbox',
  waiting_on_you: {
    count,
    to_decide: { count, items: ids.map((id) => request(id)) },
    to_acknowledge_count: 0,
    items: [],
    degraded: [],
  },
});
/**
 * The ID of an item is its place in the list, so `focus('new')` and `focus('old')` both hold an
 * item with the ID 0 and differ just in the title.
 */
const focus = (...titles: string[]) => ({
  web_path: '/ai',
  items: titles.map((title, id) => ({
    id,
    title,
    high_priority: false,
    sample_data: false,
    factors: [],
    plan: [],
    evidence: [],
    can_snooze: true,
    can_dismiss: true,
    ai_home_path: '/ai/1',
  })),
});

/** Delays the next response until the returned function is called. */
function delayResponse() {
  // Does nothing until the request is made, because the promise that supplies the real function is
  // created by the call of `read`. Tests therefore wait for that call before they respond.
  let tell = (_response: unknown) => {};
  // Each call queues one response. Two calls in a row thus delay the first and the second request
  // separately.
  read.mockImplementationOnce(() => new Promise((resolve) => (tell = resolve)));
  // Looks up `tell` when it is called. Returning `tell` itself would hand out the function that
  // does nothing.
  return (response: unknown) => tell(response);
}

// The store outlives each test, so the session, the open panel and the user have to be set up
// anew.
beforeEach(() => {
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  signIn(7);
  // `mockReset` also drops responses that the last test has set, while `mockClear` just forgets
  // the calls of `write` and keeps its answer.
  read.mockReset();
  write.mockClear();
  // The mocks sit at the lowest level, so the service, its schemas and the slice run for real in
  // these tests.
  vi.spyOn(transactions, 'getRequest').mockImplementation(read);
  vi.spyOn(transactions, 'postRequest').mockImplementation(write);
});

describe('Today loads its parts and keeps them up to date', () => {
  it('Today uses only the response to the latest request', async () => {
    const [first, second] = [delayResponse(), delayResponse()];
    const readings = [dispatch(loadHomePartAsync('focus')), dispatch(loadHomePartAsync('focus'))];
    await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
    // The responses arrive in reverse order. The late one of the first request must not replace
    // "new".
    second(focus('new'));
    await readings[1];
    first(focus('old'));
    await readings[0];
    expect(home().focus).toMatchObject({ loading: false, data: { items: [{ title: 'new' }] } });
  });

  it('Today ignores a response for the previous user', async () => {
    const respond = delayResponse();
    const reading = dispatch(loadHomePartAsync('focus'));
    await vi.waitFor(() => expect(read).toHaveBeenCalled());
    // The session ends while the request is still running. The same user then signs in again, so
    // comparing user IDs would not be enough to reject the old response.
    endSession();
    dispatch({ type: 'auth/logout' });
    signIn(7);
    respond(focus('secret'));
    await reading;
    expect(home().focus.data).toBeNull();
    read.mockResolvedValue(focus('own'));
    await dispatch(loadHomePartAsync('focus'));
    // Now the user changes without a logout. Loading one part for user 8 has to remove the focus
    // items of user 7 as well, although that part is not loaded again.
    signIn(8);
    read.mockResolvedValue(attention([]));
    await dispatch(loadHomePartAsync('attention'));
    expect([home().account, home().focus.data]).toEqual([homeAccountKey(getState()), null]);
  });

  it('keeps the data of Today when loading it again fails, but not when access is denied', async () => {
    read.mockResolvedValue(attention([1]));
    await dispatch(loadHomePartAsync('attention'));
    // The service rejects a status other than "ready", so the earlier count of 1 stays and is not
    // replaced by the 0 in this response.
    read.mockResolvedValue({ ...attention([]), status: 'preparing' });
    await dispatch(loadHomePartAsync('attention'));
    expect(home().attention).toMatchObject({
      error: 'Couldn’t load waiting items. Please try again.',
      forbidden: false,
      data: { waiting_on_you: { count: 1 } },
    });
    // Despite its status 401, this error only means that the session can't be renewed at the moment, not that access is
    // denied.
    read.mockRejectedValue({ error: 'Later', errorType: 'SESSION_REFRESH_UNAVAILABLE', status: 401 });
    await dispatch(loadHomePartAsync('attention'));
    expect(home().attention).toMatchObject({ forbidden: false, data: { waiting_on_you: { count: 1 } } });
    // A 404 counts as denied access here, so the data is deleted and the server's own message is
    // shown.
    read.mockRejectedValue({ error: { message: 'Not for you.' }, status: 404 });
    await dispatch(loadHomePartAsync('attention'));
    expect(home().attention).toMatchObject({ error: 'Not for you.', forbidden: true, data: null });
  });

  it('loads a part of Today again when it has changed on the server during the request', async () => {
    read.mockResolvedValue(attention([1]));
    await dispatch(loadHomePartAsync('attention'));
    const respond = delayResponse();
    const reading = dispatch(loadHomePartAsync('attention'));
    // Today is not visible yet, so this just marks the running request as outdated.
    dispatch(refreshHomeAttention());
    await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
    respond(attention([1, 2]));
    await reading;
    // The response is still shown, but `updatedAt` stays 0, which means that the part must be
    // loaded again.
    expect(home().attention).toMatchObject({ updatedAt: 0, data: { waiting_on_you: { count: 2 } } });
    dispatch(navigationSliceActions.toggleHomePanel(true));
    dispatch(refreshHomeAttention());
    await vi.waitFor(() => expect(home().attention.updatedAt).toBeGreaterThan(0));
    // Two explicit loads and one by the refresh with the panel open. The refresh during the
    // running request sent nothing.
    expect(read).toHaveBeenCalledTimes(3);

    // If a part changes during its request while Today is visible, it is loaded again right after the response.
    const late = delayResponse();
    const seen = dispatch(loadHomePartAsync('attention'));
    await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(4));
    await dispatch(announce('cardArrived'));
    late(attention([1, 2]));
    // Set after `late` was queued, so it answers the request that follows. The count of 3 below
    // can come from that one alone.
    read.mockResolvedValue(attention([1, 2, 3]));
    await seen;
    await vi.waitFor(() => expect(home().attention.updatedAt).toBeGreaterThan(0));
    expect(home().attention.data?.waiting_on_you?.count).toBe(3);
  });
});

it('Today loads the action items again when the user has ticked one off in a note', async () => {
  // Replaced in the service itself, because the action items are loaded through the notepad's
  // service.
  const load = vi.spyOn(homeService, 'actions').mockResolvedValue({ items: [] });
  vi.spyOn(aiNotepadService, 'updateActionItem').mockResolvedValue({ id: 5 } as never);
  await dispatch(loadHomePartAsync('actions'));
  dispatch(navigationSliceActions.toggleHomePanel(true));
  await dispatch(toggleActionItemDoneAsync(1, 5, true));
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2));
});

describe('Today removes a row when the user has handled it', () => {
  // A function, because the user is signed in by `beforeEach`, after this line has run.
  const account = () => homeAccountKey(getState());

  it('a request that the user has approved does not return to the list when an outdated response arrives', async () => {
    read.mockResolvedValue(attention([1, '2', 3], 9));
    await dispatch(loadHomePartAsync('attention'));
    const respond = delayResponse();
    const reading = dispatch(loadHomePartAsync('attention'));
    await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
    // Decided while the second request is running, whose response still contains the row. The ID
    // is the number 2 here and the text "2" in the row, and both must count as equal.
    dispatch(homeActions.requestDecided({ account: account(), source: 'leave', id: 2 }));
    respond(attention([1, '2', 3], 9));
    await reading;
    const waiting = () => home().attention.data?.waiting_on_you;
    expect(waiting()?.to_decide.items.map(({ id }) => id)).toEqual([1, 3]);
    // 9 - 1 = 8. The row is removed from the old data and again from the late response, but it may
    // lower each count just once.
    expect([waiting()?.count, waiting()?.to_decide.count]).toEqual([8, 8]);
    const counts = { count: 4, to_decide_count: 3 };
    // Row 1 comes from "leave", not from "other", so both rows stay. The counts from the server
    // are taken over all the same: 4 and 3.
    dispatch(homeActions.requestDecided({ account: account(), source: 'other', id: 1, counts }));
    expect([waiting()?.to_decide.items.length, waiting()?.count, waiting()?.to_decide.count]).toEqual([2, 4, 3]);
    // A decision made under another account must change nothing.
    dispatch(homeActions.requestDecided({ account: 'another:1', source: 'leave', id: 1 }));
    expect(waiting()?.to_decide.items).toHaveLength(2);
  });

  it('when the user has reviewed a page, lowers the number of pages that wait for a review', async () => {
    const items = [1, 2].map((id) => ({ subject_type: 'Page', id, title: `Page ${id}` }));
    read.mockResolvedValue({ items, total: 7 });
    await dispatch(loadHomePartAsync('review'));
    // The total goes from 7 to 6 although just two pages were sent, so it is not the length of the
    // list.
    dispatch(homeActions.reviewItemDone({ account: account(), subjectType: 'Page', id: 1 }));
    expect(home().review.data).toMatchObject({ items: [{ id: 2 }], total: 6 });
  });
});

it('sends decisions, replies and thanks in the format that the server expects', async () => {
  // The slash in the source does no harm, because the source is sent in the body and not in the
  // path.
  await homeService.decide('t', request(5, 'a/b') as never, 'reject', 'too late');
  // Null stands for the whole series. The body then has no `occurrence_id`.
  await homeService.rsvp('t', 12, null, 'yes');
  await homeService.rsvp('t', 12, 3, 'no');
  await homeService.recognize('t', 4, 'Thank you!', 'key-1');
  // An empty body must count as success as well, or `snooze` would reject after the server has
  // accepted it.
  write.mockResolvedValue('');
  await homeService.snooze('t', 9, 4);
  const bare = { comment: '', decline_reason_key: '' };
  // The headers are the sixth argument. The three before them are skipped and not checked.
  expect(write.mock.calls.map(([path, body, , , , headers]) => [path, body, headers])).toEqual([
    [
      '/api/v1/home/waiting_on_you/decide',
      { source: 'a/b', id: 5, verdict: 'reject', reason: 'too late', surface: 'today' },
      undefined,
    ],
    ['/api/v1/calendar/events/12/rsvps', { state: 'yes', ...bare }, undefined],
    ['/api/v1/calendar/events/12/rsvps', { state: 'no', ...bare, occurrence_id: 3 }, undefined],
    ['/api/v1/recognitions/posts', { recipient_id: 4, content: 'Thank you!' }, { 'Idempotency-Key': 'key-1' }],
    ['/api/v1/home/focus/9/snooze', { hours: 4 }, undefined],
  ]);
});
