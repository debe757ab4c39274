import { DateTime } from '../../foundation/dates/DateTime';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { dayDifference } from '../../foundation/dates/zonedClock';
import { translator } from '../../foundation/text/translator';

const WEEK_DAYS = 7;

/** Returns a short date: the time for today, "Yesterday", the weekday within the last week, or else the date. */
export function searchHitDate(time: string | null | undefined, now = Date.now()): string {
  const writtenAt = Date.parse(time ?? '');
  if (Number.isNaN(writtenAt)) return '';
  const moment = new DateTime(writtenAt);
  const zone = moment.timeZone;
  const daysAgo = -dayDifference(writtenAt, now, zone);
  if (daysAgo === 0) return moment.showTime();
  if (daysAgo === 1) return translator.__('date_yesterday');
  // A message from seven days ago gets a date, because its weekday is the same as today's.
  if (daysAgo < WEEK_DAYS) return formatInZone(writtenAt, zone, { weekday: 'short' });
  const [year, thisYear] = [writtenAt, now].map((each) => formatInZone(each, zone, { year: 'numeric' }));
  return formatInZone(writtenAt, zone, {
    month: 'short',
    day: 'numeric',
    year: year === thisYear ? undefined : 'numeric',
  });
}
