/*
 * Checks how written times become timestamps and how these are shown to a reader in a given time
 * zone. Expected timestamps are written in UTC and cut to the minute, so 3 pm in Berlin in January
 * appears as 14:00.
 */
import { expect, it, vi } from 'vitest';
import { zonedClock } from '../../../foundation/dates/zonedClock';
import { detectedTimeFor, formatDetectedTime } from './detectedTimeFor';

const reader = 'Europe/Berlin';
const at = (time: string) => Date.parse(time);
/**
 * Passes null and undefined through, so that a missing result stays distinct from a time.
 */
const iso = (time: number | null | undefined) => (time == null ? time : new Date(time).toISOString().slice(0, 16));

const monday = '2024-01-08T12:00:00Z';

// A date without a year takes the closest year: from January 5, 2024, the next December 30 is 360
// days away, so the one in 2023 is meant. A weekday that matches the day of sending means that
// same day, even if the hour has passed, unless the text says "next".
it.each([
  ['3pm PST', monday, '2024-01-08T23:00'],
  ['3pm', monday, '2024-01-08T14:00'],
  ['3pm UTC+5:30', monday, '2024-01-08T09:30'],
  ['3pm UTC+15', monday, undefined],
  // When this message is sent, it is still Sunday in Los Angeles, so "tomorrow" is Monday.
  ['tomorrow at 9am PST', '2024-01-08T03:00:00Z', '2024-01-08T17:00'],
  ['next Monday at 10am', monday, '2024-01-15T09:00'],
  ['Monday at 10am', monday, '2024-01-08T09:00'],
  ['Friday 10am', monday, '2024-01-12T09:00'],
  ['Dec 30 at 10am', '2024-01-05T12:00:00Z', '2023-12-30T09:00'],
  ['Jan 3 at 10am', '2023-12-28T12:00:00Z', '2024-01-03T09:00'],
  ['Feb 29 at 10am', '2023-02-01T12:00:00Z', undefined],
  // On this day, the clocks skip the hour after 2:00, so 2:30 becomes 3:30.
  ['2:30am', '2024-03-31T12:00:00Z', '2024-03-31T01:30'],
])('the text %j in a message sent at %s means the time %s', (text, sentAt, start) => {
  expect(iso(detectedTimeFor(text, sentAt, reader)?.start)).toBe(start);
});

it('detects whether a written time includes a time zone', () => {
  const isNamed = (text: string) => detectedTimeFor(text, monday, reader)?.zoneNamed;
  expect(['3pm PST', '3pm UTC+5:30', '3pm', 'Jan 10'].map(isNamed)).toEqual([true, true, false, false]);
});

// 1 am would be before the start on the same day, so the end moves by one day. Berlin is one hour
// ahead of UTC here, which gives 21:00 and 00:00.
it('a period such as "10pm to 1am" ends on the next day', () => {
  const time = detectedTimeFor('10pm to 1am', monday, reader);
  expect([iso(time?.start), iso(time?.end)]).toEqual(['2024-01-08T21:00', '2024-01-09T00:00']);
});

it('treats a date without a time as a whole day in the reader’s time zone', () => {
  const day = detectedTimeFor('Jan 10', at(monday), 'Pacific/Auckland');
  expect(day).toMatchObject({ allDay: true, end: null, date: '2024-01-10', zone: 'Pacific/Auckland' });
  // `zonedClock` returns local time as if it were UTC, so local midnight in Auckland equals
  // midnight UTC in this comparison.
  expect(zonedClock(day?.start ?? 0, 'Pacific/Auckland')).toBe(at('2024-01-10T00:00:00Z'));
});

it('shows a time from a message in the reader’s time zone', () => {
  // The year is left out when it is the current one, so the current date must be fixed in 2024.
  vi.useFakeTimers({ now: at(monday), toFake: ['Date'] });
  const tell = (text: string) => {
    const time = detectedTimeFor(text, monday, reader);
    // `Intl` can put special spaces into its output, for example before AM, so they are replaced
    // by plain ones.
    return time && formatDetectedTime(time, reader).replace(/\s/g, ' ');
  };
  // 3 pm PST is 23:00 UTC, which is already midnight on Tuesday in Berlin.
  expect(tell('3pm PST')).toBe('Tue, Jan 9, 12:00 AM GMT+1');
  expect(tell('Jan 10')).toBe('Wednesday, January 10, 2024');
  expect(tell('Jan 10, 2025 3-5pm')).toContain('2025');
  vi.useRealTimers();
});
