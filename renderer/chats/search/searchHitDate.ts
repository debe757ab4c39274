import { DateTime } from '../../foundation/dates/DateTime';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { dayDifference } from '../../foundation/dates/zonedClock';
import { translator } from '../../foundation/text/translator';

const WEEK_DAYS = 7;

/** When a message was written, in as few letters as tell it: the time, the day of this week, or the date. */
export function searchHitDate(time: string | null | undefined, now = Date.now()): string {
  const writtenAt = Date.parse(time ?? '');
  if (Number.isNaN(writtenAt)) return '';
  const moment = new DateTime(writtenAt);
  const zone = moment.timeZone;
  const daysAgo = -dayDifference(writtenAt, now, zone);
  if (daysAgo === 0) return moment.showTime();
  if (daysAgo === 1) return translator.__('date_yesterday');
  // A week ago is the same day of the week as today.
  if (daysAgo < WEEK_DAYS) return formatInZone(writtenAt, zone, { weekday: 'short' });
  const [year, thisYear] = [writtenAt, now].map((each) => formatInZone(each, zone, { year: 'numeric' }));
  return formatInZone(writtenAt, zone, {
    month: 'short',
    day: 'numeric',
    year: year === thisYear ? undefined : 'numeric',
  });
}
