import { appLanguageLocale } from '../../../foundation/dates/formatInZone';
import { translator } from '../../../foundation/text/translator';

/** Formats the day of a capture, for example March 4, 2025. */
export function captureDateHeading(savedAt: string): string {
  const date = new Date(savedAt);
  if (Number.isNaN(date.getTime())) return translator.__('clips_unknown_date');
  return date.toLocaleDateString(appLanguageLocale(), { year: 'numeric', month: 'long', day: 'numeric' });
}
