/*
 * Checks on which days and at which moments events take place when they repeat, cross a clock
 * change or are seen from another time zone. Each case in the table passes one event and a range
 * of dates to the function under test and compares the starts it finds. All-day events have their
 * own test, because they are matched by date and not by moment.
 */
import { expect, test } from 'vitest';
import type { Person } from '../company/records';
import { type CalendarEvent, type EventContent, occurrencesBetween, type Repeat } from './events';
import { timeWithOffset } from './zonedTime';

/**
 * A start of 10 characters, such as "2026-05-04", is a date and makes the event all-day. The empty
 * organizer is enough because finding occurrences never reads it.
 */
const event = (start: string, end: string, zone: string, repeat: Repeat | null = null): CalendarEvent => ({
  id: 1,
  source: 'native',
  organizer: {} as Person,
  guests: new Map(),
  content: { title: 'Talk', start, end, zone, allDay: start.length === 10 } as EventContent,
  repeat,
  changes: new Map(),
  answers: new Map(),
  revision: 1,
  isCancelled: false,
});

/**
 * Without weekdays or an interval, the series repeats every week on the weekday of its first day.
 */
const weekly: Repeat = { every: 'week' };

/**
 * These cases are in the year 2026, in which daylight saving time lasts from 29 March to 25 October in Berlin, and from
 * 8 March to 1 November in Denver.
 */
const cases: [string, CalendarEvent, from: string, to: string, seenFrom: string, starts: string[]][] = [
  [
    'keeps its local time when daylight saving time begins',
    event('2026-03-26T09:30', '2026-03-26T10:00', 'Europe/Berlin', weekly),
    '2026-03-26',
    '2026-04-03',
    'Europe/Berlin',
    ['2026-03-26T09:30:00+01:00', '2026-04-02T09:30:00+02:00'],
  ],
  [
    'moves by an hour for users whose clock changes on another day',
    event('2026-03-05T08:30', '2026-03-05T09:15', 'America/Denver', weekly),
    '2026-03-05',
    '2026-04-03',
    'Europe/Berlin',
    [
      '2026-03-05T16:30:00+01:00',
      '2026-03-12T15:30:00+01:00',
      '2026-03-19T15:30:00+01:00',
      '2026-03-26T15:30:00+01:00',
      '2026-04-02T16:30:00+02:00',
    ],
  ],
  [
    'begins an hour later when daylight saving time skips its hour',
    event('2026-03-28T02:30', '2026-03-28T03:30', 'Europe/Berlin', { every: 'day' }),
    '2026-03-28',
    '2026-03-31',
    'Europe/Berlin',
    ['2026-03-28T02:30:00+01:00', '2026-03-29T03:30:00+02:00', '2026-03-30T02:30:00+02:00'],
  ],
  [
    'takes place only once when its hour exists twice',
    event('2026-10-24T02:30', '2026-10-24T03:00', 'Europe/Berlin', { every: 'day' }),
    '2026-10-25',
    '2026-10-26',
    'Europe/Berlin',
    ['2026-10-25T02:30:00+02:00'],
  ],
  [
    'can begin on another date in a distant time zone',
    event('2026-05-04T22:00', '2026-05-05T06:00', 'Europe/Berlin'),
    '2026-05-05',
    '2026-05-06',
    'Asia/Tokyo',
    ['2026-05-05T05:00:00+09:00'],
  ],
  [
    'that ends at midnight doesn’t appear on the next day',
    event('2026-05-04T22:00', '2026-05-05T00:00', 'Europe/Berlin'),
    '2026-05-05',
    '2026-05-06',
    'Europe/Berlin',
    [],
  ],
  [
    'can repeat on the last Friday of every month',
    event('2026-01-30T12:00', '2026-01-30T13:00', 'UTC', { every: 'month', week: -1, weekdays: [5] }),
    '2026-02-01',
    '2026-06-01',
    'UTC',
    ['2026-02-27', '2026-03-27', '2026-04-24', '2026-05-29'].map((day) => `${day}T12:00:00+00:00`),
  ],
  [
    'on the 31st skips the months without such a date',
    event('2026-01-31T12:00', '2026-01-31T13:00', 'UTC', { every: 'month' }),
    '2026-02-01',
    '2026-06-01',
    'UTC',
    ['2026-03-31', '2026-05-31'].map((day) => `${day}T12:00:00+00:00`),
  ],
];

// In the Denver case, 08:30 is 15:30 UTC on 5 March, which is 16:30 in Berlin. From 8 March it is
// 14:30 UTC, so 15:30 in Berlin, until Berlin changes its clocks as well and it is 16:30 again.
test.each(cases)('an event %s', (_, each, from, to, zone, starts) => {
  const found = occurrencesBetween([each], { from, to, zone });
  // The starts are written with their offset, so a wrong offset fails even if the local time is
  // right.
  expect(found.map(({ startsAt }) => timeWithOffset(startsAt, zone))).toEqual(starts);
});

test('all-day events have the same dates in every time zone', () => {
  // Lasts three days, because the end of an all-day event is its last day.
  const fair = event('2026-05-04', '2026-05-06', 'Europe/Berlin');
  // These zones are 25 hours apart, so comparing moments instead of dates would shift the event by
  // a day in at least one of them.
  for (const zone of ['Pacific/Kiritimati', 'Pacific/Pago_Pago']) {
    const on = (from: string, to: string) => occurrencesBetween([fair], { from, to, zone }).length;
    // The range ends before its second date. The event is therefore missing on 3 May, present on
    // its last day, 6 May, and missing again on 7 May.
    expect([on('2026-05-03', '2026-05-04'), on('2026-05-06', '2026-05-07'), on('2026-05-07', '2026-05-08')]).toEqual([
      0, 1, 0,
    ]);
  }
});
