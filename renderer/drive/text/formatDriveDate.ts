import { formatInZone } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';

/** Returns date and time in the user's time zone, or a dash when `time` is missing or invalid. */
export const formatDriveDate = (time: string | null | undefined): string =>
  (time && formatInZone(time, getUserTimeZone(), { dateStyle: 'medium', timeStyle: 'short' })) || '—';
