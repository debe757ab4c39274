import { Conf } from '../config/Conf';
import { translator } from '../text/translator';
import { toDateLocale } from './dateLocale';
import { has24Hours } from './formatInZone';

/**
 * Returns the value of `lang` for a date field. The browser orders the parts of a date by this language: in the English
 * of the US, the month comes first. If the company has chosen a date format that begins with the day or the year,
 * returns the English of another country. Otherwise, 05/01 would be January 5 in the app, but May 1 in its date fields.
 */
export function dateFieldLanguage(): string {
  const { language } = translator;
  const { DateFormat = '' } = Conf.Get();
  if (toDateLocale(language) !== 'en') return language;
  if (/^(Day, )?DD/.test(DateFormat)) return has24Hours() ? 'en-GB' : 'en-AU';
  if (DateFormat.startsWith('YYYY')) return has24Hours() ? 'en-ZA' : 'en-CA';
  return language;
}
