import { supportedLanguages } from '../../../common/Translator';

/** Chinese is written in two ways, which a region tells as well. */
const TRADITIONAL = /^zh\b.*-(hant|tw|hk|mo)\b/i;

function nearest(wanted: string): string | undefined {
  const [base = ''] = wanted.toLowerCase().split('-');
  if (base === 'en') return 'en-US';
  if (base === 'zh') return TRADITIONAL.test(wanted) ? 'zh-TW' : 'zh-CN';
  return supportedLanguages.find((code) => code === base);
}

/** The first of the person's languages that the client speaks. */
export function systemLanguage(wanted: readonly string[] = navigator.languages): string {
  return wanted.map(nearest).find((code) => code !== undefined) ?? 'en-US';
}
