// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import {
  calendarSummaryLines,
  type DayEvent,
  dayHeading,
  joinableUrl,
  mergeEvents,
  reviewChangedLabel,
  splitDayEvents,
} from './dayEvents';

/**
 * Clock times are UTC and may include seconds: `at('09:44:59.999')` is one millisecond before
 * 09:45.
 */
const at = (clock: string) => Date.parse(`2024-03-05T${clock}Z`);
/**
 * `fields` is spread last, so a test can override any default, such as the title, which otherwise
 * equals the key.
 */
const event = (key: string, from: string, to: string, fields: Partial<DayEvent> = {}): DayEvent => ({
  key,
  title: key,
  start: `2024-03-05T${from}:00Z`,
  end: `2024-03-05T${to}:00Z`,
  all_day: false,
  ...fields,
});

describe('prepares the events of a day for the schedule', () => {
  it('merges events with the same key, and sorts them by start and title, all-day events first', () => {
    // Both events `b` share a key, so the one from the first list stays, with its start at 10:00
    // and the title 'first'. `c` and `a` both start at 09:00, so the title decides between them.
    // The undefined list is skipped.
    const merged = mergeEvents(
      [event('b', '10:00', '11:00', { title: 'first' }), event('c', '09:00', '10:00')],
      undefined,
      [
        event('b', '08:00', '09:00'),
        event('a', '09:00', '10:00'),
        event('d', '12:00', '13:00', { all_day: undefined }),
      ],
    );
    expect(merged.map(({ title }) => title)).toEqual(['d', 'a', 'c', 'first']);
  });

  it('divides events into past, current and later ones', () => {
    const events = [event('a', '09:00', '10:00'), event('b', '10:00', '11:00'), event('c', '12:00', '13:00')];
    expect(splitDayEvents(events, at('10:00'))).toEqual({
      allDay: [],
      earlier: [events[0]],
      focal: events[1],
      later: [events[2]],
    });
    // `c` ends at exactly 13:00 and already counts as past, so nothing is left for `focal`.
    expect(splitDayEvents(events, at('13:00'))).toMatchObject({ earlier: events, focal: null, later: [] });
    const day = { date: '2024-03-05', zone: 'Asia/Tokyo', events };
    // At 11:00, `b` has just ended and `c` hasn't begun. Its start, 12:00 UTC, is 9 PM in Tokyo.
    // The count of 3 includes the two events that are over.
    expect(calendarSummaryLines(day, at('11:00'))).toEqual(['Tuesday, March 5', '3 on your calendar, next at 9:00 PM']);
    // `b` is running at 10:00, so the line names no next time.
    expect(calendarSummaryLines(day, at('10:00'))[1]).toBe('3 on your calendar');
    expect(calendarSummaryLines({ events }, at('10:00'))).toEqual([]);
  });

  it.each([
    ['09:44:59.999', 'HTTPS://meet.test/1', false],
    ['09:45', 'HTTPS://meet.test/1', true],
    ['10:59:59', 'HTTPS://meet.test/1', true],
    ['11:00', 'HTTPS://meet.test/1', false],
    ['10:30', 'javascript:alert(1)', false],
  ])('a meeting from 10 to 11 o’clock can be joined at %s with the link %s: %s', (clock, url, canJoin) => {
    // The link must come back unchanged, with its scheme still in capitals.
    expect(joinableUrl(event('a', '10:00', '11:00', { join_url: url }), at(clock))).toBe(canJoin ? url : null);
  });
});

it('a heading shows the weekday and the date, and a page to review shows the month of its last change', () => {
  expect(dayHeading('2024-12-31')).toBe('Tuesday, December 31');
  const newYear = '2024-01-01T03:00:00Z';
  // 03:00 UTC on January 1 is still 22:00 on December 31 in New York, so the year differs from
  // that of `now` and is shown.
  expect([
    reviewChangedLabel(newYear, 'America/New_York', at('10:00')),
    reviewChangedLabel(newYear, 'UTC', at('10:00')),
    reviewChangedLabel('soon', null, 0),
  ]).toEqual(['changed in December 2023', 'changed in January', null]);
});
