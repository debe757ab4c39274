/*
 * Measures how long the calendar takes to switch from an empty month to a full one. The store is
 * first filled with a signed-in user, the calendar's configuration and the events of both months,
 * so that the views find their data there. The calendar is then rendered once, and its HTML is
 * copied to a second box, where inserting the ready day cells serves as the comparison. Just one
 * of the two boxes is displayed during a measurement. The benchmark starts all this through the
 * global `measureCalendar`.
 */
import { HOUR_MS } from '../../common/durations';
import '@mantine/core/styles.layer.css';
import '../../renderer/app/page.css';
import '../../renderer/app/lateBoundBundles';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { authSliceActions } from '../../renderer/auth/authSlice';
import { bootstrapLoaded } from '../../renderer/bootstrap/desktopBootstrapSlice';
import { CalendarContainer } from '../../renderer/calendar/CalendarContainer';
import { calendarActions, calendarRangeKey } from '../../renderer/calendar/calendarSlice';
import { calendarRangeFor } from '../../renderer/calendar/views/calendarRangeFor';
import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { AppNav } from '../../renderer/foundation/session/AppNav';
import { store } from '../../renderer/foundation/store/store';
import { ToolkitProvider } from '../../renderer/foundation/theme/ToolkitProvider';
import { homeAccountKey } from '../../renderer/home/homeAccountKey';
import { compare } from '../compare';
import { painted } from '../painted';

/**
 * Spread over 42 days, this makes 11 or 12 events a day.
 */
const EVENTS = 500;
const ZONE = 'Europe/Berlin';
const EMPTY_MONTH = '2026-02-10';
const FULL_MONTH = '2026-05-10';

const { dispatch, getState } = store;

/**
 * Measures from the start of `work` until the page is painted. The first `painted()` comes before
 * the clock starts, so that drawing left over from the preparation isn't counted.
 */
async function time(work: () => void): Promise<number> {
  await painted();
  const start = performance.now();
  work();
  await painted();
  return performance.now() - start;
}

/**
 * Puts `count` events into the store for the month around `anchor`, under the key of that month's
 * range.
 */
function holdMonth(anchor: string, count: number): void {
  const { from, to } = calendarRangeFor(anchor, 'month', ZONE, 'monday');
  const own = { account: homeAccountKey(getState()), key: calendarRangeKey('native', from, to), request: from };
  const events = Array.from({ length: count }, (_, index) => {
    // Fills the days in turn, and then starts again one hour later. Event 0 is on the first day at
    // 07:00 UTC, event 43 on the second day at 08:00. Event 499, the last one, starts at 18:00 on
    // day 38, so no event crosses midnight in `ZONE`.
    const start = Date.parse(`${from}T07:00:00Z`) + (index % 42) * 24 * HOUR_MS + Math.floor(index / 42) * HOUR_MS;
    return {
      key: `event ${index}`,
      event_id: String(index),
      title: `Prices for the shop in street ${index}`,
      start: new Date(start).toISOString(),
      end: new Date(start + HOUR_MS / 2).toISOString(),
      all_day: false,
      source: 'native',
    };
  });
  // Both actions carry the same account, key and request, so the data belongs to the request that
  // was started.
  dispatch(calendarActions.started(own));
  const data = { source: 'native', events, status: 'ready' as const, complete: true, generated_at: '' };
  dispatch(calendarActions.received({ ...own, data }));
}

function holdCalendar(): void {
  dispatch(authSliceActions.setCredentials({ sessionId: 'token', currentUserId: 7, isLoggedIn: true }));
  const apps = [{ key: 'calendar', accessible: true }];
  dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  // The account key is derived from the state, so it has to be read after the sign-in and the
  // bootstrap data.
  const own = { account: homeAccountKey(getState()), request: 'config' };
  dispatch(calendarActions.started({ ...own, key: 'config' }));
  // The time zone and the first day of the week must match those in `holdMonth`. Otherwise, the
  // calendar could look for a range other than the one that is filled.
  const data = {
    version: 1 as const,
    time_zone: ZONE,
    week_start: 'monday',
    default_view: 'month' as const,
    narrow_view: 'agenda' as const,
    sources: [{ id: 'native', label: 'Work' }],
    refresh_interval: 3600,
    pending_invites_enabled: true,
    can_create: true,
    rsvp: { states: ['yes'], require_decline_reason: false, decline_reasons: [], allow_comment: true },
    visibility: ['public'],
    web_path: '/',
    create_path: '/',
    integrations_path: '/',
  };
  dispatch(calendarActions.configured({ ...own, data }));
  holdMonth(EMPTY_MONTH, 0);
  holdMonth(FULL_MONTH, EVENTS);
}

function addBox(): HTMLElement {
  const box = document.body.appendChild(document.createElement('div'));
  box.style.cssText = 'display: flex; height: 100vh';
  return box;
}

/**
 * `flushSync` makes React finish rendering before the function returns, so the work falls inside
 * the measured time.
 */
const show = (anchor: string) => flushSync(() => dispatch(calendarActions.anchorChanged(anchor)));
/**
 * Finds the element that holds the day cells through its first cell, so at least one cell has to
 * exist.
 */
const daysIn = (box: Element) => box.querySelector('[data-day]')?.parentElement as HTMLElement;

async function measureMonths(rounds: number): Promise<string[]> {
  holdCalendar();
  const client = addBox();
  const plain = addBox();
  plain.hidden = true;
  dispatch(calendarActions.anchorChanged(FULL_MONTH));
  flushSync(() =>
    createRoot(client).render(
      <Provider store={store}>
        <ToolkitProvider>
          <CalendarContainer active />
        </ToolkitProvider>
      </Provider>,
    ),
  );
  await painted();
  // Requires 126 event buttons, three for each of 42 days, so that a calendar without its events
  // ends the benchmark instead of giving a very short time.
  if (client.querySelectorAll('[data-day] button[title]').length < 3 * 42) throw new Error('The month does not show.');
  // Copies elements and styles, but neither React nor event listeners.
  plain.innerHTML = client.innerHTML;
  const days = daysIn(plain).innerHTML;
  const only = (shown: HTMLElement) => {
    for (const box of [client, plain]) box.style.display = box === shown ? 'flex' : 'none';
  };
  return compare(
    [
      {
        name: `open a month that holds ${EVENTS} events`,
        unit: 'ms',
        floorName: 'the same boxes as ready HTML',
        // Going back to the empty month happens before `time` starts its clock, so just the way to
        // the full month counts.
        measure: () => {
          only(client);
          show(EMPTY_MONTH);
          return time(() => show(FULL_MONTH));
        },
        measureFloor: () => {
          only(plain);
          // The single empty cell stays as a marker. Without it, `daysIn` couldn't find the
          // container when the days are put back.
          daysIn(plain).innerHTML = '<div data-day></div>';
          return time(() => {
            daysIn(plain).innerHTML = days;
          });
        },
      },
    ],
    rounds,
  );
}

declare global {
  // Declared with `var`, because only then does TypeScript treat it as a property of `globalThis`.
  var measureCalendar: (rounds: number) => Promise<string[]>;
}

logFile?.init();
fileLogger.transports.console.level = 'error';
AppNav.Set('domain', location.host);
globalThis.measureCalendar = measureMonths;
