import { formatInZone } from '../../foundation/dates/formatInZone';

/** A calendar date is the same in every zone. */
const dayLabel = (date: string): string =>
  formatInZone(`${date}T12:00:00Z`, 'UTC', { month: 'short', day: 'numeric' }) || date;

/** Two calendar dates, or one when they are the same. */
export const formatDateRange = (start: string, end: string): string =>
  start === end ? dayLabel(start) : `${dayLabel(start)} – ${dayLabel(end)}`;
