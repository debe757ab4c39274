// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { Notifications } from '@mantine/notifications';
import { act } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { bootstrapLoaded } from '../bootstrap/desktopBootstrapSlice';
import { forgetMoves, openIntendedRow } from '../foundation/inputGuard/movedRows';
import { recordPress } from '../foundation/inputGuard/pointerActivity';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { settle } from '../foundation/testing/settle';
import { translator } from '../foundation/text/translator';
import * as toasts from '../foundation/utils/showToast';
import { failingChanged } from '../server/connectivity/commonSlice';
import { transactions } from '../server/transactions';
import { CalendarContainer } from './CalendarContainer';
import { calendarModel } from './calendarModel';
import { calendarActions } from './calendarSlice';
import { loadCalendarAsync } from './loadCalendarAsync';

/**
 * The fixtures are on this fixed day, and `open` moves the calendar to it, so the tests don't
 * depend on the real date.
 */
const day = '2024-09-06';
/**
 * The five sources matter for the count of requests: one for the configuration and one for each
 * source. Declining needs a reason, so most replies in these tests use "Accept".
 */
const config = {
  version: 1,
  time_zone: 'UTC',
  week_start: 'monday',
  default_view: 'agenda',
  narrow_view: 'day',
  sources: ['native', 'private', 'holidays', 'leave', 'team'].map((id) => ({ id, label: id })),
  refresh_interval: 60,
  pending_invites_enabled: true,
  can_create: true,
  rsvp: { states: ['yes', 'no'], require_decline_reason: true, decline_reasons: [['ill', 'Ill']], allow_comment: true },
  visibility: ['public'],
  web_path: '/',
  create_path: '/',
  integrations_path: '/',
};
/**
 * The title is also the event's ID, so tests can recognise a request for details by the title. A
 * start of ten characters, such as "2024-09-06", makes an all-day event.
 */
const row = (source: string, title: string, start: string, end = `${day}T23:00Z`) => ({
  key: title,
  event_id: title,
  title,
  start,
  end,
  all_day: start.length === 10,
  source,
});
/**
 * By default, the user can reply to the event but can't edit or cancel it. `more` overrides single
 * fields.
 */
const detailOf = (title: string, more: object = {}) => ({
  event: {
    id: title,
    title,
    occurrence_id: '',
    revision: '1',
    start: `${day}T09:00Z`,
    end: `${day}T10:00Z`,
    recurring: false,
    cancelled: false,
    all_day: false,
    can_edit: false,
    can_cancel: false,
    can_edit_in_browser: false,
    can_view_attendees: false,
    response: 'pending',
    can_respond: true,
    edit_path: '',
    web_path: '',
    rsvp_scopes: ['series'],
    ...more,
  },
});

/**
 * The events that the simulated server holds for each source. A change takes effect at the next
 * load.
 */
const rows = new Map<string, object[]>();
/**
 * Tests replace this function to delay, change or refuse the details of an event.
 */
let readEvent = async (title: string): Promise<unknown> => detailOf(title);
/**
 * Answers three kinds of request: the configuration, the events of a source, and all others. For
 * the last kind, the second-to-last part of the path goes to `readEvent`, so a path that ends in
 * "/Lunch/x" asks for "Lunch".
 */
const respond = async (path: string): Promise<unknown> => {
  const { pathname, searchParams } = new URL(path, 'https://acme.example');
  if (pathname.endsWith('/config')) return config;
  const source = searchParams.get('source') ?? '';
  if (source) return { source, events: rows.get(source) ?? [], status: 'ready', complete: true, generated_at: '' };
  return readEvent(pathname.split('/').at(-2) ?? '');
};
const read = vi.fn(respond);
/**
 * All changes go through this one mock, whichever HTTP method is used, so a test can count them
 * together.
 */
const write = vi.fn(async (..._sent: unknown[]): Promise<unknown> => ({}));

/**
 * The bootstrap data must list the calendar as accessible in addition to the sign-in itself.
 */
const signIn = (currentUserId: number) =>
  act(async () => {
    store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true }));
    const apps = [{ key: 'calendar', accessible: true }];
    store.dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  });
/**
 * Finds the first button in the document that contains the text. "Cancel" therefore also matches
 * "Cancel event" if that button comes first. A missing button throws, so a test can't silently
 * press nothing.
 */
const buttonOf = (text: string) => {
  const found = [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.includes(text));
  if (!found) throw new Error(`No button says ${text}.`);
  return found;
};
const press = (text: string) =>
  act(async () => {
    buttonOf(text).click();
    await settle();
  });
const seen = () => document.body.textContent ?? '';

/**
 * Renders the panel with the notifications and waits for its first load. An inactive panel is left
 * alone, so that a test can prove that it requests nothing. The returned function draws again in
 * the same page, and drawing null removes the calendar.
 */
async function open(active = true) {
  const draw = pageForTest();
  await draw(
    <>
      <Notifications />
      <CalendarContainer active={active} />
    </>,
  );
  await act(async () => settle());
  if (active) {
    await act(async () => {
      store.dispatch(calendarActions.anchorChanged(day));
      await settle();
    });
  }
  return draw;
}

beforeEach(async () => {
  // jsdom has no `scrollIntoView`, so calling it would throw.
  Element.prototype.scrollIntoView = vi.fn();
  // The store and the session are shared by all tests in this file, so both are ended and reset
  // before the mocks are set up.
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
  rows.clear();
  rows.set('native', [row('native', 'Standup', `${day}T09:00Z`), row('native', 'Lunch', `${day}T12:00Z`)]);
  readEvent = async (title) => detailOf(title);
  read.mockReset().mockImplementation(respond);
  write.mockReset().mockResolvedValue({});
  vi.spyOn(transactions, 'getRequest').mockImplementation(read);
  for (const verb of ['postRequest', 'patchRequest', 'deleteRequest'] as const) {
    // The method's name is put before the original arguments, so the headers remain the last
    // argument of a recorded call.
    vi.spyOn(transactions, verb).mockImplementation((...sent: unknown[]) => write(verb, ...sent));
  }
  // The sign-in comes last, when the requests already go to the mocks.
  await signIn(7);
});

it('the calendar panel loads the user’s calendars only when it is visible, and at most four at a time', async () => {
  const draw = await open(false);
  expect(read).not.toHaveBeenCalled();
  let running = 0;
  let most = 0;
  // Each request stays open until `settle` has finished, so simultaneous requests overlap and
  // `most` records their highest number.
  vi.spyOn(transactions, 'getRequest').mockImplementation(async (path: string) => {
    running += 1;
    most = Math.max(most, running);
    await settle();
    running -= 1;
    return read(path);
  });
  await draw(<CalendarContainer active />);
  // Six requests are one for the configuration and five for the sources. They can't all run at
  // once, which makes the limit of four visible.
  await vi.waitFor(() => act(async () => expect(read).toHaveBeenCalledTimes(6)));
  expect(most).toBe(4);
});

it('shows all buttons of the header while the configuration is loading, so that no button moves under the mouse later', async () => {
  // A promise that never resolves keeps the configuration loading for the whole test.
  read.mockReturnValue(new Promise(() => {}));
  await open();
  expect([buttonOf('Invitations').disabled, buttonOf('Create event').disabled]).toEqual([true, true]);
});

it('the calendar sorts events by time, even if their UTC offsets differ', async () => {
  // 10:00 at offset -04:00 is 14:00 UTC, which is after 13:00 UTC. A comparison of the texts would
  // put "Early" first.
  rows.set('native', [row('native', 'Early', `${day}T10:00:00-04:00`), row('native', 'Day', day, '2024-09-07')]);
  rows.set('private', [row('private', 'Earlier', `${day}T13:00:00Z`)]);
  await open();
  const { events } = calendarModel(store.getState().calendar, false, day);
  expect(events.map(({ title }) => title)).toEqual(['Day', 'Earlier', 'Early']);
  store.dispatch(calendarActions.viewChanged('week'));
  // With the second argument true, the week view gives way to "day", which is the `narrow_view` of
  // the configuration.
  expect(calendarModel(store.getState().calendar, true, day).view).toBe('day');
});

it('shows the known events of a day at once when the user clicks on the day in a larger view', async () => {
  rows.set('native', [row('native', 'Stand-up', `${day}T10:00Z`)]);
  await open();
  // From here on no request ends, so an event on the screen can come only from what was loaded
  // before.
  read.mockReturnValue(new Promise(() => {}));
  await act(async () => store.dispatch(calendarActions.viewChanged('day')));
  expect(seen()).toContain('Stand-up');
  expect(seen()).toContain('Updating events…');
});

it('shows that the agenda is loading if none of the known events are on its days', async () => {
  await open();
  await act(async () => store.dispatch(calendarActions.viewChanged('month')));
  // The month is loaded by now, so events are known, but they are all on 6 September. The agenda
  // is then opened for the following day while its own request hangs.
  read.mockReturnValue(new Promise(() => {}));
  await act(async () => store.dispatch(calendarActions.anchorChanged('2024-09-07')));
  await act(async () => store.dispatch(calendarActions.viewChanged('agenda')));
  expect(document.querySelector('[role=status][aria-label]')).not.toBeNull();
});

it.each(['agenda', 'week'] as const)(
  'a click still opens the event that was below the pointer when another one has just disappeared: %s view',
  async (view) => {
    const events = [row('native', 'Lunch', `${day}T12:00Z`), row('native', 'Picnic', `${day}T15:00Z`)];
    rows.set('native', [row('native', 'Standup', `${day}T09:00Z`), ...events]);
    await open();
    await act(async () => store.dispatch(calendarActions.viewChanged(view)));
    await act(settle);
    // This selector covers both layouts: rows in the agenda and positioned events in the week.
    const listed = () => [...document.querySelectorAll('[data-arrow-row], [data-slots] [title]')];
    // Each event is 50 pixels high.
    vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function box(this: HTMLElement) {
      const place = listed().indexOf(this);
      // Elements that are not events get one tall box. An event's box depends on its present place
      // in the list, so it moves up when an earlier event disappears.
      return place < 0 ? new DOMRect(0, 0, 100, 1000) : new DOMRect(0, place * 50, 100, 50);
    });
    // Movements from the first drawing are forgotten, so that the refresh below is the only one
    // that counts.
    forgetMoves();
    rows.set('native', events);
    await act(async () => document.querySelector<HTMLElement>('[aria-label="Refresh Calendar"]')?.click());
    await vi.waitFor(() => act(async () => expect(listed()).toHaveLength(2)));
    // "Standup" is gone, so "Lunch" has moved from 50–100 to 0–50 pixels, and "Picnic" from
    // 100–150 to 50–100. The click at 60 hits "Picnic", but "Lunch" was there a moment ago.
    const [, target] = listed();
    const click = { clientX: 1, clientY: 60, detail: 1, timeStamp: performance.now(), target } as unknown as MouseEvent;
    recordPress(click);
    await act(async () => void openIntendedRow(click));
    expect([...document.querySelectorAll('[role=dialog] h2')].map((title) => title.textContent)).toContain('Lunch');
  },
);

it('ignores a late response for an earlier event, and shows a message when an event no longer exists', async () => {
  await open();
  // Keeps the response for "Standup" open until "Lunch" has been shown, so the responses arrive in
  // the reverse order of the clicks.
  let respondLate = (_response: unknown) => {};
  readEvent = () => new Promise((resolve) => (respondLate = resolve));
  await press('Standup');
  readEvent = async (title) => detailOf(title, { description_rich: '<p>Soup</p>' });
  await press('Lunch');
  await act(async () => respondLate(detailOf('Standup', { description_rich: '<p>Old</p>' })));
  expect(seen()).toContain('Soup');
  expect(seen()).not.toContain('Old');
  readEvent = async () => {
    // Failures are plain objects with a code and a status, not instances of `Error`.
    throw { error: { message: 'Gone.', code: 'not_found' }, status: 404 };
  };
  await press('Standup');
  expect(seen()).toContain('This event is no longer available.');
});

it('after a click on "Accept", "Save response" is in view, however long the description is', async () => {
  const shown: (string | null)[] = [];
  // Records the text of each element that is scrolled into view. The row of buttons is recognised
  // by its joined labels.
  Element.prototype.scrollIntoView = function () {
    shown.push(this.textContent);
  };
  onTestFinished(() => void Reflect.deleteProperty(Element.prototype, 'scrollIntoView'));
  await open();
  await press('Lunch');
  // Opening the event may scroll too, and that is not what this test measures.
  shown.length = 0;
  await press('Accept');
  expect(shown).toEqual(['CancelSave response']);
});

it('a double click sends the reply to an invitation only once, and the reply is kept after an error', async () => {
  await open();
  await press('Lunch');
  await press('Accept');
  // Keeps the first save open, so that the second click happens while it is running, and then lets
  // it fail.
  let reject = () => {};
  write.mockImplementationOnce(
    () => new Promise((_, fail) => (reject = () => fail({ error: 'Too late.', status: 422 }))),
  );
  await press('Save response');
  // The button has changed its label during the save, so the second click has to look for the new
  // one.
  await act(async () => buttonOf('Saving…').click());
  await act(async () => {
    reject();
    await settle();
  });
  expect(write).toHaveBeenCalledTimes(1);
  expect(seen()).toContain('Too late.');
  // The failed reply is still unsaved, so opening another event asks before the reply is lost.
  await press('Standup');
  expect(seen()).toContain('Your unsaved event changes will be lost.');
  await press('Keep editing');
  await press('Save response');
  expect(seen()).toContain('Response saved.');
  // A retry has the same idempotency key.
  const keys = write.mock.calls.map((sent) => (sent.at(-1) as Record<string, string>)['Idempotency-Key']);
  expect(keys[0]).toBe(keys[1]);
});

it('an answered invitation is no longer in the list of invitations, even while the list loads again', async () => {
  const invitations = ['Picnic', 'Dinner'].map((title) => ({ id: title, event_id: title, title }));
  // The request for the invitations has "calendar" as the second-to-last part of its path, so
  // `readEvent` receives that word instead of a title.
  readEvent = async (title) => (title === 'calendar' ? { rows: invitations } : detailOf(title));
  await open();
  await press('Invitations');
  await press('Picnic');
  await press('Accept');
  await press('Save response');
  // The reloaded list never arrives. "Picnic" can therefore be missing only because the reply
  // itself removed it from the known list.
  readEvent = () => new Promise(() => {});
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Back to list"]')?.click());
  expect([seen().includes('Picnic'), seen().includes('Dinner')]).toEqual([false, true]);
});

it('when the user cancels a reply to an invitation, the keyboard focus stays in the drawer', async () => {
  await open();
  await press('Lunch');
  await press('Accept');
  // `click` doesn't move the focus in jsdom, so the test does it. The focused button then
  // disappears, and without further action the focus would fall back to the page's body.
  buttonOf('Cancel').focus();
  await press('Cancel');
  expect(document.activeElement?.closest('[role=dialog]')).toBeTruthy();
});

it('when the user decides not to cancel an event, the keyboard focus returns to the button "Cancel event"', async () => {
  readEvent = async (title) => detailOf(title, { can_cancel: true });
  await open();
  await press('Lunch');
  await press('Cancel event');
  // The focus goes to the button that keeps the event, so pressing Enter at once doesn't cancel
  // it.
  expect(document.activeElement).toBe(buttonOf('Keep event'));
  await press('Keep event');
  expect(document.activeElement).toBe(buttonOf('Cancel event'));
});

const comment = () => document.querySelector('textarea');
const writeComment = (text: string) =>
  act(async () => {
    const field = comment();
    // React remembers the value that was set through the element itself and would ignore the input
    // event as no change. The setter of the prototype goes round this memory.
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(field, text);
    field?.dispatchEvent(new Event('input', { bubbles: true }));
    await settle();
  });

it('restores an unsent reply to an invitation when the calendar is opened again', async () => {
  const draw = await open();
  await press('Lunch');
  await press('Accept');
  await writeComment('A bit late');
  // Drawing null removes the calendar with all its component state, so the comment must come back
  // from somewhere else.
  await draw(null);
  await draw(<CalendarContainer active />);
  await vi.waitFor(async () => {
    await act(settle);
    expect(comment()?.value).toBe('A bit late');
  });
  await press('Save response');
  expect(JSON.stringify(write.mock.calls)).toContain('A bit late');
  // After a successful save, opening the calendar again must not bring the sent reply back as a
  // draft.
  await draw(null);
  await draw(<CalendarContainer active />);
  await act(async () => settle());
  expect(comment()).toBeNull();
});

it('after a reply to an invitation, reloads the events of every calendar view', async () => {
  await open();
  const show = (view: 'month' | 'day') =>
    act(async () => {
      store.dispatch(calendarActions.viewChanged(view));
      await settle();
    });
  // Both views are loaded before the reply, so the month already has its own known events. They
  // would stay out of date if only the visible day were loaded again.
  await show('month');
  await show('day');
  await press('Lunch');
  await press('Accept');
  // The server's events change just before the save. "Lunch" would still be in the month if it
  // were drawn from the earlier load.
  rows.set('native', [row('native', 'Picnic', `${day}T12:00Z`)]);
  await press('Save response');
  await show('month');
  expect([...document.querySelectorAll('[data-day] button[title]')].map((event) => event.textContent)).toEqual([
    'Picnic',
  ]);
});

/**
 * Finds an input by the beginning of its label, because a label may contain more text than its
 * name. `control` is the input that belongs to the label.
 */
const field = (label: string) =>
  [...document.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(label))
    ?.control as HTMLInputElement;
const writeInto = (label: string, text: string) =>
  act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field(label), text);
    field(label).dispatchEvent(new Event('input', { bubbles: true }));
  });
const submit = () =>
  act(async () => {
    // Unlike `submit`, `requestSubmit` fires the submit event, on which the form's own checks
    // depend.
    document.querySelector('form')?.requestSubmit();
    await settle();
  });

it('the draft of a new event survives an error and a sign-out, but is never shown to another user', async () => {
  await open();
  const proposed = { title: 'Secret', description: '', start: day, end: day, allDay: true, timeZone: 'UTC' };
  await act(async () => {
    // The request names the account for which it was made, in the same way as the calendar's state
    // does.
    store.dispatch(calendarActions.eventRequested({ account: store.getState().calendar.account, event: proposed }));
    await settle();
  });
  expect(field('Title').value).toBe('Secret');
  // The keyboard focus moves to the first required field that is empty.
  await writeInto('Title', ' ');
  await submit();
  expect(document.activeElement).toBe(field('Title'));
  await writeInto('Title', 'Secret');
  await submit();
  const problem = () => document.querySelector('form [role=alert]');
  // The title is filled in again, so the location is now the first required field that is empty,
  // and it gets the focus with an error message.
  expect([document.activeElement, problem()]).toEqual([field('Location'), expect.anything()]);
  await writeInto('Location', 'Room 1');
  expect(problem()).toBeNull();
  // The server refuses the event after the form's checks have passed. The draft must survive this
  // as well.
  write.mockRejectedValueOnce({ error: { message: 'You can’t create events.', code: 'forbidden' }, status: 403 });
  await submit();
  expect([field('Title').value, seen().includes('You can’t create events.')]).toEqual(['Secret', true]);
  await act(async () => {
    endSession();
    store.dispatch({ type: 'auth/logout' });
  });
  // User 8 has no events of their own, so "Standup" on the screen could only be left over from
  // user 7.
  rows.clear();
  await signIn(8);
  await act(async () => settle());
  expect(document.querySelector('form')).toBeNull();
  expect(seen()).not.toMatch(/Secret|Standup/);

  // The draft of the event is open again when its author signs in.
  await act(async () => endSession());
  await signIn(7);
  await act(async () => settle());
  expect([field('Title').value, field('Location').value]).toEqual(['Secret', 'Room 1']);
  // The draft outlives a sign-out, so it would also outlive this test. It is discarded here.
  await press('Cancel');
  await press('Discard changes');
});

it('moves a new event to a future time if its start has passed while the computer was asleep', async () => {
  // `setTimeout` is not faked, so waits that use it still end by themselves.
  vi.useFakeTimers({ now: Date.parse(`${day}T09:40Z`), toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  await open();
  await press('Create event');
  const times = () => ['Starts', 'Ends'].map((name) => field(name).value);
  // Setting the time fires no timers, just as a sleeping computer runs none. The following second
  // lets the intervals notice the jump.
  const wakeAt = (now: string) => {
    vi.setSystemTime(Date.parse(now));
    return act(async () => vi.advanceTimersByTime(1000));
  };
  // At 09:40, a new event starts at the next full hour and lasts one hour.
  expect(times()).toEqual([`${day}T10:00`, `${day}T11:00`]);
  // The user types a title without changing the start, which has already passed. The start must still be moved to the
  // future.
  vi.setSystemTime(Date.parse(`${day}T10:01Z`));
  await writeInto('Title', 'Picnic');
  await wakeAt('2024-09-07T12:30Z');
  // At 12:30 on the next day, the next full hour is 13:00. The length of one hour and the typed
  // title are kept.
  expect([field('Title').value, ...times()]).toEqual(['Picnic', '2024-09-07T13:00', '2024-09-07T14:00']);
  await press('Cancel');
  await press('Discard changes');

  // The user has typed nothing, so the editor closes without a question.
  await act(async () => store.dispatch(calendarActions.anchorChanged('2024-09-07')));
  await press('Create event');
  // Moving the times automatically doesn't count as a change by the user, even over two days.
  await wakeAt('2024-09-09T12:30Z');
  expect(times()[0]).toBe('2024-09-09T13:00');
  await press('Cancel');
  expect(seen()).not.toContain('Discard changes');
});

it('a new event is today if the user has looked at an earlier day before, but not while only that day is visible', async () => {
  // The clock says 7 September, while `open` moves the calendar to 6 September. The two dates must
  // differ to show which one a new event takes.
  vi.useFakeTimers({ now: Date.parse('2024-09-07T08:20Z'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  await open();
  await press('Create event');
  expect(field('Starts').value).toBe('2024-09-07T09:00');
  await press('Cancel');
  await act(async () => store.dispatch(calendarActions.viewChanged('day')));
  await press('Create event');
  // In the day view, the visible day gives the date and the clock gives the time: 08:20 leads to
  // 09:00 on 6 September.
  expect(field('Starts').value).toBe(`${day}T09:00`);
});

/** Opens an event, and returns a function that waits until it has been loaded again. */
async function openRefreshedEvent() {
  // The clock stands before the event at 09:00, and the intervals are faked so that the returned
  // function can trigger the refresh.
  vi.useFakeTimers({ now: Date.parse(`${day}T08:00Z`), toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  await open();
  await press('Lunch');
  return () =>
    act(async () => {
      vi.advanceTimersByTime(90_000);
      await settle();
    });
}

it.each([
  ['on "Today"', ['Today']],
  ['back to the current day', ['Today', 'Next date range', 'Previous date range']],
])('after a click %s, shows the new day when the app has been running overnight', async (_, names) => {
  // One minute before midnight on the last day of the year, so day, month and year all change at
  // once.
  vi.useFakeTimers({ now: Date.parse('2026-12-31T23:59Z'), toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  await open();
  act(() => void store.dispatch(calendarActions.viewChanged('day')));
  // Some of these buttons show an icon and are found by their label, the others by their text.
  for (const name of names)
    await act(async () => (document.querySelector<HTMLElement>(`[aria-label="${name}"]`) ?? buttonOf(name)).click());
  expect(seen()).toContain('December 31, 2026');
  await act(async () => {
    // Two minutes later it is 00:01 on 1 January. The calendar follows because the user was last
    // on the current day.
    vi.advanceTimersByTime(120_000);
    await settle();
  });
  expect(seen()).toContain('January 1, 2027');
});

it('"Today" scrolls the agenda back to today', async () => {
  // Without fake timers, this changes the date alone, and all timers remain real.
  vi.setSystemTime(`${day}T08:00Z`);
  onTestFinished(() => void vi.useRealTimers());
  await open();
  await act(async () => store.dispatch(calendarActions.viewChanged('agenda')));
  const agenda = () => document.querySelector('[data-moving-rows]') as Element;
  // jsdom does no layout, so the scroll position is set by hand instead of by scrolling.
  agenda().scrollTop = 500;
  await press('Today');
  expect(agenda().scrollTop).toBe(0);
});

it('keeps the comment that the user is writing when the event ends and can no longer be accepted', async () => {
  const wait = await openRefreshedEvent();
  await press('Accept');
  await writeComment('A bit late');
  // The next refresh says that a reply is no longer possible. The form stays open for the unsaved
  // comment, and goes away once the user cancels.
  readEvent = async (title) => detailOf(title, { can_respond: false });
  await wait();
  expect(comment()?.value).toBe('A bit late');
  await press('Cancel');
  expect(comment()).toBeNull();
});

it('updates an open event when somebody moves it, and closes it when somebody cancels it', async () => {
  const wait = await openRefreshedEvent();
  // The configuration's time zone is UTC, so 12:30Z is shown as 12:30 PM without conversion.
  readEvent = async (title) => detailOf(title, { start: `${day}T12:30Z`, end: `${day}T13:00Z` });
  await wait();
  expect(seen()).toContain('12:30 PM – 1:00 PM');
  readEvent = async () => {
    throw { error: { message: 'Gone.', code: 'not_found' }, status: 404 };
  };
  await wait();
  expect(seen()).toContain('This event is no longer available.');
});

it('keeps unsaved changes to an event that was deleted, or whose calendar was removed', async () => {
  // The location is required. Without one, the form would stop the save before it reached the
  // server.
  readEvent = async (title) => detailOf(title, { can_edit: true, location_physical: 'Room 1' });
  const draw = await open();
  await press('Lunch');
  await press('Edit event');
  await writeInto('Title', 'Long lunch');
  write.mockRejectedValueOnce({ error: { message: 'Gone.', code: 'not_found' }, status: 404 });
  await submit();
  // A closed editor can remain in the document inside an inert element. The tests therefore look
  // for `inert` and not for a missing field.
  expect(field('Title').closest('[inert]')).toBeNull();
  expect([field('Title').value, seen().includes('This event is no longer available.')]).toEqual(['Long lunch', true]);

  const { sources } = config;
  // `config` is shared by all tests, so the full list of sources must come back even if this test
  // fails.
  onTestFinished(() => {
    config.sources = sources;
  });
  // Removes "native", the source to which "Lunch" belongs, so the event has lost its calendar as
  // well.
  config.sources = sources.slice(1);
  await draw(null);
  await draw(<CalendarContainer active />);
  await act(() => store.dispatch(loadCalendarAsync()));
  await act(async () => settle());
  const title = field('Title');
  expect(title.value).toBe('Long lunch');
  await act(async () => settle());
  // This compares the element, not its value. A rebuilt form would have a new input, and the user
  // would lose the focus and the cursor position.
  expect(field('Title')).toBe(title);
  // When the event is saved, the editor closes.
  await submit();
  expect(title.closest('[inert]')).not.toBeNull();
});

it('asks before creating an event if the user has typed a guest’s name but not added the guest', async () => {
  await open();
  // The second round shows that the editor starts with an empty guest field and asks again. `at`
  // is the number of events created before the question is answered: 0, then 1.
  for (const [at, title] of ['First', 'Second'].entries()) {
    await press('Create event');
    expect(field('Invite people').value).toBe('');
    await writeInto('Title', title);
    await writeInto('Location', 'Room 1');
    await writeInto('Invite people', 'le');
    await submit();
    expect([write.mock.calls.length, seen().includes('Not added: le')]).toEqual([at, true]);
    await press('Leave out');
  }
  expect(write).toHaveBeenCalledTimes(2);
});

it('invites a guest whom the user has found by name', async () => {
  const people = [{ id: '9', name: 'Lena Fischer' }];
  // Only the search for "le" finds somebody. All other requests get their usual answers.
  read.mockImplementation(async (path) => (path.includes('people?q=le') ? { people } : respond(path)));
  await open();
  await press('Create event');
  await writeInto('Title', 'Picnic');
  await writeInto('Location', 'Lake');
  await writeInto('Invite people', 'le');
  // The search may start with a delay after typing, so the test waits until the name appears.
  await vi.waitFor(async () => {
    await act(async () => settle());
    expect(seen()).toContain('Lena Fischer');
  });
  await act(async () => document.querySelector<HTMLElement>('[data-testid=match]')?.click());
  await submit();
  // The request must contain the person's ID and not the two letters that were typed.
  expect(JSON.stringify(write.mock.calls)).toContain('"invitee_ids":["9"]');
});

it('finds a time zone by its present name, even if the browser only lists its old name', async () => {
  await open();
  await press('Create event');
  // The old name is "Asia/Calcutta", which doesn't contain "kolkata". A search in the old names
  // alone would find nothing.
  await writeInto('Time zone', 'kolkata');
  await act(async () => settle());
  expect(seen()).toContain('Asia/Kolkata');
});

it('closes the editor when the user continues in the browser', async () => {
  await open();
  await press('Create event');
  // The input is kept in a variable, so the test can check the same element after the editor has
  // closed.
  const form = field('Title');
  expect(form.closest('[inert]')).toBeNull();
  await press('More options in browser');
  expect(form.closest('[inert]')).not.toBeNull();
});

it('the user can leave the calendar while an event is being saved, and a toast tells them if saving fails', async () => {
  await open();
  await press('Create event');
  await writeInto('Title', 'Picnic');
  await writeInto('Location', 'Lake');
  // Keeps the save open while the user leaves, and then refuses it.
  let refuse = () => {};
  write.mockImplementationOnce(
    () => new Promise((_, fail) => (refuse = () => fail({ error: 'Too late.', status: 422 }))),
  );
  await submit();
  // The calendar is rendered without the app's rail, so the test adds one with the same attribute.
  // Its listener shows whether the click gets through.
  const rail = document.createElement('nav');
  rail.setAttribute('data-app-rail', '');
  rail.innerHTML = '<button type="button">Chats</button>';
  const leave = vi.fn();
  rail.addEventListener('click', leave);
  document.body.append(rail);
  // The mock returns a known ID, so the test can tell later whether this very toast is hidden.
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('refusal');
  const hide = vi.spyOn(toasts, 'hideToast');
  await press('Chats');
  // While the save is running, the click reaches the rail and no question about lost changes
  // appears.
  expect([leave.mock.calls.length, seen().includes('will be lost')]).toEqual([1, false]);
  await act(async () => {
    refuse();
    await settle();
  });
  expect(toast).toHaveBeenCalledWith('Picnic: Too late.', 'error', { autoClose: false });
  expect(field('Title').value).toBe('Picnic');
  rail.remove();
  // The toast with the error disappears when the user saves the event again.
  expect(hide).not.toHaveBeenCalledWith('refusal');
  await submit();
  expect(hide).toHaveBeenCalledWith('refusal');
});

it('the calendar loads its configuration again when an outage is over', async () => {
  const setFailing = (isFailing: boolean) =>
    act(async () => {
      store.dispatch(failingChanged({ isFailing }));
      await settle();
    });
  // The outage begins before the calendar opens, so its first request for the configuration fails.
  await setFailing(true);
  read.mockRejectedValue({ status: 503 });
  await open();
  expect(seen()).toContain('Retry');
  // Nobody presses "Retry". The end of the outage alone must start the new request.
  read.mockReset().mockResolvedValue(config);
  await setFailing(false);
  expect(seen()).not.toContain('Retry');
});

it('the calendar continues to refresh after the system clock was set back', async () => {
  await open();
  // Requests from opening the calendar are forgotten, so that the last check counts only the
  // refresh.
  read.mockClear();
  // The clock goes back by one day (86,400,000 ms), so the last load seems to lie in the future
  // and its age is negative.
  vi.useFakeTimers({ now: Date.now() - 86_400_000, toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  await act(async () => {
    window.dispatchEvent(new Event('focus'));
    await settle();
  });
  expect(read).toHaveBeenCalled();
});

it('the button for the default view begins with a capital letter even in German, where the name of the view comes first', async () => {
  // Only the two texts that matter are translated. The view's name comes first here, so it
  // supplies the first letter of the button.
  translator.addLanguage('de', { calendar_use_default: '{{view}} als Standard', calendar_view_agenda: 'Terminliste' });
  translator.changeLanguage('de');
  onTestFinished(() => translator.changeLanguage());
  await open();
  await act(async () => document.querySelector<HTMLElement>('[aria-label^="Calendar sources"]')?.click());
  expect(seen()).toContain('Terminliste als Standard');
});
