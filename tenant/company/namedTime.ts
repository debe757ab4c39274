import { refuse } from '../http/refuse';

const UNITS: Record<string, number> = { minute: 60_000, hour: 3_600_000 };

function dayAt(now: number, days: number, hour: number): number {
  const day = new Date(now);
  day.setDate(day.getDate() + days);
  return day.setHours(hour, 0, 0, 0);
}

/** Days until the next Monday, today never counting. */
const untilMonday = (now: number) => ((8 - new Date(now).getDay()) % 7 || 7) as number;

/** When a choice of the client's menus ends: "30_minutes", "in_3_hours", "today"; null for one that never does. */
export function namedTime(choice: string, now: number): number | null {
  const [, count, unit = ''] = /^(?:in_)?(\d+)_(minute|hour)s?$/.exec(choice) ?? [];
  if (count) return now + Number(count) * (UNITS[unit] ?? 0);
  switch (choice) {
    case 'never':
    case 'off':
      return null;
    case 'today':
      return dayAt(now, 1, 0);
    case 'this_week':
      return dayAt(now, untilMonday(now), 0);
    case 'tomorrow':
      return dayAt(now, 1, 8);
    case 'tomorrow_9am':
      return dayAt(now, 1, 9);
    case 'next_monday_9am':
      return dayAt(now, untilMonday(now), 9);
    default:
      return refuse(422, 'validation_error', `There is no such time: ${choice}.`);
  }
}
