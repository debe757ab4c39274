import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../common/durations';
import { DateTime } from '../../foundation/dates/DateTime';
import { appLanguageLocale } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import { instantOfClock, zonedClock } from '../../foundation/dates/zonedClock';

const MONDAY = 1;

export type SchedulePreset = 'in_1_hour' | 'tomorrow_9' | 'next_monday_9';

/** The times that the schedule menu offers, in this order. */
export const schedulePresets: readonly SchedulePreset[] = ['in_1_hour', 'tomorrow_9', 'next_monday_9'];

export function presetSendAt(preset: SchedulePreset, now = Date.now()): number {
  if (preset === 'in_1_hour') return now + HOUR_MS;
  const zone = getUserTimeZone();
  const today = Math.floor(zonedClock(now, zone) / DAY_MS) * DAY_MS;
  const daysToMonday = (MONDAY - new Date(today).getUTCDay() + 7) % 7 || 7;
  const days = preset === 'tomorrow_9' ? 1 : daysToMonday;
  return instantOfClock(today + days * DAY_MS + 9 * HOUR_MS, zone);
}

export const timeOfDayLabel = (ms: number): string => new DateTime(ms).showTime();

const LOCAL_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d$/;

/** Converts the value of a date and time field to a timestamp, in the user's time zone. Null when it is invalid. */
export function parseSendAtLocal(text: string): number | null {
  const clock = LOCAL_TIME.test(text) ? Date.parse(`${text}Z`) : Number.NaN;
  // `Date.parse` turns June 31 into July 1, so the result is compared with the text.
  const isReal = Number.isFinite(clock) && new Date(clock).toISOString().startsWith(text);
  return isReal ? instantOfClock(clock, getUserTimeZone()) : null;
}

export const formatSendAtLocal = (ms: number): string =>
  new Date(zonedClock(ms, getUserTimeZone())).toISOString().slice(0, 'yyyy-mm-ddThh:mm'.length);

export const minSendAtLocal = (now: number): string => formatSendAtLocal(now + MINUTE_MS);

/**
 * Maximum value of a date and time field. Without a maximum, the year has six digits, so the field doesn't move on to
 * the next part after the fourth digit.
 */
export const LATEST_LOCAL = '9999-12-31T23:59';

function longNameOf(zone: string, locale: string, timeZoneName: 'longGeneric' | 'long'): string | undefined {
  try {
    const parts = new Intl.DateTimeFormat(locale, { timeZone: zone, timeZoneName }).formatToParts();
    return parts.find(({ type }) => type === 'timeZoneName')?.value;
  } catch {
    return undefined;
  }
}

/** For example "Argentina Standard Time (Buenos Aires)". */
export function timeZoneDisplayName(zone = getUserTimeZone(), locale = appLanguageLocale() ?? 'en-US'): string {
  // `longGeneric` is preferred, because this name is the same in summer and winter.
  const name = longNameOf(zone, locale, 'longGeneric') ?? longNameOf(zone, locale, 'long');
  if (!name) return zone;
  const city = zone.includes('/') ? (zone.split('/').at(-1) ?? '').replaceAll('_', ' ') : '';
  return city && !name.includes(city) ? `${name} (${city})` : name;
}
