import { supportedLanguages } from '../../../common/Translator';

/**
 * Matches traditional Chinese. The language code contains either the form of the characters (hant) or a region that
 * uses them.
 */
const TRADITIONAL = /^zh\b.*-(hant|tw|hk|mo)\b/i;

function nearest(wanted: string): string | undefined {
  const [base = ''] = wanted.toLowerCase().split('-');
  if (base === 'en') return 'en-US';
  if (base === 'zh') return TRADITIONAL.test(wanted) ? 'zh-TW' : 'zh-CN';
  return supportedLanguages.find((code) => code === base);
}

/** Returns the first of the user's languages that the app supports, or else English. */
export function systemLanguage(wanted: readonly string[] = navigator.languages): string {
  return wanted.map(nearest).find((code) => code !== undefined) ?? 'en-US';
}
