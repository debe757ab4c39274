import { formatInZone } from '../../foundation/dates/formatInZone';
import type { ScheduleInvite } from '../homeSchemas';

/**
 * Returns the date and time of an invitation. Uses UTC for an event that lasts all day, because its date has no time
 * zone.
 */
export const inviteDayLabel = ({ start_utc: start, all_day: allDay }: ScheduleInvite, zone: string) =>
  start &&
  formatInZone(start, allDay ? 'UTC' : zone, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    ...(!allDay && { hour: 'numeric', minute: '2-digit' }),
  });
