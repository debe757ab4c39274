// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { Conf } from '../../foundation/config/Conf';
import { formatShortAge } from './formatShortAge';

/**
 * A fixed current time, passed in as the second argument, keeps the expected ages stable.
 */
const now = Date.parse('2026-03-10T12:00:00Z');

// Ages are rounded down: 09:01 is 2 hours 59 minutes ago and gives 2 hours. Exactly seven days
// already shows the date.
it.each([
  ['2026-03-10T11:59:30Z', 'just now'],
  // This time is in the future, because the server's clock is ahead.
  ['2026-03-10T12:00:05Z', 'just now'],
  ['2026-03-10T11:59:00Z', '1 minute ago'],
  ['2026-03-10T09:01:00Z', '2 hours ago'],
  ['2026-03-08T12:00:00Z', '2 days ago'],
  ['2026-03-03T12:00:00Z', 'Mar 3'],
  ['2025-12-24T12:00:00Z', 'Dec 24, 2025'],
  ['soon', '—'],
  [null, '—'],
])('shows the time %s as "%s"', (time, expected) => {
  Conf.Get().merge({ UserTimeZone: 'Europe/Berlin' });
  expect(formatShortAge(time, now)).toBe(expected);
});
