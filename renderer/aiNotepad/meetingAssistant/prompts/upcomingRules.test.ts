/*
 * Checks which meeting `pickPromptMeeting` offers, with a fixed `now` instead of the real clock.
 */
import { expect, test } from 'vitest';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';
import { pickPromptMeeting } from './upcomingRules';

test('offers to take notes of a meeting that is running or begins within the hour', () => {
  const now = Date.parse('2026-01-01T10:00:00Z');
  const meeting = (seconds: number, fields: UpcomingMeeting = {}): UpcomingMeeting => ({
    title: `In ${seconds}`,
    calendar_event_id: `${seconds}`,
    starts_at: new Date(now + seconds * 1000).toISOString(),
    ...fields,
  });
  const pick = (meetings: UpcomingMeeting[], taken?: string[]) => pickPromptMeeting(meetings, taken, now)?.title;
  expect(pick([meeting(60), meeting(-600)])).toBe('In -600');
  // Once the running meeting is taken, the next one is offered.
  expect(pick([meeting(60), meeting(-600)], ['-600'])).toBe('In 60');
  // One second beyond the limit of 3600.
  expect(pick([meeting(3601)])).toBeUndefined();
  // Each is rejected for its own reason: it ended a second ago, it already has notes, or its title
  // is blank.
  expect(
    pick([
      meeting(-60, { ends_at: '2026-01-01T09:59:59Z' }),
      meeting(5, { meeting_id: 4 }),
      meeting(9, { title: ' ' }),
    ]),
  ).toBeUndefined();
});
