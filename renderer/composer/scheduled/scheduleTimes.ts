import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../common/durations';
import { DateTime } from '../../foundation/dates/DateTime';
import { appLanguageLocale } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import { instantOfClock, zonedClock } from '../../foundation/dates/zonedClock';

const MONDAY = 1;

export type SchedulePreset = 'in_1_hour' | 'tomorrow_9' | 'next_monday_9';

/** In the order of the menu. */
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

/** What a date and time field holds, as an instant of the person's time zone. */
export function parseSendAtLocal(text: string): number | null {
  const clock = LOCAL_TIME.test(text) ? Date.parse(`${text}Z`) : Number.NaN;
  // A day that the month doesn't have would count as one of the next month.
  const isReal = Number.isFinite(clock) && new Date(clock).toISOString().startsWith(text);
  return isReal ? instantOfClock(clock, getUserTimeZone()) : null;
}

export const formatSendAtLocal = (ms: number): string =>
  new Date(zonedClock(ms, getUserTimeZone())).toISOString().slice(0, 'yyyy-mm-ddThh:mm'.length);

export const minSendAtLocal = (now: number): string => formatSendAtLocal(now + MINUTE_MS);

/** Without an end, a field takes six digits for the year, and so the month that is typed after it. */
export const LATEST_LOCAL = '9999-12-31T23:59';

/** What such a field begins with. Left to itself, it would offer the machine's own time. */
export const nextFullHour = (local: string): string => {
  const clock = Date.parse(`${local}Z`);
  return Number.isNaN(clock) ? '' : new Date(Math.ceil(clock / HOUR_MS) * HOUR_MS).toISOString().slice(0, local.length);
};

function longNameOf(zone: string, locale: string, timeZoneName: 'longGeneric' | 'long'): string | undefined {
  try {
    const parts = new Intl.DateTimeFormat(locale, { timeZone: zone, timeZoneName }).formatToParts();
    return parts.find(({ type }) => type === 'timeZoneName')?.value;
  } catch {
    return undefined;
  }
}

/** The name of a time zone, with a city where the name doesn't tell it. */
export function timeZoneDisplayName(zone = getUserTimeZone(), locale = appLanguageLocale() ?? 'en-US'): string {
  // Only the first stays the same in summer and winter.
  const name = longNameOf(zone, locale, 'longGeneric') ?? longNameOf(zone, locale, 'long');
  if (!name) return zone;
  const city = zone.includes('/') ? (zone.split('/').at(-1) ?? '').replaceAll('_', ' ') : '';
  return city && !name.includes(city) ? `${name} (${city})` : name;
}
