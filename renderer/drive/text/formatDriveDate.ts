import { formatInZone } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';

/** Date and time of an ISO time, where and as the person reads them. */
export const formatDriveDate = (time: string | null | undefined): string =>
  (time && formatInZone(time, getUserTimeZone(), { dateStyle: 'medium', timeStyle: 'short' })) || '—';
