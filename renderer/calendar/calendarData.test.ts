// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { homeAccountKey } from '../home/homeAccountKey';
import { transactions } from '../server/transactions';
import type { CalendarEventDetail } from './calendarSchemas';
import { cancelCalendarEvent, replyToCalendarEvent, saveCalendarEvent } from './calendarService';
import { calendarActions, calendarRangeKey } from './calendarSlice';
import type { EventDraft } from './event/eventDraft';
import { loadCalendarAsync } from './loadCalendarAsync';
import { htmlToText } from './looseFields';

/**
 * Exercises the calendar's state and its requests through the real store, while the request
 * methods of `transactions` are replaced by two mocks, `read` and `write`. The loading tests queue
 * an answer in `read`, dispatch `loadCalendarAsync` and then inspect the calendar slice. The tests
 * for changes call the service functions directly and inspect the arguments that reached `write`.
 * All of them share one store, so it must be emptied and a user signed in before each test. The
 * table at the end checks `htmlToText` without the store.
 */
const { dispatch, getState } = store;
const calendar = () => getState().calendar;
const read = vi.fn<(path: string) => Promise<unknown>>();
/**
 * One mock serves three request methods, so the verb is put in front of the arguments to tell them
 * apart. In `write.mock.calls`, index 0 is the verb, 1 the path and 2 the body.
 */
const write = vi.fn(async (..._sent: unknown[]): Promise<unknown> => ({}));

/**
 * Builds a configuration with one calendar per ID. The default view is "month" because the slice
 * starts with "week", so a test can tell whether the view came from the configuration.
 */
const config = (...ids: string[]) => ({
  version: 1,
  time_zone: 'Europe/Berlin',
  week_start: 'sunday',
  default_view: 'month',
  narrow_view: 'day',
  sources: ids.map((id) => ({ id, label: id })),
  refresh_interval: 60,
  pending_invites_enabled: true,
  can_create: true,
  rsvp: {
    states: ['yes', 'no'],
    require_decline_reason: false,
    decline_reasons: [['ill', 'Ill']],
    allow_comment: true,
  },
  visibility: ['public'],
  web_path: '/apps/calendar',
  create_path: '/apps/calendar/new',
  integrations_path: '/apps/calendar/connect',
});
/**
 * The title is also the event's key. `source` stays "native" even in an answer for another
 * calendar, which the slice tolerates because it stores answers under the key of the request.
 */
const range = (title: string, status = 'ready') => ({
  source: 'native',
  events: [
    { key: title, title, start: '2024-09-06T09:00:00Z', end: '2024-09-06T10:00:00Z', all_day: false, source: 'native' },
  ],
  status,
  complete: true,
  generated_at: '2024-09-06T00:00:00Z',
});
/**
 * The last date is the first day after the range, so this is Monday to Sunday. The key becomes
 * `native|2024-09-02|2024-09-09`.
 */
const week = ['native', '2024-09-02', '2024-09-09'] as const;
const stored = () => calendar().ranges[calendarRangeKey(...week)];

beforeEach(() => {
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // `mockReset` also drops answers that an earlier test has queued. `mockClear` below forgets only
  // the calls, so that `write` keeps its implementation.
  read.mockReset();
  write.mockClear();
  vi.spyOn(transactions, 'getRequest').mockImplementation(read);
  for (const verb of ['postRequest', 'patchRequest', 'deleteRequest'] as const) {
    vi.spyOn(transactions, verb).mockImplementation((...sent: unknown[]) => write(verb, ...sent));
  }
});

describe('loading the events between two dates', () => {
  it('keeps the calendar’s events when loading them again fails, but not when the calendar no longer exists', async () => {
    read.mockResolvedValue(range('Standup'));
    await dispatch(loadCalendarAsync(...week));
    // This request succeeds, but its status says that the calendar couldn't be read. The reducer
    // then sets only the error, and the empty list must not replace the events loaded before.
    read.mockResolvedValue({ ...range('nothing', 'error'), events: [] });
    await dispatch(loadCalendarAsync(...week));
    expect(stored()).toMatchObject({
      loading: false,
      error: 'calendar_source_failed',
      data: { events: [{ title: 'Standup' }] },
    });
    read.mockRejectedValue({ error: 'Later', errorType: 'SESSION_REFRESH_UNAVAILABLE', status: 401 });
    await dispatch(loadCalendarAsync(...week));
    expect(stored()).toMatchObject({ data: { events: [{ title: 'Standup' }] } });
    // Unlike the 401 above, a 404 must reach the `failed` action as forbidden, since only then
    // does the reducer set the data to null. The message is nested in an object here, and is a
    // plain string above.
    read.mockRejectedValue({ error: { message: 'Gone' }, status: 404 });
    await dispatch(loadCalendarAsync(...week));
    expect(stored()).toMatchObject({ error: 'Gone', data: null });
  });

  it('keeps the events of the 48 date ranges that were loaded last, and ranges that are still loading', async () => {
    read.mockResolvedValue(range('x'));
    const from = (day: number) => `2024-01-${day}`;
    // Each range needs its own `updatedAt`, because the oldest is deleted first, and real loads
    // could finish within the same millisecond. Only `Date` is faked, so that real timers continue
    // to run.
    vi.useFakeTimers({ toFake: ['Date'] });
    const account = homeAccountKey(getState());
    // This range never gets an answer and therefore stays in the loading state. The account must
    // be that of the signed-in user, otherwise the next load would replace the whole state.
    dispatch(calendarActions.started({ account, key: 'native|running|', request: 'r' }));
    for (let day = 1; day <= 49; day++) {
      vi.setSystemTime(day * 1000);
      await dispatch(loadCalendarAsync('native', from(day), ''));
    }
    vi.useRealTimers();
    const kept = Object.keys(calendar().ranges);
    // When day 49 is stored, 48 other ranges are not loading. One more than the 47 allowed is
    // deleted, which is day 1 with the lowest time. Days 2 to 49 and the running range make 49.
    expect(kept).toHaveLength(49);
    expect(kept).not.toContain(`native|${from(1)}|`);
    expect(kept).toEqual(expect.arrayContaining(['native|running|', `native|${from(2)}|`, `native|${from(49)}|`]));
  });
});

describe('the calendar’s configuration', () => {
  it('when the calendar’s configuration is loaded again, the selected view stays, and the events of removed calendars are deleted', async () => {
    read.mockResolvedValueOnce(config('native', 'work'));
    await dispatch(loadCalendarAsync());
    expect(calendar().view).toBe('month');
    dispatch(calendarActions.viewChanged('day'));
    dispatch(calendarActions.filtersChanged(['work', 'native']));
    // The answers are used up in the order of the requests, so the two loads below must be awaited
    // one after the other.
    read.mockResolvedValueOnce(range('own')).mockResolvedValueOnce(range('other'));
    await dispatch(loadCalendarAsync(...week));
    await dispatch(loadCalendarAsync('work', '2024-09-02', '2024-09-09'));
    read.mockResolvedValueOnce(config('native'));
    await dispatch(loadCalendarAsync());
    // The default view applies only while no configuration is stored, so "day" survives the second
    // load. The filter loses "work", and so do the ranges, whose calendar is read from their key.
    expect(calendar()).toMatchObject({ view: 'day', filters: ['native'] });
    expect(Object.keys(calendar().ranges)).toEqual([calendarRangeKey(...week)]);
  });

  it('keeps the calendar’s data if its new configuration is unsupported, but deletes the data if access is denied', async () => {
    read.mockResolvedValueOnce(config('native')).mockResolvedValueOnce(range('own'));
    await dispatch(loadCalendarAsync());
    await dispatch(loadCalendarAsync(...week));
    // The schema accepts only version 1, so this answer fails although the request succeeded. Such
    // a failure doesn't count as forbidden, and the old configuration remains.
    read.mockResolvedValueOnce({ ...config('native'), version: 2 });
    await dispatch(loadCalendarAsync());
    expect(calendar().config).toMatchObject({ error: expect.stringContaining('unsupported'), data: { version: 1 } });
    read.mockRejectedValueOnce({ error: 'No calendar for you.', status: 403 });
    await dispatch(loadCalendarAsync());
    expect(calendar()).toMatchObject({ config: { data: null, error: 'No calendar for you.' }, ranges: {} });
  });
});

it('never shows one user’s calendar to another', async () => {
  read.mockResolvedValue(range('secret'));
  await dispatch(loadCalendarAsync(...week));
  dispatch(calendarActions.anchorChanged('2024-09-06'));
  // The account differs from the one that loaded the range. The reducer therefore starts from an
  // empty state, which removes the range and the anchor, and only then adds the intent.
  dispatch(calendarActions.linkOpened({ account: 'acme:8', eventId: '4', occurrenceId: null }));
  expect(calendar()).toMatchObject({
    account: 'acme:8',
    ranges: {},
    anchor: '',
    intent: { eventId: '4', occurrenceId: null },
  });
  dispatch({ type: 'auth/logoutAndClear' });
  expect(calendar()).toMatchObject({ account: '', intent: null });
});

describe('changes to events', () => {
  // Contains only the fields that these tests need, hence the cast. The slash in `revision` and
  // the space in `occurrence_id` reveal whether they are encoded in a URL.
  const detail = {
    id: 5,
    occurrence_id: 'o 1',
    revision: 'a/b',
    title: 'Party',
    start: '2024-09-06T07:00:00Z',
    end: '2024-09-06T08:00:00Z',
    all_day: false,
    time_zone: 'Europe/Berlin',
    description_rich: '<p>Bring <b>cake</b></p><p>and tea</p>',
    location_physical: '',
    location_virtual_link: 'https://meet.example.com/1',
  } as unknown as CalendarEventDetail;
  // Must equal what `draftOfDetail` makes of `detail`, or untouched fields would count as changed.
  // For example, 07:00 UTC is 09:00 in Berlin in September. The invitees aren't compared and are
  // sent only for new events.
  const draft: EventDraft = {
    title: 'Party',
    description: 'Bring cake\nand tea',
    start: '2024-09-06T09:00',
    end: '2024-09-06T10:00',
    allDay: false,
    timeZone: 'Europe/Berlin',
    location: '',
    visibility: '',
    inviteeIds: ['3'],
  };

  // Only changed fields may be sent. Otherwise, an event with an unknown visibility would become public, and an online
  // meeting would lose its link.
  it.each<[Partial<EventDraft>, object]>([
    [{ title: 'Picnic' }, { title: 'Picnic' }],
    [{ visibility: 'public' }, { visibility: 'public' }],
    [
      { description: 'Bring cake', location: 'Room 1' },
      { description_rich: 'Bring cake', location_mode: 'physical', location_physical: 'Room 1' },
    ],
    [
      { end: '2024-09-06T11:00' },
      {
        tz: 'Europe/Berlin',
        all_day: false,
        start_at_local: '2024-09-06T09:00',
        end_at_local: '2024-09-06T11:00',
      },
    ],
  ])('after the change %j to an event, sends only the fields that belong to this change', async (change, body) => {
    // Changing only the end still sends the start, the time zone and `all_day`, because the times
    // belong together. The revision and the occurrence accompany every change.
    await saveCalendarEvent('t', { ...draft, ...change }, detail, 'key');
    expect(write.mock.calls[0]?.slice(0, 3)).toEqual([
      'patchRequest',
      '/api/v1/calendar/events/5?surface=desktop',
      { ...body, revision: 'a/b', occurrence_id: 'o 1' },
    ]);
  });

  it('the request for a new event contains an idempotency key and the guests', async () => {
    const days = {
      ...draft,
      allDay: true,
      start: '2024-09-06',
      end: '2024-09-07',
      location: 'Park',
      visibility: 'public',
    };
    await saveCalendarEvent('t', days, null, 'key-1');
    // The headers are the seventh entry, after the verb, the path, the body and three arguments
    // that don't matter here.
    const [verb, path, body, , , , headers] = write.mock.calls[0] ?? [];
    expect([verb, path, headers]).toEqual([
      'postRequest',
      '/api/v1/calendar/events?surface=desktop',
      { 'Idempotency-Key': 'key-1' },
    ]);
    expect(body).toEqual({
      title: 'Party',
      description_rich: draft.description,
      tz: 'Europe/Berlin',
      all_day: true,
      start_local: '2024-09-06',
      end_local: '2024-09-07',
      location_mode: 'physical',
      location_physical: 'Park',
      visibility: 'public',
      invitee_ids: ['3'],
    });
  });

  it('when the user accepts a whole series, the reply contains no single occurrence and no reason for declining', async () => {
    await replyToCalendarEvent('t', detail, 'no', 'occurrence', 'Sorry', 'ill');
    // A reason is passed on purpose, to show that it is blanked for any state other than "no".
    await replyToCalendarEvent('t', detail, 'yes', 'series', '', 'ill');
    expect(write.mock.calls.map(([, , body]) => body)).toEqual([
      { state: 'no', comment: 'Sorry', decline_reason_key: 'ill', occurrence_id: 'o 1' },
      { state: 'yes', comment: '', decline_reason_key: '' },
    ]);
  });

  it('cancelling an event succeeds even if the server’s response is empty', async () => {
    write.mockResolvedValue(null);
    expect(await cancelCalendarEvent('t', detail)).toBeNull();
    // A deletion carries its revision and occurrence in the query instead of a body, so both must
    // be encoded: `a/b` becomes `a%2Fb`.
    expect(write.mock.calls[0]?.[1]).toBe(
      '/api/v1/calendar/events/5?surface=desktop&revision=a%2Fb&occurrence_id=o%201',
    );
  });
});

// Line breaks between tags add nothing, but an empty paragraph leaves one blank line. A link's
// address follows its text only if it is a full web address that the text doesn't already show.
// Nested lists aren't indented, and the numbering continues after them.
it.each([
  ['<p>Tea &amp; <b>cake</b></p>', 'Tea & cake'],
  ['one<br>two', 'one\ntwo'],
  ['First<div>second</div><div>third</div>', 'First\nsecond\nthird'],
  ['<p>one</p>\n<p>two</p>\n<p></p>\n<p>three</p>', 'one\ntwo\n\nthree'],
  ['plain\nlines', 'plain\nlines'],
  [
    '<a href="https://a.example/x">Agenda</a> on <a href="http://www.a.example/">www.a.example</a>, <a href="/p">Ann</a>',
    'Agenda (https://a.example/x) on www.a.example, Ann',
  ],
  ['<a href="https://safe.example/?url=https%3A%2F%2Fb.example%2Fx">https://b.example/x</a>', 'https://b.example/x'],
  [
    'Agenda:<ol><li>Prices<ul><li>2027</li><ul><li>May</li></ul></ul></li>\n<li>\n<p>Stock</p></li><li>\n  Tea<div>at 4</div></li></ol><p>Bye</p>',
    'Agenda:\n1. Prices\n- 2027\n- May\n2. Stock\n3. Tea\nat 4\nBye',
  ],
  ['<table>\n<tr>\n<td>Room</td><td><p>4</p></td>\n</tr>\n<tr><td>Tea</td></tr></table>', 'Room\n4\nTea'],
  [null, ''],
])('converts the description %j of an event to plain text', (html, text) => {
  expect(htmlToText(html)).toBe(text);
});
