import { systemLanguage } from './systemLanguage';

const LANGUAGE = 'appLanguage';
const GIVEN = 'isLanguageGiven';

/** Uses the current language of the system until the company has set one. */
export function guessLanguage(): void {
  if (!localStorage.getItem(GIVEN)) localStorage.setItem(LANGUAGE, systemLanguage());
}

export function storeLanguage(language: string): void {
  localStorage.setItem(LANGUAGE, language);
  localStorage.setItem(GIVEN, 'true');
}
