import { dateIn, momentOf, plusDays, weekdayOf } from '../calendar/zonedTime';
import { refuse } from '../http/refuse';

const UNITS: Record<string, number> = { minute: 60_000, hour: 3_600_000 };

/** Returns the days until next Monday. On a Monday, this is 7. */
const untilMonday = (today: string) => (8 - weekdayOf(today)) % 7 || 7;

/**
 * Converts a menu choice such as "30_minutes" or "tomorrow_9am" to a timestamp. "today" lasts until midnight in the
 * person's time zone. Null for "never" and "off".
 */
export function namedTime(choice: string, now: number, zone: string): number | null {
  const [, count, unit = ''] = /^(?:in_)?(\d+)_(minute|hour)s?$/.exec(choice) ?? [];
  if (count) return now + Number(count) * (UNITS[unit] ?? 0);
  const today = dateIn(now, zone);
  const dayAt = (days: number, hour: string) => momentOf(`${plusDays(today, days)}T${hour}:00`, zone);
  switch (choice) {
    case 'never':
    case 'off':
      return null;
    case 'today':
      return dayAt(1, '00');
    case 'this_week':
      return dayAt(untilMonday(today), '00');
    case 'tomorrow':
      return dayAt(1, '08');
    case 'tomorrow_9am':
      return dayAt(1, '09');
    case 'next_monday_9am':
      return dayAt(untilMonday(today), '09');
    default:
      return refuse(422, 'validation_error', `There is no such time: ${choice}.`);
  }
}
