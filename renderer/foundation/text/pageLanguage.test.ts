// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { guessLanguage, storeLanguage } from './pageLanguage';

it('uses the language of the system until the company has set one', () => {
  // Imitates a new start of the page. `localStorage` is kept between the calls, so "fr" has to
  // replace the earlier guess "de".
  const startWith = (language: string) => {
    vi.spyOn(navigator, 'languages', 'get').mockReturnValue([language]);
    guessLanguage();
    return localStorage.getItem('appLanguage');
  };
  expect([startWith('de-AT'), startWith('fr')]).toEqual(['de', 'fr']);
  // Marks the language as given, so the next guess leaves it alone.
  storeLanguage('fr');
  expect(startWith('de')).toBe('fr');
});
