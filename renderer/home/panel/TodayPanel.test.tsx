// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapLoaded } from '../../bootstrap/desktopBootstrapSlice';
import { Conf } from '../../foundation/config/Conf';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { settle } from '../../foundation/testing/settle';
import { transactions } from '../../server/transactions';
import '../homeService';
import { TodayContainer } from '../TodayContainer';

/**
 * By default a request can be approved or declined without a reason. `more` overrides single
 * fields, for example `decline_needs_reason`.
 */
const request = (id: number, more: object = {}) => ({
  id,
  source: 'card',
  title: `Request ${id}`,
  can_approve: true,
  can_decline: true,
  decline_needs_reason: false,
  ...more,
});

/** The approval requests that the simulated server returns. A decision removes one of them. */
let waiting: ReturnType<typeof request>[];
let focusItems: object[];
/**
 * The names of the sections that currently answer with status 500.
 */
let failing: string[];

/**
 * The simulated answers by section name. They are functions, so each request sees the current
 * `waiting` and `focusItems`. The object is shared by the tests, so a test that adds a section has
 * to delete it afterwards.
 */
const sections: Record<string, () => unknown> = {
  attention: () => ({
    status: 'ready',
    web_path: '/inbox',
    waiting_on_you: {
      count: waiting.length,
      to_decide: { count: waiting.length, items: waiting },
      to_acknowledge_count: 0,
      items: [],
      degraded: [],
    },
  }),
  focus: () => ({ items: focusItems, web_path: '/ai' }),
  review: () => ({ items: [], total: 0 }),
};

const read = async (path: string): Promise<unknown> => {
  // A path with `section=focus` gives "focus". A path without a section gives an empty name, which
  // has no entry and so ends in a 404.
  const section = /section=(\w+)/.exec(path)?.[1] ?? '';
  const respond = sections[section];
  // Throws a plain object with `error` and `status` instead of an `Error`. An unknown section
  // gives 404, a failing one 500.
  if (!respond || failing.includes(section)) throw { error: 'Nothing here.', status: respond ? 500 : 404 };
  return respond();
};
const remove = (id: unknown) => {
  // Builds a new array instead of changing the old one, because the store may still hold the array
  // that was sent.
  waiting = waiting.filter((row) => row.id !== id);
};
const decide = vi.fn(
  async (_path: string, { id }: { id: number; verdict: string; reason: string }): Promise<unknown> => {
    // The request must be removed before the totals are counted. With three requests waiting, the
    // first decision returns 2.
    remove(id);
    return { waiting_on_you: { count: waiting.length, to_decide_count: waiting.length } };
  },
);
/**
 * The decisions in the order in which they were sent, without the path.
 */
const decisions = () => decide.mock.calls.map(([, { id, verdict, reason }]) => [id, verdict, reason]);

/**
 * Moves the fake clock forward and then lets pending promises finish. `act` makes sure that React
 * has rendered the result before the test goes on.
 */
const pass = (ms: number) =>
  act(async () => {
    await vi.advanceTimersByTimeAsync(ms);
    await settle();
  });
/**
 * The labels of all rows in document order, focus items as well as requests.
 */
const rowsShown = () =>
  [...document.querySelectorAll('[data-roving-row]')].map((row) => row.getAttribute('aria-label'));
const focused = () => document.activeElement?.getAttribute('aria-label');
const row = (name: string) => document.querySelector<HTMLElement>(`[data-roving-row][aria-label="${name}"]`);
/**
 * Sends the key to the element that has the focus, so a test has to focus a row first. `repeat:
 * true` stands for a key that is held down.
 */
const press = (key: string, more: KeyboardEventInit = {}) =>
  act(async () => {
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }),
    );
    await settle();
  });
const buttons = () => [...document.querySelectorAll('button')];
/**
 * If several buttons have this text, the last one in the document is taken. Tests that need the
 * button of the first row use `find` instead.
 */
const button = (name: string) => buttons().findLast(({ textContent }) => textContent === name);
/**
 * `click()` creates an event whose `detail` is 0, like a click from the keyboard. Tests about the
 * pointer therefore dispatch a `MouseEvent` with `detail: 1`.
 */
const click = (name: string) =>
  act(async () => {
    button(name)?.click();
    await settle();
  });
const text = () => document.body.textContent;

/**
 * A test that removes or redraws the page passes its own `draw`. The 700 ms at the end let the
 * first rows become old enough to accept presses.
 */
async function showToday(draw = pageForTest()): Promise<void> {
  await draw(<TodayContainer active />);
  await pass(700);
}

beforeEach(async () => {
  // jsdom offers neither `CSS.escape` nor `scrollIntoView`, so both get simple replacements.
  vi.stubGlobal('CSS', { escape: (key: string) => key });
  Element.prototype.scrollIntoView = () => {};
  // Only these functions are faked. Promises and other ways of scheduling stay real, so that
  // `settle` can still finish.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
  // The store is shared by the tests, so the previous session is ended first. The new credentials
  // must come after the logout, which would otherwise clear them.
  endSession();
  store.dispatch({ type: 'auth/logout' });
  waiting = [1, 2, 3].map((id) => request(id));
  focusItems = [];
  failing = [];
  decide.mockClear();
  vi.spyOn(transactions, 'getRequest').mockImplementation(read);
  // Every POST ends up in `decide`, including replies to invitations, so its calls count those
  // too.
  vi.spyOn(transactions, 'postRequest').mockImplementation(decide as never);
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(
    bootstrapLoaded({
      rail: { landing: null, apps: [{ key: 'home', accessible: true }] },
      business: { name: 'A' },
    } as never),
  );
  // Vitest calls the returned function after each test.
  return () => vi.useRealTimers();
});

it('when the schedule can’t be loaded, a leave request begins with the current date in the user’s time zone', async () => {
  // At this moment it is 01:00 on 1 January in Auckland, which is 13 hours ahead of UTC in summer.
  // The UTC date would give 2026-12-31.
  vi.setSystemTime('2026-12-31T12:00Z');
  vi.spyOn(Conf, 'Get').mockReturnValue({ UserTimeZone: 'Pacific/Auckland' } as Conf);
  onTestFinished(() => void vi.mocked(Conf.Get).mockRestore());
  const timeOff = { balances: [], pending: [], types: [{ id: 1, name: 'Holiday' }] };
  Object.assign(sections, { schedule: () => ({}), you: () => ({ time_off: timeOff }) });
  onTestFinished(() => {
    delete sections.schedule;
    delete sections.you;
  });
  // Takes precedence over the `schedule` entry added above. The entry is still needed, because
  // without it the status would be 404 instead of 500.
  failing = ['schedule'];
  await showToday();
  await click('Request time off');
  await vi.waitFor(() =>
    expect(document.querySelector<HTMLInputElement>('input[type=date]')?.value).toBe('2027-01-01'),
  );
});

it('a key press approves only the focused request, not the one that takes its place', async () => {
  await showToday();
  act(() => row('Request 2')?.focus());
  await press('a');
  expect([rowsShown(), focused()]).toEqual([['Request 1', 'Request 3'], 'Request 3']);
  // This press comes immediately after Request 3 has received the focus, so it must not count.
  await press('a');
  await pass(700);
  // The pause is over, but a held key must not decide either. Only the new press of D below does.
  await press('a', { repeat: true });
  expect(decisions()).toEqual([[2, 'approve', '']]);
  await press('d');
  // No row follows Request 3, so the focus goes back to Request 1.
  expect([decisions().at(-1), focused()]).toEqual([[3, 'reject', ''], 'Request 1']);
});

it('does not approve a request when the user types a reason, but the D key had no effect', async () => {
  await showToday();
  // Holds the function that answers the first decision, so that D is pressed while that decision
  // is still running.
  let respond = (_response: object) => {};
  decide.mockImplementationOnce(() => new Promise((resolve) => (respond = resolve)));
  act(() => row('Request 1')?.focus());
  await press('a');
  act(() => row('Request 2')?.focus());
  await press('d');
  respond({});
  // The word contains an "a", which would approve the request. It comes 1200 ms after the answer,
  // so a fixed pause of 700 ms after the answer would not be enough to stop it.
  for (const letter of 'unclear') {
    await pass(200);
    await press(letter);
  }
  expect(decisions()).toEqual([[1, 'approve', '']]);
});

it('does not approve the next request when the user types a reason after a click on "Decline"', async () => {
  await showToday();
  // The first "Decline" in the document belongs to Request 1.
  const decline = buttons().find(({ textContent }) => textContent === 'Decline');
  act(() => decline?.focus());
  await act(async () => decline?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 })));
  await pass(700);
  expect(focused()).toBe('Request 2');
  // Still ignored after 700 ms, because the user last clicked and may now be typing a reason.
  await press('a');
  expect(decisions()).toEqual([[1, 'reject', '']]);
  // Moving between the rows with an arrow key makes the letter keys count again. The focus goes
  // from Request 2 to Request 3.
  await press('ArrowDown');
  await pass(700);
  await press('a');
  expect(decisions().at(-1)).toEqual([3, 'approve', '']);
});

it('decides one request after another when the user quickly presses A or D several times', async () => {
  await showToday();
  act(() => row('Request 1')?.focus());
  // Six presses, 400 ms apart, lead to three decisions. The third "a" must not approve Request 3,
  // which is rejected by a later "d".
  for (const letter of 'aaaddd') {
    await press(letter);
    await pass(400);
  }
  expect(decisions()).toEqual([
    [1, 'approve', ''],
    [2, 'approve', ''],
    [3, 'reject', ''],
  ]);
});

it('decides one request after another when the user clicks "Approve" again a third of a second after the next row has appeared', async () => {
  await showToday();
  // The loop runs three times although the list shrinks, because `remove` assigns a new array and
  // the loop keeps the old one.
  for (const _ of waiting) {
    // Looked up again in each round, because the first row is a different request after every
    // decision.
    const approve = buttons().find(({ textContent }) => textContent === 'Approve');
    await act(async () => approve?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 })));
    await pass(350);
  }
  expect(decisions().map(([id]) => id)).toEqual([1, 2, 3]);
});

it('does not approve a new request that appears under the pointer less than half a second before the click', async () => {
  await showToday();
  // Request 4 comes first and takes the place where Request 1 was.
  waiting = [4, 1, 2, 3].map((id) => request(id));
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Refresh Today"]')?.click());
  await act(settle);
  const approve = buttons().find(({ textContent }) => textContent === 'Approve');
  // The clicks come 450 ms and 650 ms after the new row has appeared. The first is ignored, the
  // second approves Request 4.
  for (const pause of [450, 200]) {
    await pass(pause);
    await act(async () => approve?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 })));
    expect(decisions()).toEqual(pause === 450 ? [] : [[4, 'approve', '']]);
  }
});

it('approves a request right after the focus items above it have loaded', async () => {
  await showToday();
  const flags = { high_priority: false, sample_data: false, can_snooze: false, can_dismiss: false };
  // The focus item is drawn above the requests, but the requests themselves are not new, so the
  // click below counts without a pause.
  focusItems = [{ id: 9, title: 'Focus', ai_home_path: '', factors: [], plan: [], evidence: [], ...flags }];
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Refresh Today"]')?.click());
  await act(settle);
  // One focus item and three requests. This also makes sure that the item is on the page before
  // the click.
  expect(rowsShown()).toHaveLength(4);
  const approve = buttons().find(({ textContent }) => textContent === 'Approve');
  await act(async () => approve?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 })));
  expect(decisions()).toEqual([[1, 'approve', '']]);
});

it('ignores a click on a button that has moved less than 0.3 seconds ago, but not when only something below has changed', async () => {
  const draw = pageForTest();
  const resize = new Set<() => void>();
  // jsdom has no `ResizeObserver`. This one never reports by itself: it collects the callbacks,
  // and the test calls them to signal a change of size.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(onResize: () => void) {
        resize.add(onResize);
      }
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  await showToday(draw);
  // Returns the ids of all decisions so far, not just the result of this click.
  const approve = async () => {
    const button = buttons().find(({ textContent }) => textContent === 'Approve');
    await act(async () => button?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 })));
    return decisions().map(([id]) => id);
  };
  for (const onResize of resize) onResize();
  // The first click comes 200 ms after the change and is ignored, the second 350 ms after it and
  // counts.
  await pass(200);
  expect(await approve()).toEqual([]);
  await pass(150);
  expect(await approve()).toEqual([1]);
  await pass(350);
  // The observers report again directly before the click, and this time the click must still
  // count.
  for (const onResize of resize) onResize();
  expect(await approve()).toEqual([1, 2]);
});

it('ignores a key press when a colleague has just removed the focused row', async () => {
  await showToday();
  act(() => row('Request 1')?.focus());
  // Removes the request only on the simulated server. The page shows the row until the refresh.
  remove(1);
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Refresh Today"]')?.click());
  await act(settle);
  expect(focused()).toBe('Request 2');
  // The focus has moved to Request 2 without the user's doing, so this press was meant for Request
  // 1.
  await press('a');
  expect(decisions()).toEqual([]);
  await pass(700);
  await press('a');
  expect(decisions()).toEqual([[2, 'approve', '']]);
});

it('when a new request appears in the list, only ignores key presses on the rows that have moved', async () => {
  await showToday();
  // Request 4 is inserted after the first row, so Requests 2 and 3 move down while Request 1 stays
  // where it was.
  waiting = [1, 4, 2, 3].map((id) => request(id));
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Refresh Today"]')?.click());
  await act(settle);
  act(() => row('Request 2')?.focus());
  await press('a');
  expect(decisions()).toEqual([]);
  act(() => row('Request 1')?.focus());
  await press('a');
  expect(decisions()).toEqual([[1, 'approve', '']]);
});

it('sends a reply to an invitation right after a new request has appeared', async () => {
  const invites = { total: 1, items: [{ id: 5, event_id: 5, title: 'Lunch' }] };
  sections.schedule = () => ({
    date: '2024-09-06',
    time_zone: 'UTC',
    connected: true,
    events: [],
    degraded: [],
    invites,
  });
  onTestFinished(() => {
    delete sections.schedule;
  });
  await showToday();
  waiting = [...waiting, request(4)];
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Refresh Today"]')?.click());
  await act(settle);
  await click('Yes');
  // Four requests are shown, so the new one had appeared before the click. The single call is the
  // reply, which was sent without a pause.
  expect([rowsShown().length, decide.mock.calls.length]).toEqual([4, 1]);
});

it.each([
  ['its row disappears if only the response was lost', {}, true, ['Request 2', 'Request 3'], false],
  [
    'its row stays and an error appears if the decision has not reached the server',
    {},
    false,
    ['Request 1', 'Request 2', 'Request 3'],
    true,
  ],
  [
    'its row disappears and an error appears if a colleague has already decided',
    { status: 409, error: 'Ann has decided.' },
    true,
    ['Request 2', 'Request 3'],
    true,
  ],
])('when the user approves a request, %s', async (_case, failure, isDone, left, isTold) => {
  await showToday();
  // Fails after or before the request is removed, depending on `isDone`. The first two cases have
  // the same failure, so the page can't tell from the failure alone whether the decision was made.
  decide.mockImplementationOnce(async (_path, { id }) => {
    if (isDone) remove(id);
    throw failure;
  });
  act(() => row('Request 1')?.focus());
  await press('a');
  expect([rowsShown(), document.querySelector('[role="alert"]') !== null]).toEqual([left, isTold]);
});

const type = (reason: string) =>
  act(async () => {
    const field = document.querySelector<HTMLTextAreaElement>('#home-reason');
    // React tracks the value that is set on the element itself and would ignore the event if
    // nothing seemed to have changed. The setter of the prototype bypasses this, so React notices
    // the new text.
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(field, reason);
    field?.dispatchEvent(new Event('input', { bubbles: true }));
  });

it('keeps the unfinished reason for a decision after a restart, and deletes it when the decision is sent', async () => {
  waiting = [request(1, { decline_needs_reason: true })];
  const draw = pageForTest();
  await showToday(draw);
  // Presses D on the request, which opens the field for the reason, and returns the text that is
  // already in it.
  const decline = async () => {
    act(() => row('Request 1')?.focus());
    await press('d');
    await pass(300);
    return document.querySelector<HTMLTextAreaElement>('#home-reason')?.value;
  };
  await decline();
  await type('Too dear');
  // Removes the page to simulate the restart. The store remains, so only what the components hold
  // is lost.
  await draw(null);
  await showToday(draw);
  expect(await decline()).toBe('Too dear');
  await click('Confirm');
  expect(decisions()).toEqual([[1, 'reject', 'Too dear']]);
  // Searches all stored values, so the check doesn't depend on the key under which the reason was
  // kept.
  expect(Object.values(localStorage).join()).not.toContain('Too dear');
});

it('asks for a reason if the decision requires one, and afterwards offers to review the next request', async () => {
  waiting = [request(1, { decline_needs_reason: true }), request(2)];
  await showToday();
  act(() => row('Request 1')?.focus());
  await press('d');
  await pass(300);
  const field = document.querySelector<HTMLTextAreaElement>('#home-reason');
  // Nothing has been sent yet, the field has the focus, and "Confirm" is disabled as long as the
  // reason is empty.
  expect([decisions(), document.activeElement === field, button('Confirm')?.disabled]).toEqual([[], true, true]);
  await type('Too dear');
  // With text in the field, Escape asks first instead of closing the drawer. "Keep editing" must
  // leave the reason intact.
  await press('Escape');
  await pass(300);
  expect(text()).toContain('Discard your response?');
  await click('Keep editing');
  await click('Confirm');
  expect(decisions()).toEqual([[1, 'reject', 'Too dear']]);
  expect(text()).toContain('Request declined.');
  await pass(700);
  await click('Review next');
  // The focus must not be on "Approve", because the user may press Space to scroll.
  expect(document.activeElement?.textContent).toBe('Request 2');
  await click('Approve');
  expect(decisions().at(-1)).toEqual([2, 'approve', '']);
  // No request is left. The focus must stay in the drawer, although its buttons have disappeared.
  expect([text()?.includes('Request approved.'), document.activeElement?.tagName]).toEqual([true, 'H2']);
});

it('says "Nothing is waiting on you" only when the requests and the focus items have loaded', async () => {
  waiting = [];
  // Without the requests it isn't known whether something is waiting, so no such message may
  // appear.
  failing = ['attention'];
  await showToday();
  expect(text()).not.toMatch(/waiting on you/);
  // Now the requests load and are empty, but the focus items fail. Only the more cautious line is
  // shown.
  failing = ['focus'];
  const refresh = () => act(async () => document.querySelector<HTMLElement>('[aria-label="Refresh Today"]')?.click());
  await refresh();
  await act(settle);
  expect(text()).toContain('Nothing from the last 90 days');
  failing = [];
  await refresh();
  await act(settle);
  expect(text()).toContain('Nothing is waiting on you.');
});

it('after a reply to an invitation, moves the focus to the title of the next one, not to its "Yes" button', async () => {
  // The ids are the positions in the list, so the first invitation has the id 0.
  let invites = ['Lunch', 'Budget'].map((title, id) => ({ id, title, event_id: id, url: `/events/${id}` }));
  vi.spyOn(transactions, 'getRequest').mockImplementation(async (path) => {
    if (!path.includes('section=schedule')) return read(path);
    const waitingInvites = { total: invites.length, items: invites };
    return { date: '2024-09-06', time_zone: 'UTC', connected: true, events: [], degraded: [], invites: waitingInvites };
  });
  // Any reply removes the first invitation, so the next reading of the schedule returns only
  // "Budget".
  vi.spyOn(transactions, 'postRequest').mockImplementation(async () => {
    invites = invites.slice(1);
    return {};
  });
  await showToday();
  const yes = buttons().find(({ textContent }) => textContent === 'Yes');
  act(() => yes?.focus());
  await act(async () => yes?.click());
  await pass(700);
  expect([text().includes('Lunch'), document.activeElement?.textContent]).toEqual([false, 'Budget']);
});

it('keeps the dialog for thanking a colleague open when the card with its button disappears', async () => {
  // Answers that take precedence over `read`. The object is read at each request, so a section
  // added later appears after the next refresh.
  const more: Record<string, object> = {
    schedule: { date: '2024-09-06', time_zone: 'UTC', connected: true, events: [], degraded: [] },
    you: { recognize: { user_id: 4, name: 'Ann', reason: 'never' } },
  };
  vi.spyOn(transactions, 'getRequest').mockImplementation(async (path) => {
    const name = /section=(\w+)/.exec(path)?.[1] ?? '';
    return more[name] ?? read(path);
  });
  await showToday();
  await click('Recognize');
  const lines = [{ kind: 'mentions', count: 2 }];
  // With this section, the refresh replaces the card that contained the "Recognize" button.
  more.week = { state: 'shown', company_enabled: true, personal_enabled: true, week_of: '2024-09-02', lines };
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Refresh Today"]')?.click());
  await pass(700);
  // Proves that the new section has been drawn. The field checked below must therefore have
  // outlived its button.
  expect(text()).toContain('You were mentioned 2 times.');
  expect(document.querySelector('textarea')?.getAttribute('aria-label')).toContain('Ann');
});
