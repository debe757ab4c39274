// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { AppRequestError } from '../../server/appRequest';
import type { CalendarEventDetail } from '../calendarSchemas';
import * as service from '../calendarService';
import type { EventDraft } from '../event/eventDraft';
import {
  draftOfDetail,
  draftOfProposal,
  eventDraftError,
  proposedHour,
  slotDraft,
  withFutureTime,
} from '../event/eventDraftRules';
import { EventSaving } from './EventSaving';

/**
 * A valid draft, which the tests vary. Its times are local to its time zone: 09:00 in New York is
 * 13:00 UTC, the start of `detail` below.
 */
const draft: EventDraft = {
  title: 'Party',
  description: '',
  start: '2024-09-06T09:00',
  end: '2024-09-06T10:00',
  allDay: false,
  timeZone: 'America/New_York',
  location: 'Park',
  visibility: 'public',
  inviteeIds: [],
};
/**
 * The same event as the server returns it. `EventSaving` parses it with the schema, so it must
 * stay valid there, or the saving tests would get no event with id 5. It has no time zone or
 * physical location; tests that need one add it.
 */
const detail = {
  id: 5,
  title: 'Party',
  occurrence_id: '',
  revision: '2',
  start: '2024-09-06T13:00:00Z',
  end: '2024-09-06T14:00:00Z',
  recurring: false,
  cancelled: false,
  all_day: false,
  can_edit: false,
  can_cancel: false,
  can_edit_in_browser: false,
  can_view_attendees: false,
  can_respond: false,
  response: 'yes',
  edit_path: '',
  web_path: '',
  rsvp_scopes: [],
} as unknown as CalendarEventDetail;

// Each row lays its changes over the valid draft. The second row has two mistakes and shows that
// the title is reported first. A timed event must end after it starts, but an all-day event may
// start and end on the same date, because its end is the last day included.
it.each<[Partial<EventDraft>, string | null]>([
  [{}, null],
  [{ title: ' ', location: '' }, 'Enter an event title.'],
  [{ timeZone: 'Berlin' }, 'Choose a valid time zone.'],
  [{ start: '' }, 'Choose valid dates and times in this time zone.'],
  // This time doesn't exist, because the clock is set forward from two to three.
  [{ start: '2024-03-10T02:30', end: '2024-03-10T05:00' }, 'Choose valid dates and times in this time zone.'],
  [{ end: '2024-09-06T09:00' }, 'The end must be after the start.'],
  [{ allDay: true, start: '2024-09-06', end: '2024-09-06' }, null],
  [{ allDay: true, start: '2024-09-06', end: '2024-09-05' }, 'The end must be after the start.'],
  [{ allDay: true, start: '2024-02-30', end: '2024-03-05' }, 'Choose valid dates and times in this time zone.'],
  [{ location: ' ' }, 'Enter an address or room.'],
])('for a draft with the changes %j, the error message is %j', (part, error) => {
  expect(eventDraftError({ ...draft, ...part })).toBe(error);
});

it('an existing event that has no address, such as an online meeting, can be saved without an address', () => {
  // `detail` has no physical location, so an empty address is accepted. Once the existing event
  // has one, clearing it is an error.
  expect(eventDraftError({ ...draft, location: '' }, detail)).toBeNull();
  expect(eventDraftError({ ...draft, location: '' }, { ...detail, location_physical: 'Park' })).not.toBeNull();
});

// Berlin is two hours ahead of UTC here. 04:10 UTC is 06:10 there, which gives nine o'clock; 14:08
// gives the next full hour, 15; 23:30 gives 24, the midnight that ends the day. For another date,
// the current hour doesn't count.
it.each([
  ['2024-09-06T04:10Z', '2024-09-06', 9],
  ['2024-09-06T12:08Z', '2024-09-06', 15],
  ['2024-09-06T21:30Z', '2024-09-06', 24],
  ['2024-09-06T12:08Z', '2024-09-07', 9],
])('an event that is created at %s for %s begins at %i o’clock in Berlin by default', (now, date, hour) => {
  // Only `Date` is faked, so real timers keep running.
  vi.useFakeTimers({ now: Date.parse(now), toFake: ['Date'] });
  expect(proposedHour(date, 'Europe/Berlin')).toBe(hour);
  vi.useRealTimers();
});

// In March the hour from two to three is missing. An event at one therefore ends at three on the
// clock, though it lasts one hour, and an event at two moves to three.
it.each([
  // The clock is set back, so there are two hours that begin at one o’clock.
  ['2026-11-01', 1, '2026-11-01T01:00', '2026-11-01T02:00'],
  ['2026-03-08', 1, '2026-03-08T01:00', '2026-03-08T03:00'],
  ['2026-03-08', 2, '2026-03-08T03:00', '2026-03-08T04:00'],
])('when the clock changes on %s, a new event at %i o’clock lasts from %s to %s', (date, hour, start, end) => {
  // `UTC` is only the fallback here, because the slot already has a valid zone. The proposal must
  // also pass validation once its title and address are filled in.
  const proposed = draftOfProposal(slotDraft(date, hour, 'America/New_York'), 'public', 'UTC');
  expect(proposed).toMatchObject({ start, end });
  expect(eventDraftError({ ...proposed, title: 'Party', location: 'Park' })).toBeNull();
});

/**
 * This is 08:00 in New York, an hour later than the start in the last row below. That start was
 * already past when the draft was written, so it is kept.
 */
const written = Date.parse('2024-09-05T12:00Z');
// The times are read in New York: 13:01 UTC is 09:01 there, so the event moves to 10:00, and 03:10
// UTC is 23:10 on the evening before, so it moves to nine the next morning. A moved event keeps
// its length.
it.each<[string, string, Partial<EventDraft>, Partial<EventDraft>]>([
  ['keeps its time until this time has passed', '2024-09-06T12:59Z', {}, {}],
  [
    'moves to the next hour when its time has passed',
    '2024-09-06T13:01Z',
    {},
    { start: '2024-09-06T10:00', end: '2024-09-06T11:00' },
  ],
  [
    'moves to the next morning when its time has passed and it is late',
    '2024-09-07T03:10Z',
    {},
    { start: '2024-09-07T09:00', end: '2024-09-07T10:00' },
  ],
  [
    'moves to today when it lasts all day and its date has passed',
    '2024-09-09T13:00Z',
    { allDay: true, start: '2024-09-06', end: '2024-09-07' },
    { start: '2024-09-09', end: '2024-09-10' },
  ],
  [
    'keeps a time that was already in the past when the user entered it',
    '2024-09-09T13:00Z',
    { start: '2024-09-05T07:00' },
    {},
  ],
])('a restored draft of a new event %s (now: %s)', (_what, now, part, moved) => {
  vi.useFakeTimers({ now: Date.parse(now), toFake: ['Date'] });
  expect(withFutureTime({ ...draft, ...part }, written)).toEqual({ ...draft, ...part, ...moved });
  vi.useRealTimers();
});

it('the editor uses the event’s time zone, or the calendar’s time zone if the event’s is missing or invalid', () => {
  expect(slotDraft('2024-09-06', 23, 'Europe/Berlin')).toMatchObject({
    start: '2024-09-06T23:00',
    end: '2024-09-07T00:00',
  });
  // `proposedHour` can return 24, so a slot must accept it and roll over to the next day, here
  // into the next year.
  expect(slotDraft('2024-12-31', 24, 'Europe/Berlin').start).toBe('2025-01-01T00:00');
  expect(draftOfDetail(detail, 'Asia/Tokyo')).toMatchObject({ start: '2024-09-06T22:00', timeZone: 'Asia/Tokyo' });
  expect(draftOfDetail({ ...detail, time_zone: 'Europe/Berlin' }, 'UTC').start).toBe('2024-09-06T15:00');
  // The server's end date is the day after the last one, while the draft holds the last day
  // itself: 8 September becomes 7 September.
  const days = { ...detail, all_day: true, start: '2024-09-06', end: '2024-09-08' };
  expect(draftOfDetail(days, 'UTC')).toMatchObject({ start: '2024-09-06', end: '2024-09-07' });
  expect(draftOfProposal({ ...draft, timeZone: 'Mars/Base' }, 'private', 'UTC')).toMatchObject({
    timeZone: 'UTC',
    visibility: 'private',
  });
});

describe('saving an event', () => {
  const send = vi.fn<typeof service.saveCalendarEvent>();
  // Reduces each request to its title, the id of the event it changes and its key. A null id means
  // that the request creates an event.
  const sent = () => send.mock.calls.map(([, { title }, existing, key]) => [title, existing?.id ?? null, key]);
  // An error without a status leaves open whether the event was saved. The one with status 422 is
  // a rejection, so nothing has to be repeated after it.
  const lost = new AppRequestError('The server could not be reached.');
  const refused = new AppRequestError('Too long.', 422);
  const edited = { ...draft, title: 'Picnic' };
  beforeEach(() => {
    send.mockReset();
    vi.spyOn(service, 'saveCalendarEvent').mockImplementation(send);
  });

  it('after a lost response, the editor repeats the request before it sends later edits of the event', async () => {
    const saving = new EventSaving();
    // The third save sends two requests: the repeated one, which returns event 5, and then the
    // edit, which changes that event under a new key.
    send.mockRejectedValueOnce(lost).mockRejectedValueOnce(lost).mockResolvedValue({ event: detail, warning: '' });
    await expect(saving.save('t', draft, null)).rejects.toBe(lost);
    await expect(saving.save('t', draft, null)).rejects.toBe(lost);
    expect(await saving.save('t', edited, null)).toBe('');
    const [first, second, third, change] = sent();
    expect([second, third]).toEqual([first, first]);
    expect(change?.slice(0, 2)).toEqual(['Picnic', 5]);
    expect(change?.[2]).not.toBe(first?.[2]);
  });

  it('if the response was lost but the event exists, saving again changes this event instead of creating a second one', async () => {
    const saving = new EventSaving();
    send.mockRejectedValueOnce(refused).mockRejectedValueOnce(lost).mockResolvedValueOnce({ event: detail });
    await expect(saving.save('t', draft, null)).rejects.toBe(refused);
    await expect(saving.save('t', edited, null)).rejects.toBe(lost);
    // The success still queued above answers the repeated Picnic request. This refusal then meets
    // the Party request, which already targets event 5.
    send.mockRejectedValueOnce(refused).mockResolvedValue({ event: detail });
    await expect(saving.save('t', draft, null)).rejects.toBe(refused);
    // The event was created without guests, so the guest added now differs from those first sent,
    // and the warning says so.
    await saving.save('t', { ...draft, title: 'Tea', inviteeIds: ['3'] }, null).then((warning) => {
      expect(warning).toContain('the guests from your first attempt');
    });
    expect(sent().map(([title, id]) => [title, id])).toEqual([
      ['Party', null],
      ['Picnic', null],
      ['Picnic', null],
      ['Party', 5],
      ['Tea', 5],
    ]);
  });

  it('if a retry confirms a new event without returning it, refuses to save later edits, because they would create a second event', async () => {
    const saving = new EventSaving();
    // The empty answer confirms the repeated request but contains no event, so there is no id that
    // a later edit could use.
    send.mockRejectedValueOnce(lost).mockResolvedValue({});
    await expect(saving.save('t', draft, null)).rejects.toBe(lost);
    for (let attempt = 0; attempt < 2; attempt += 1) {
      await expect(saving.save('t', edited, null)).rejects.toThrow(
        'The event was already created without your latest changes.',
      );
    }
    // The two requests are the first one and its repetition. The second pass of the loop sends
    // nothing, because the request is settled and the refusal stays in force.
    expect(send).toHaveBeenCalledTimes(2);
  });
});
