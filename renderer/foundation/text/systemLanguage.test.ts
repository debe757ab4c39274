/*
 * Checks how the user's languages, in order of preference, lead to one supported code, including
 * regional variants and the fallback.
 */
import { expect, it } from 'vitest';
import { systemLanguage } from './systemLanguage';

it.each([
  [['de-AT', 'en-US'], 'de'],
  [['en-GB', 'de'], 'en-US'],
  [['ja', 'pt-BR'], 'pt'],
  [['zh-Hant-HK'], 'zh-TW'],
  [['zh-SG'], 'zh-CN'],
  [['ja'], 'en-US'],
  [[], 'en-US'],
])('if the user’s languages are %j, the app uses %s', (wanted, spoken) => {
  expect(systemLanguage(wanted)).toBe(spoken);
});
