import { formatInZone } from '../../foundation/dates/formatInZone';

/** Formats a date without its year. Uses UTC, because a calendar date has no time zone. */
const dayLabel = (date: string): string =>
  formatInZone(`${date}T12:00:00Z`, 'UTC', { month: 'short', day: 'numeric' }) || date;

/** For example "Sep 6 – Sep 9", or a single date if both are equal. */
export const formatDateRange = (start: string, end: string): string =>
  start === end ? dayLabel(start) : `${dayLabel(start)} – ${dayLabel(end)}`;
