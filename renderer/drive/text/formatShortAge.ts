import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../common/durations';
import { appLanguageLocale, formatInZone } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import { driveText } from './driveText';

const WEEK = 7 * DAY_MS;

const steps = [
  ['day', DAY_MS],
  ['hour', HOUR_MS],
  ['minute', MINUTE_MS],
] as const;

/** Time formats, keyed by language. They are cached, because creating one is slow. */
const formats = new Map<string | undefined, Intl.RelativeTimeFormat>();

function formatOf(language: string | undefined): Intl.RelativeTimeFormat {
  const format = formats.get(language) ?? new Intl.RelativeTimeFormat(language);
  formats.set(language, format);
  return format;
}

/** For example "2 hours ago". After a week, returns the date instead. */
export function formatShortAge(time: string | null | undefined, now = Date.now()): string {
  const moment = Date.parse(time ?? '');
  if (Number.isNaN(moment)) return '—';
  const age = now - moment;
  if (age >= WEEK) {
    const isThisYear = new Date(moment).getFullYear() === new Date(now).getFullYear();
    const options: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'short' };
    if (!isThisYear) options.year = 'numeric';
    return formatInZone(moment, getUserTimeZone(), options);
  }
  const [unit, length] = steps.find((step) => age >= step[1]) ?? [];
  // The server's clock may be ahead, so times in the future also count as "just now".
  if (!unit || !length) return driveText('just_now');
  return formatOf(appLanguageLocale()).format(-Math.floor(age / length), unit);
}
