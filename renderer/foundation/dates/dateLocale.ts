import dayjs from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';
import { log } from '../log/log';

dayjs.extend(relativeTime);
Object.assign(dayjs.Ls.en?.relativeTime ?? {}, { s: 'less than a min' });

/** Maps languages of the app to locales of the date library. Other languages show dates in English. */
const dateLocales = new Map([
  ['es', 'es'],
  ['nl', 'nl'],
  ['fr', 'fr'],
  ['zh-CN', 'zh-cn'],
  ['de', 'de'],
  ['zh-TW', 'zh-tw'],
  ['tr', 'tr'],
  ['pl', 'pl'],
  ['pt', 'pt-br'],
]);

/** Functions that load the date texts of a language, keyed by locale. */
const localeFiles: Record<string, () => Promise<unknown>> = {
  es: () => import('dayjs/locale/es'),
  nl: () => import('dayjs/locale/nl'),
  fr: () => import('dayjs/locale/fr'),
  'zh-cn': () => import('dayjs/locale/zh-cn'),
  de: () => import('dayjs/locale/de'),
  'zh-tw': () => import('dayjs/locale/zh-tw'),
  tr: () => import('dayjs/locale/tr'),
  pl: () => import('dayjs/locale/pl'),
  'pt-br': () => import('dayjs/locale/pt-br'),
};

export const toDateLocale = (language: string | null | undefined): string => dateLocales.get(language ?? '') ?? 'en';

/** Loads the date texts of a language. If that fails, dates stay in English. */
export async function loadDateLocale(language: string): Promise<void> {
  const locale = toDateLocale(language);
  try {
    await localeFiles[locale]?.();
  } catch (error) {
    log.warn('[dateLocale]', 'dates of these languages stay English:', [locale], error);
  }
}

/**
 * Sets the language of dates. If `loadDateLocale` hasn't loaded the language yet, sets English instead. Call this again
 * once the language is loaded.
 */
export function setDateLocale(language: string | null | undefined): void {
  const wanted = toDateLocale(language);
  const locale = wanted in dayjs.Ls ? wanted : 'en';
  if (locale !== dayjs.locale()) dayjs.locale(locale);
}

/** Returns the pattern for times with AM or PM. In Chinese, AM or PM comes before the time. */
export const twelveHourFormat = (locale = dayjs.locale()): string => (locale.startsWith('zh-') ? 'Ah:mm' : 'h:mm A');

/**
 * Returns the usual date format of the current language. With another order of day and month, users would misread
 * 03/05.
 */
export const localeDateFormat = (): string | undefined => dayjs.Ls[dayjs.locale()]?.formats?.L;

const twelveHourLocales = ['en', 'zh-tw'];

export const localeTimeFormat = (): string =>
  twelveHourLocales.includes(dayjs.locale()) ? twelveHourFormat() : 'H:mm';
