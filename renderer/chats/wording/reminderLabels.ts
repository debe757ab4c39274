/*
 * Words the due times of reminders and scheduled messages. Both use `nearDayLabel` for today and
 * tomorrow, and differ only in how they show other days. A missing time gives an empty string,
 * from which `reminderSetLabel` can tell that it has to use the text without a time.
 */
import { DateTime } from '../../foundation/dates/DateTime';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { dayDifference } from '../../foundation/dates/zonedClock';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { countLabel } from './countLabel';

type Time = number | null | undefined;

/** Returns "Today" or "Tomorrow" with the time. Null for any other day. */
function nearDayLabel(moment: DateTime): string | null {
  const time = moment.showTime();
  // Counts calendar days in the time zone of the moment, not spans of 24 hours. At 23:30, 9:00 the
  // next morning is 1 day away.
  const days = dayDifference(moment.timeStamp, Date.now(), moment.timeZone);
  if (days === 0) return fillTemplate('chat_reminder_today_at', { time });
  return days === 1 ? fillTemplate('chat_reminder_tomorrow_at', { time }) : null;
}

export function reminderWhenLabel(time: Time): string {
  if (!time) return '';
  const moment = new DateTime(time);
  return nearDayLabel(moment) ?? moment.showDateAndTime();
}

/** Returns the text that confirms a new reminder: the text from the server, or else a text with the time. */
export function reminderSetLabel(note: string | null | undefined, time: Time): string {
  const when = reminderWhenLabel(time);
  return note?.trim() || (when ? fillTemplate('chat_reminder_set_for', { when }) : translator.__('chat_reminder_set'));
}

export function scheduledCountsLabel(scheduled: number, failed: number): string | null {
  // A number of 0 leaves false in the list, which the filter removes. If both are 0, the joined
  // text is empty and becomes null.
  const parts = [
    scheduled > 0 && countLabel(scheduled, 'chat_one_scheduled_message', 'chat_n_scheduled_messages'),
    failed > 0 && fillTemplate('chat_n_not_sent', { count: failed }),
  ];
  return parts.filter(Boolean).join(' · ') || null;
}

export function scheduledTimeLabel(time: Time): string {
  if (!time) return '';
  const moment = new DateTime(time);
  const day = { weekday: 'short', month: 'short', day: 'numeric' } as const;
  return nearDayLabel(moment) ?? `${formatInZone(moment.timeStamp, moment.timeZone, day)} ${moment.showTime()}`;
}
