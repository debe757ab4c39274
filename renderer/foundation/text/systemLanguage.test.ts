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
])('of %j the client speaks %s', (wanted, spoken) => {
  expect(systemLanguage(wanted)).toBe(spoken);
});
