import { formatInZone } from '../../foundation/dates/formatInZone';
import type { ScheduleInvite } from '../homeSchemas';

/** An invitation may be for any day, so its time says which. A whole day is the same date in every zone. */
export const inviteDayLabel = ({ start_utc: start, all_day: allDay }: ScheduleInvite, zone: string) =>
  start &&
  formatInZone(start, allDay ? 'UTC' : zone, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    ...(!allDay && { hour: 'numeric', minute: '2-digit' }),
  });
