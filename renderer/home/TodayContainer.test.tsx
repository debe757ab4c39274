// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { bootstrapLoaded } from '../bootstrap/desktopBootstrapSlice';
import { handleOpenFromOutside } from '../foundation/inputGuard/openedFromOutside';
import { recordPress } from '../foundation/inputGuard/pointerActivity';
import { platform } from '../foundation/platform/platform';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { settle } from '../foundation/testing/settle';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { AppRequestError } from '../server/appRequest';
import { transactions } from '../server/transactions';
// This module is loaded in advance, because the app's own `import()` of it would not finish while the clocks are
// mocked.
import './homeService';
import type { TodayPanelProps } from './panel/TodayPanel';
import { setOpenFirstEachDay } from './rules/todayLocalKeys';
import { TodayContainer } from './TodayContainer';
import type { TodayRunner } from './useTodayRunner';

/**
 * Holds the props of the latest render. The mocked panel draws nothing, so the tests check what it
 * is given instead of the page's content.
 */
let panel: TodayPanelProps | null = null;
let runner: TodayRunner;
vi.mock('./panel/TodayPanel', () => ({
  TodayPanel: (props: TodayPanelProps) => {
    panel = props;
    return null;
  },
}));
vi.mock('./actions/useTodayActions', () => ({
  // Captures the runner that the container passes to its actions, so that tests can start actions
  // without any buttons.
  useTodayActions: (pieces: { runner: TodayRunner }) => {
    runner = pieces.runner;
    return {};
  },
}));

const start = Date.parse('2024-09-06T08:40:00Z');
const minute = 60_000;
/**
 * Times are minutes after 08:40 UTC: "Standup" runs from 09:00 to 09:15 and "Review" from 09:40 to
 * 10:10.
 */
const event = (title: string, from: number, to: number) => ({
  key: title,
  title,
  start: new Date(start + from * minute).toISOString(),
  end: new Date(start + to * minute).toISOString(),
  all_day: false,
  source: 'native',
  join_url: 'https://meet.example.com/1',
});
const schedule = {
  date: '2024-09-06',
  time_zone: 'UTC',
  connected: false,
  events: [event('Standup', 20, 35), event('Review', 60, 90)],
  degraded: [],
};

/**
 * Only the schedule can be read. Other parts fail with a status of 500, but their paths are still
 * recorded, which is enough to see what was requested.
 */
const read = vi.fn(async (path: string): Promise<unknown> => {
  if (path.includes('section=schedule')) return schedule;
  throw { error: 'Nothing here.', status: 500 };
});
const partsRead = () =>
  read.mock.calls
    .splice(0)
    .map(([path]) => (/calendars=/.test(path) ? 'connected' : (/section=(\w+)/.exec(path)?.[1] ?? path)));
const tray = vi.fn();
/**
 * After the timers have fired, settle lets the requests they started finish before the test looks
 * at the result.
 */
const pass = (minutes: number) =>
  act(async () => {
    await vi.advanceTimersByTimeAsync(minutes * minute);
    await settle();
  });
const signIn = (currentUserId: number) =>
  act(async () => {
    store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true }));
    // Without an entry for the notepad, its action items must not be requested.
    const apps = ['home', 'chat'].map((key) => ({ key, accessible: true }));
    store.dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  });

beforeEach(async () => {
  // Only these clocks are mocked; everything else, such as microtasks, runs as usual.
  vi.useFakeTimers({ now: start, toFake: ['Date', 'setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
  // The store is shared by all tests in this module, so the earlier session and navigation have to
  // be cleared before the new sign-in.
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
  vi.spyOn(transactions, 'getRequest').mockImplementation(read);
  vi.spyOn(platform.ipc, 'send').mockImplementation(
    (channel, meeting) => channel === 'tray:next-meeting' && tray(meeting),
  );
  read.mockClear();
  tray.mockClear();
  await signIn(7);
  // Vitest runs a function returned from beforeEach as the clean-up after the test.
  return () => vi.useRealTimers();
});

it('loads only the schedule while Today is hidden, and sends the next meeting to the tray', async () => {
  const draw = pageForTest();
  await draw(<TodayContainer active={false} />);
  await pass(0);
  expect(partsRead()).toEqual(['schedule']);
  // At 08:40 the meeting is still 20 minutes away, and the tray gets no link yet.
  const standup = { title: 'Standup', when: expect.stringMatching(/^9:00/), joinUrl: null };
  expect(tray).toHaveBeenLastCalledWith(standup);
  await pass(5);
  // At 08:45, 15 minutes before the start, the link is there.
  expect(tray).toHaveBeenLastCalledWith({ ...standup, joinUrl: 'https://meet.example.com/1' });
  await pass(4);
  // Nine minutes after the first read, the schedule hasn't been requested again.
  expect(partsRead()).toEqual([]);
  await pass(12);
  // It is 09:01 now, so the meeting has begun and "Now" replaces the time.
  expect(tray).toHaveBeenLastCalledWith({ ...standup, when: 'Now', joinUrl: 'https://meet.example.com/1' });
  expect(partsRead()).toEqual(['schedule', 'schedule']);

  // Draws into the same page again, so the container stays mounted and merely becomes active.
  await draw(<TodayContainer active />);
  await pass(0);
  // Action items are missing in this list, because the user has no access to the notepad.
  expect(partsRead().sort()).toEqual(
    [
      '/api/v1/chat/reminders?include_delivered=today',
      'attention',
      'connected',
      'focus',
      'review',
      'schedule',
      'week',
      'you',
    ].sort(),
  );
  await act(async () => void store.dispatch(navigationSliceActions.setOnlineStatus(false)));
  await pass(10);
  expect(partsRead()).toEqual([]);
});

it('Today continues to refresh after the clock was set back', async () => {
  await pageForTest()(<TodayContainer active={false} />);
  await pass(0);
  expect(partsRead()).toEqual(['schedule']);
  // Puts the date back by a whole day without firing a timer. A refresh that waited for the old
  // date to return would not read anything in the next minute.
  vi.setSystemTime(start - 24 * 60 * minute);
  await pass(1);
  expect(partsRead()).toEqual(['schedule']);
});

it('Today runs only one action at a time, and ignores actions for a moment after a row has disappeared', async () => {
  await pageForTest()(<TodayContainer active />);
  await pass(0);
  const done: string[] = [];
  const run = (name: string, work: () => Promise<void> = async () => {}) =>
    act(async () => {
      await runner.runTodayAction(async () => {
        done.push(name);
        await work();
      });
    });
  let finish = () => {};
  // This action stays open until finish() is called. It isn't awaited here, because the test would
  // then never go on.
  const first = runner.runTodayAction(() => new Promise((resolve) => (finish = resolve)));
  // Is dropped, because the first action is still running, and so it is missing from the list at
  // the end.
  await run('second click');
  await act(async () => {
    finish();
    await first;
  });
  await run('refused', async () => {
    throw new AppRequestError('Already decided.');
  });
  // The message of an AppRequestError reaches the panel, and the failed action no longer blocks
  // the next one.
  expect([panel?.error, panel?.busy]).toEqual(['Already decided.', false]);
  // Reports that a row has disappeared, which starts the short time in which actions are ignored.
  // The error of the previous action is cleared as well.
  await run('decide', async () => runner.rowHasLeft('focus:1'));
  expect(panel?.error).toBeNull();
  await run('key pressed again');
  // 0.02 minutes are 1200 ms, enough for actions to be accepted again.
  await pass(0.02);
  await run('next');
  expect(done).toEqual(['refused', 'decide', 'next']);
});

it('opens Today once a day, but not when the user returns with a click on a message or a notification', async () => {
  setOpenFirstEachDay(true, start);
  await pageForTest()(<TodayContainer active={false} />);
  await pass(0);
  const isShown = () => store.getState().navigation.showHomePanel;
  /** Returns whether Today is visible at the moment of the click, and afterwards. */
  const comeBack = async (minutes: number, click = () => {}) => {
    vi.setSystemTime(start + minutes * minute);
    await act(async () => window.dispatchEvent(new Event('focus')));
    click();
    // Read before any time passes, because a panel that opened at once would lie under the pointer
    // and catch the click.
    const isUnderClick = isShown();
    await act(async () => vi.advanceTimersByTimeAsync(500));
    return [isUnderClick, isShown()];
  };
  const nextDay = 24 * 60;
  // Still the same day, so returning after five minutes opens nothing.
  expect(await comeBack(5)).toEqual([false, false]);
  vi.setSystemTime(start + nextDay * minute);
  // Comes before the focus event, as when a notification brings the window to the front.
  handleOpenFromOutside();
  expect(await comeBack(nextDay)).toEqual([false, false]);
  const message = document.body.appendChild(document.createElement('textarea'));
  const clickMessage = () => {
    recordPress(new MouseEvent('pointerdown'));
    message.focus();
  };
  // Today is still due on this day, as the last return shows: a return that was suppressed doesn't
  // use up the day's opening.
  expect(await comeBack(nextDay + 5, clickMessage)).toEqual([false, false]);
  // The message still has the keyboard focus, but this time, the user returns without a click.
  expect(await comeBack(nextDay + 10)).toEqual([false, true]);
  message.remove();
});

it('Today deletes all data of a user who has signed out', async () => {
  await pageForTest()(<TodayContainer active />);
  await pass(0);
  const row = { id: 1, title: 'Secret' } as never;
  await act(async () => runner.select({ kind: 'focus', row }));
  let finish = () => {};
  // The variable `runner` is replaced when the container renders again, so the runner of the first
  // user has to be kept here.
  const former = runner;
  const late = former.runTodayAction(async (isHere) => {
    await new Promise<void>((resolve) => (finish = resolve));
    // Once the user has changed, the work must not report its result, and the error thrown next
    // must not be shown either.
    if (isHere()) former.tell('Secret approved.');
    throw new Error('secret');
  });
  // Proves that there is something to delete; otherwise the empty values at the end would mean
  // nothing.
  expect([panel?.selected?.row.title, panel?.schedule?.events.length]).toEqual(['Secret', 2]);
  // Reads now stay pending, so data found later could only be left over from the first user.
  read.mockImplementation(async () => new Promise(() => {}));
  await act(async () => {
    endSession();
    store.dispatch({ type: 'auth/logout' });
  });
  // The next user signs in before the old action finishes, which is the moment when its result
  // could reach the wrong person.
  await signIn(8);
  await act(async () => {
    finish();
    await late;
  });
  expect([panel?.selected, panel?.status, panel?.error, panel?.busy]).toEqual([null, null, null, false]);
  expect(panel?.schedule?.events ?? []).toEqual([]);
  // The tray lies outside the page, so it must be told separately to drop the meeting.
  expect(tray).toHaveBeenLastCalledWith(null);
});
