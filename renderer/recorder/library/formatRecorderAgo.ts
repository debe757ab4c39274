/*
 * Turns a timestamp into a short, translated age by going from minutes to hours to days, and into
 * a date once the age is too large.
 */
import { MINUTE_MS } from '../../../common/durations';
import { DateTime } from '../../foundation/dates/DateTime';
import { translator } from '../../foundation/text/translator';
import { recorderText } from '../recorderText';

const DAYS_UNTIL_DATE = 30;

/** For example "5m ago" or "3d ago", and the date after 30 days. Empty for an invalid time. */
export function formatRecorderAgo(time: string | null | undefined): string {
  const at = time ? Date.parse(time) : Number.NaN;
  if (Number.isNaN(at)) return '';
  // A time in the future counts as age 0 and gives "just now". Every unit is rounded down: 119
  // minutes become 1 hour, and 47 hours become 1 day.
  const minutes = Math.floor(Math.max(0, Date.now() - at) / MINUTE_MS);
  if (minutes < 1) return translator.__('recorder_just_now');
  if (minutes < 60) return recorderText('recorder_minutes_ago', { n: minutes });
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return recorderText('recorder_hours_ago', { n: hours });
  const days = Math.floor(hours / 24);
  return days < DAYS_UNTIL_DATE ? recorderText('recorder_days_ago', { n: days }) : new DateTime(at).showDate();
}
