import { DAY_MS } from '../../../common/durations';
import { fillTemplate } from '../text/fillTemplate';
import { DateTime } from './DateTime';
import { formatInZone } from './formatInZone';
import { dayDifference } from './zonedClock';

/** Milliseconds from now. A mute that ends later than this is shown as permanent. */
export const MUTE_FOREVER_THRESHOLD_MS = 365 * DAY_MS;

interface WhenDescription {
  kind: 'same' | 'today' | 'yesterday' | 'day';
  time: string;
  /** The weekday or the date. Empty unless `kind` is "day". */
  day: string;
}

/**
 * Describes when something will end. If it ends today, the text contains only the time. Otherwise, the text also
 * contains "tomorrow", the weekday or the date.
 */
export function formatUntilTime(instant: number, now = Date.now()): string {
  const moment = new DateTime(instant);
  const time = moment.showTime();
  const days = dayDifference(instant, now, moment.timeZone);
  if (days === 0) return time;
  if (days === 1) return fillTemplate('chat_until_tomorrow_at', { time });
  const isWithinDays = instant > now && instant - now < 6 * DAY_MS;
  return isWithinDays
    ? `${formatInZone(instant, moment.timeZone, { weekday: 'short' })} ${time}`
    : moment.showDateAndTime();
}

function dayLabel(instant: number, now: number, zone: string): string {
  if (Math.abs(dayDifference(instant, now, zone)) <= 6) return formatInZone(instant, zone, { weekday: 'short' });
  const [year, thisYear] = [instant, now].map((time) => formatInZone(time, zone, { year: 'numeric' }));
  return formatInZone(instant, zone, {
    month: 'short',
    day: 'numeric',
    year: year === thisYear ? undefined : 'numeric',
  });
}

/**
 * Returns the parts of a text such as "yesterday at 2:07 PM". If the time is on the same day as `reference`, the text
 * contains only the time of day.
 */
export function describeWhen(instant: number, reference?: number, now = Date.now()): WhenDescription {
  const moment = new DateTime(instant);
  const zone = moment.timeZone;
  const time = moment.showTime();
  if (dayDifference(instant, reference ?? now, zone) === 0) return { kind: 'same', time, day: '' };
  const days = dayDifference(instant, now, zone);
  if (days === 0) return { kind: 'today', time, day: '' };
  if (days === -1) return { kind: 'yesterday', time, day: '' };
  return { kind: 'day', time, day: dayLabel(instant, now, zone) };
}

const whenKeys = {
  same: 'chat_when_at',
  today: 'chat_when_today_at',
  yesterday: 'chat_when_yesterday_at',
  day: 'chat_when_on_day_at',
};

/** For example "yesterday at 2:07 PM". Empty without a time, because "at" alone makes no sense. */
export const whenText = ({ kind, time, day }: WhenDescription): string =>
  time && fillTemplate(whenKeys[kind], { time, day });

export const whenLabel = (key: string, instant: number, reference?: number, now = Date.now()): string =>
  fillTemplate(key, { when: whenText(describeWhen(instant, reference, now)) });
