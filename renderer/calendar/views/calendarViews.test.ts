// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import { Conf } from '../../foundation/config/Conf';
import { formatInZone } from '../../foundation/dates/formatInZone';
import type { CalendarEventRow } from '../calendarSchemas';
import { calendarRangeFor, moveAnchor, rangeTitle } from './calendarRangeFor';
import { dayTimeLabel, eventTimeLabel, eventWhenLabel } from './eventLabels';
import { eventsOnDay } from './eventsOnDay';
import { layoutTimedEvents } from './layoutTimedEvents';
// Times around clock changes. The expected values were calculated with Python's zoneinfo.
import reckoned from './zonedTimes.json';

/**
 * A `start` of 10 characters is a date without a time, which makes the event all-day. The key is
 * also the title.
 */
const event = (start: string, end: string, key = start): CalendarEventRow => ({
  key,
  title: key,
  start,
  end,
  all_day: start.length === 10,
  source: 'native',
});
const plusDay = (date: string, days: number) =>
  new Date(Date.parse(date) + days * 86_400_000).toISOString().slice(0, 10);

// The index goes along with each zone because every event in the JSON file lists its local times
// in the order of the zones.
it.each(reckoned.zones.map((zone, place) => [zone, place]))(
  'shows events in %s at the correct local times',
  (...of) => {
    const [zone, place] = of as [string, number];
    for (const [start, minutes, ...clocks] of reckoned.events as [string, number, ...[string, string][]][]) {
      const [from, to] = clocks[place] as [string, string];
      // The length is added as elapsed time, so across a clock change the local end differs from
      // the local start by more or less than `minutes`.
      const row = event(start, new Date(Date.parse(start) + minutes * 60_000).toISOString());
      // An end at local midnight doesn't count for the day that begins then: 2024-09-07T00:00
      // makes 2024-09-06 the last day.
      const last = to.endsWith('T00:00') ? plusDay(to.slice(0, 10), -1) : to.slice(0, 10);
      const first = from.slice(0, 10);
      // Starts two days early, to notice an event that is shown too soon. An event in the data
      // must end within three days of its first day, or its last day falls outside this window.
      const seen = [-2, -1, 0, 1, 2, 3]
        .map((days) => plusDay(first, days))
        .filter((day) => eventsOnDay([row], day, zone)[0]);
      expect([seen[0], seen.at(-1)], start).toEqual([first, last]);
      const placed = layoutTimedEvents([row], first, zone)[0];
      // One pixel is one minute after local midnight, so a start at 09:30 is expected at 570.
      expect(placed?.top, start).toBe(Number(from.slice(11, 13)) * 60 + Number(from.slice(14)));
    }
  },
);

it('formats dates and times in the language of the app', () => {
  localStorage.setItem('appLanguage', 'de');
  const week = calendarRangeFor('2024-09-04', 'week', 'UTC', '').days;
  expect(rangeTitle('2024-09-04', 'week', week)).toBe('2.–8. Sept. 2024');
  expect(eventTimeLabel(event('2024-09-04T13:00:00Z', '2024-09-04T14:30:00Z'), 'UTC')).toBe('13:00 – 14:30');
  localStorage.setItem('appLanguage', 'zh-CN');
  expect(rangeTitle('2024-09-04', 'week', week)).toBe('2024年9月2日 – 9月8日');
  // The range crosses into another year, so the second date keeps its year, unlike in the line
  // above.
  expect(rangeTitle('', 'week', ['2024-12-30', '2025-01-05'])).toBe('2024年12月30日 – 2025年1月5日');
  localStorage.removeItem('appLanguage');
});

it('shows times such as 15:30 in English too if the company has chosen them', () => {
  // A function, because the texts must be formatted again after the setting changes.
  const texts = () => [
    eventTimeLabel(event('2024-09-04T13:00:00Z', '2024-09-04T15:30:00Z'), 'UTC'),
    formatInZone('2024-09-04T15:30:00Z', 'UTC', { hour: 'numeric', minute: '2-digit' }),
  ];
  localStorage.setItem('appLanguage', 'en');
  expect(texts()).toEqual(['1:00 PM – 3:30 PM', '3:30 PM']);
  // The same times were just formatted with AM and PM. They change only because the cache key of
  // `formatClock` includes the 24-hour setting.
  Conf.Get().merge({ TimeFormat: '24HRS' });
  expect(texts()).toEqual(['13:00 – 15:30', '15:30']);
  Conf.Get().merge({ TimeFormat: undefined });
  localStorage.removeItem('appLanguage');
});

describe('the visible range', () => {
  const rangeOf = (anchor: string, view: 'month' | 'week', weekStart: string) => {
    const { from, to, days } = calendarRangeFor(anchor, view, 'UTC', weekStart);
    return [from, to, days.length];
  };
  it('the week begins on the day that the company has chosen', () => {
    expect(rangeOf('2024-09-04', 'week', 'sunday')).toEqual(['2024-09-01', '2024-09-08', 7]);
    // An unknown weekday name falls back to Monday. 2024-09-04 is a Wednesday, so the week begins
    // (3 - 1 + 7) % 7 = 2 days earlier. `to` is the first day after the range.
    expect(rangeOf('2024-09-04', 'week', 'someday')).toEqual(['2024-09-02', '2024-09-09', 7]);
    // A month always shows 42 days. July 2024 begins on a Monday, so no days of June come first
    // and the range runs into August.
    expect(rangeOf('2024-07-20', 'month', 'monday')).toEqual(['2024-07-01', '2024-08-12', 42]);
  });
  it('one click forwards or back moves the calendar by a month, or by as many days as the view shows', () => {
    // February 2024 has 29 days, so day 31 is reduced to 29.
    expect(moveAnchor('2024-01-31', 'month', 1)).toBe('2024-02-29');
    expect(moveAnchor('2024-01-05', 'month', -1)).toBe('2023-12-05');
    // The agenda moves by its 30 days, not by a month, and so arrives at the 6th instead of the
    // 5th.
    expect(moveAnchor('2024-01-05', 'agenda', -1)).toBe('2023-12-06');
    expect(rangeTitle('2024-09-04', 'week', calendarRangeFor('2024-09-04', 'week', 'UTC', '').days)).toBe(
      'Sep 2 – Sep 8, 2024',
    );
  });
});

// The end of an all-day event is exclusive, so the first case is a single day. In the last case
// the offset changes from -5 to -4 hours during the event. One hour then reads as 1:30 to 3:30,
// and only there are the zone names added.
it.each([
  ['2024-09-06', '2024-09-07', 'Friday, September 6'],
  ['2024-09-06', '2024-09-09', 'Fri, Sep 6 – Sun, Sep 8'],
  ['2024-09-06T13:00Z', '2024-09-06T14:00Z', 'Friday, September 6 · 9:00 AM – 10:00 AM'],
  ['2024-09-07T03:00Z', '2024-09-07T05:00Z', 'Friday, September 6 · 11:00 PM – Sat, Sep 7 · 1:00 AM'],
  ['2024-03-10T06:30Z', '2024-03-10T07:30Z', 'Sunday, March 10 · 1:30 AM EST – 3:30 AM EDT'],
])('describes when an event from %s to %s takes place', (start, end, label) => {
  expect(eventWhenLabel(event(start, end), 'America/New_York')).toBe(label);
});

it.each([
  ['2024-09-06T00:00Z', '2024-09-06T00:00Z'],
  ['2024-09-06', '2024-09-06'],
])('shows an event without a length on one day only (start and end: %s)', (start, end) => {
  const days = ['2024-09-05', '2024-09-06', '2024-09-07'];
  // The last day is taken from just before the end, which here would be September 5. `daysOf`
  // raises it to the first day, or the event would appear nowhere.
  expect(days.map((date) => eventsOnDay([event(start, end)], date, 'UTC').length)).toEqual([0, 1, 0]);
});

it('labels an event with its times, or as all-day', () => {
  expect(eventTimeLabel(event('2024-09-06T09:00Z', '2024-09-06T10:00Z'), 'UTC')).toBe('9:00 AM – 10:00 AM');
  expect(eventTimeLabel(event('2024-09-06', '2024-09-07'), 'UTC')).toBe('All day');
});

it('labels an event of several days with its start time on the first day and its end time on the last', () => {
  const night = event('2024-09-06T22:00Z', '2024-09-08T06:00Z');
  const days = ['2024-09-06', '2024-09-07', '2024-09-08'];
  // The middle day is empty because the event neither starts nor ends on it.
  expect(days.map((date) => dayTimeLabel(night, date, 'UTC'))).toEqual(['10:00 PM', '', '– 6:00 AM']);
});

it('places overlapping events side by side', () => {
  const at = (start: string, end: string) => event(`2024-09-06T${start}Z`, `2024-09-06T${end}Z`);
  const placesOf = (...events: CalendarEventRow[]) =>
    layoutTimedEvents(events, '2024-09-06', 'UTC').map(({ top, height, column, columns }) => [
      top,
      height,
      column,
      columns,
    ]);
  // The results are in order of start, not in the order given. The event at 10:00 reuses column 0,
  // which is free again by then, but keeps the width of its overlapping group. The event at 12:00
  // overlaps nothing and gets the full width.
  expect(placesOf(at('10:00', '11:00'), at('09:00', '10:00'), at('09:30', '10:30'), at('12:00', '13:00'))).toEqual([
    [540, 60, 0, 2],
    [570, 60, 1, 2],
    [600, 60, 0, 2],
    [720, 60, 0, 1],
  ]);
  // Events are at least 20 pixels high. The first therefore reaches down to 560 and overlaps the
  // second at 555, although it ends at 09:10.
  expect(placesOf(at('09:00', '09:10'), at('09:15', '09:30'))).toEqual([
    [540, 20, 0, 2],
    [555, 20, 1, 2],
  ]);
  // Each day gets only its own part of the event: 60 minutes up to midnight at 1440, then 60 from
  // the top of the next day.
  const overnight = event('2024-09-06T23:00Z', '2024-09-07T01:00Z');
  expect(placesOf(overnight)).toEqual([[1380, 60, 0, 1]]);
  expect(layoutTimedEvents([overnight], '2024-09-07', 'UTC')[0]).toMatchObject({ top: 0, height: 60 });
});
