import dayjs from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';
import { log } from '../log/log';

dayjs.extend(relativeTime);
Object.assign(dayjs.Ls.en?.relativeTime ?? {}, { s: 'less than a min' });

/** Date locales of the app languages that have one; the others show dates in English. */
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

/** Each makes its locale known to the date library. Only the language in use is loaded. */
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

/** Resolves when the language's dates can be shown, or never will be. */
export async function loadDateLocale(language: string): Promise<void> {
  const locale = toDateLocale(language);
  try {
    await localeFiles[locale]?.();
  } catch (error) {
    log.warn('[dateLocale]', 'dates of these languages stay English:', [locale], error);
  }
}

/** Dates stay English until the language's locale is loaded. */
export function setDateLocale(language: string | null | undefined): void {
  const wanted = toDateLocale(language);
  const locale = wanted in dayjs.Ls ? wanted : 'en';
  if (locale !== dayjs.locale()) dayjs.locale(locale);
}

/** Chinese says the part of the day first. */
export const twelveHourFormat = (locale = dayjs.locale()): string => (locale.startsWith('zh-') ? 'Ah:mm' : 'h:mm A');

/** As people write it in the current language: in another order they would read another day. */
export const ownDateFormat = (): string | undefined => dayjs.Ls[dayjs.locale()]?.formats?.L;

const twelveHourLocales = ['en', 'zh-tw'];

export const ownTimeFormat = (): string => (twelveHourLocales.includes(dayjs.locale()) ? twelveHourFormat() : 'H:mm');
