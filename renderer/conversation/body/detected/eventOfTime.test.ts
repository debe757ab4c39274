/*
 * Checks the calendar event that is built from a detected time, including the title taken from the
 * message. Times are resolved for a reader in Berlin and a message sent on December 24, 2026.
 */
import { expect, it } from 'vitest';
import { detectedTimeFor, type ResolvedTime } from './detectedTimeFor';
import { eventOfTime } from './eventOfTime';

const sentAt = Date.parse('2026-12-24T10:00:00Z');
const proposed = (text: string, message: string) =>
  eventOfTime(detectedTimeFor(text, sentAt, 'Europe/Berlin') as ResolvedTime, text, message);

it('a calendar event for a time in a message gets the time zone and the first line of the message', () => {
  // The start stays at 15:00 because the event carries the zone from the text, not the reader's.
  // Without a written end, the event lasts one hour.
  expect(proposed('tomorrow at 3pm PST', '\n## **Tent**  prices\nShall we?')).toEqual({
    title: 'Tent prices',
    description: '## **Tent**  prices\nShall we?',
    start: '2026-12-25T15:00',
    end: '2026-12-25T16:00',
    allDay: false,
    timeZone: 'America/Los_Angeles',
  });
  expect(proposed('tomorrow', '')).toMatchObject({
    title: 'tomorrow',
    start: '2026-12-25',
    end: '2026-12-25',
    allDay: true,
  });
  expect(proposed('tomorrow', 'x'.repeat(200)).title).toHaveLength(120);
  // The dash of a list item is dropped, but "1." and the underscores in a file name stay.
  expect(proposed('15:00', '- Dinner, 15:00').title).toBe('Dinner, 15:00');
  expect(proposed('15:00', '1. June, 15:00: my_plan.txt').title).toBe('1. June, 15:00: my_plan.txt');
});
