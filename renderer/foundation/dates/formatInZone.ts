import { Conf } from '../config/Conf';
import { storage } from '../session/storage';

/** True if the company has chosen times such as 15:30. English texts would otherwise say 3:30 PM. */
export const has24Hours = (): boolean => Conf.Get().TimeFormat === '24HRS';

const formatters = new Map<string, Intl.DateTimeFormat>();

/**
 * Returns a cached formatter, because creating one is slow. Without a time zone, returns a new formatter each time,
 * because the computer's time zone may have changed.
 */
export function zonedFormatter(
  language: string | undefined,
  timeZone: string | null | undefined,
  wanted: Intl.DateTimeFormatOptions,
): Intl.DateTimeFormat {
  const options = (wanted.hour || wanted.timeStyle) && has24Hours() ? { hourCycle: 'h23' as const, ...wanted } : wanted;
  if (!timeZone) return new Intl.DateTimeFormat(language, options);
  const key = JSON.stringify([language, timeZone, options]);
  const kept = formatters.get(key);
  if (kept) return kept;
  const formatter = new Intl.DateTimeFormat(language, { ...options, timeZone });
  formatters.set(key, formatter);
  return formatter;
}

/**
 * Returns the app's language for formatting dates. Undefined when the stored language is invalid, because it would
 * cause an error.
 */
export function appLanguageLocale(): string | undefined {
  try {
    const language = storage.Get('appLanguage');
    return language ? Intl.getCanonicalLocales(language)[0] : undefined;
  } catch {
    return undefined;
  }
}

/** Formats a time in the app's language. Returns an empty text for an invalid time. */
export function formatInZone(
  time: string | number,
  zone: string | null | undefined,
  options: Intl.DateTimeFormatOptions,
): string {
  const moment = new Date(time);
  if (Number.isNaN(moment.getTime())) return '';
  try {
    return zonedFormatter(appLanguageLocale(), zone, options).format(moment);
  } catch {
    return new Intl.DateTimeFormat(undefined, options).format(moment);
  }
}
