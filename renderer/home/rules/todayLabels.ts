import { DAY_MS } from '../../../common/durations';
import type { NotepadMeeting } from '../../aiNotepad/records/meetingRecords';
import { formatDayLabel } from '../../foundation/dates/formatDayLabel';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { formatWhen } from '../../foundation/dates/formatWhen';
import { getUserTimeZone, machineTimeZone } from '../../foundation/dates/timeZones';
import { dayDifference, zonedClock } from '../../foundation/dates/zonedClock';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { DecisionRequest } from '../homeSchemas';
import { noteEditedAt } from './noteRules';

type Text = string | null | undefined;

/** From this number of days on, a date is shown instead of a weekday, because the weekday would be ambiguous. */
const WEEK_DAYS = 7;

export const joinParts = (parts: readonly (Text | false)[]): string => parts.filter(Boolean).join(' · ');

export const approveButtonLabel = ({ approve_label: label }: DecisionRequest): string =>
  label || translator.__('chat_card_approve');
export const declineButtonLabel = ({ decline_label: label }: DecisionRequest): string =>
  label || translator.__('chat_card_decline');

const NO_ICON_NAME = /^fa-(light|regular|solid|thin|duotone|brands|sharp|fw|xs|sm|lg|\d*x)$/;

/** Returns the icon's name from a list of classes, for example "umbrella-beach" for "fa-light fa-umbrella-beach". */
export function rowIconClass(text: Text, fallback: string): string {
  const name = text?.split(/\s+/).find((word) => word.startsWith('fa-') && !NO_ICON_NAME.test(word));
  return name?.slice('fa-'.length) ?? fallback;
}

/** Returns the given time zone, or the computer's if the given one is missing or unknown. */
function knownZone(zone: Text): string {
  try {
    return zone && new Intl.DateTimeFormat('en-US', { timeZone: zone }) ? zone : machineTimeZone();
  } catch {
    return machineTimeZone();
  }
}

/** Returns the date in the given time zone, as midnight UTC in milliseconds, so that dates can be compared. */
export const zonedDayNumber = (time: number, zone: Text): number =>
  Math.floor(zonedClock(time, knownZone(zone)) / DAY_MS) * DAY_MS;

const timeOf = (text: Text): number => Date.parse(text ?? '');

const weekday = (time: number, zone: Text) => formatInZone(time, zone, { weekday: 'long' });

/** Returns the month and the day. The year is added only if it is not the current one. */
function shortDate(time: number, zone: Text, now: number): string {
  const [year, thisYear] = [time, now].map((moment) => formatInZone(moment, zone, { year: 'numeric' }));
  return formatInZone(time, zone, {
    month: 'short',
    day: 'numeric',
    year: year === thisYear ? undefined : 'numeric',
  });
}

export const requestedAtLabel = (time: Text): string | null => formatWhen(timeOf(time)) || null;

/** Returns a time relative to today, for example "today 9:00 AM", "yesterday", "Tuesday" or "Aug 30". */
export function todayWhenLabel(text: Text, zone: Text, now: number): string | null {
  const time = timeOf(text);
  if (Number.isNaN(time)) return null;
  const days = dayDifference(now, time, knownZone(zone));
  if (days <= 0) {
    return translateFormat('home_when_today', {
      time: formatInZone(time, zone, { hour: 'numeric', minute: '2-digit' }),
    });
  }
  if (days === 1) return translator.__('home_when_yesterday');
  return days < WEEK_DAYS ? weekday(time, zone) : shortDate(time, zone, now);
}

export function askedLabel(text: Text, zone: Text, now: number): string | null {
  const when = todayWhenLabel(text, zone, now);
  return when && translateFormat('home_asked', { when });
}

export function reviewDueLabel(text: Text, zone: Text, now: number): string | null {
  const time = timeOf(text);
  if (Number.isNaN(time)) return null;
  if (time <= now) return translateFormat('home_review_overdue', { when: shortDate(time, zone, now) });
  const days = dayDifference(time, now, knownZone(zone));
  if (days <= 0) return translator.__('home_review_due_today');
  if (days === 1) return translator.__('home_review_due_tomorrow');
  return translateFormat('home_review_due', {
    when: days < WEEK_DAYS ? weekday(time, zone) : shortDate(time, zone, now),
  });
}

/**
 * Returns the days of a leave, for example "Friday to Monday", or "Friday to Sep 20" if it is longer than a week. Uses
 * UTC, because a calendar date has no time zone.
 */
export function daysOffLabel(start: string, end: string): string {
  const [first, last] = [start, end].map((date) => Date.parse(`${date}T12:00:00Z`)) as [number, number];
  const from = weekday(first, 'UTC');
  const to = last - first < WEEK_DAYS * DAY_MS ? weekday(last, 'UTC') : shortDate(last, 'UTC', first);
  return start === end ? from : translateFormat('home_days_off', { from, to });
}

export function notesEditedLabel(note: NotepadMeeting, now = Date.now()): string | null {
  const time = noteEditedAt(note);
  if (!time) return null;
  const zone = getUserTimeZone();
  const isToday = dayDifference(time, now, zone) === 0;
  const when = isToday
    ? formatInZone(time, zone, { hour: 'numeric', minute: '2-digit' })
    : formatDayLabel(time, { weekday: false, now });
  return translateFormat('home_notes_edited', { when });
}
