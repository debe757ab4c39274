import { storage } from '../session/storage';

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Kept by zone, because making a formatter takes far longer than using it. Without a zone it follows the machine's. */
export function zonedFormatter(
  language: string | undefined,
  timeZone: string | null | undefined,
  options: Intl.DateTimeFormatOptions,
): Intl.DateTimeFormat {
  if (!timeZone) return new Intl.DateTimeFormat(language, options);
  const key = JSON.stringify([language, timeZone, options]);
  const kept = formatters.get(key);
  if (kept) return kept;
  const formatter = new Intl.DateTimeFormat(language, { ...options, timeZone });
  formatters.set(key, formatter);
  return formatter;
}

/** None for a language that the platform refuses, so that such a value never costs a label its time zone. */
export function appLanguageLocale(): string | undefined {
  try {
    const language = storage.Get('appLanguage');
    return language ? Intl.getCanonicalLocales(language)[0] : undefined;
  } catch {
    return undefined;
  }
}

/** A time in the app's language; empty for one that can't be read. */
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
