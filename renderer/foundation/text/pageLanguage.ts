import { systemLanguage } from './systemLanguage';

const LANGUAGE = 'appLanguage';
const GIVEN = 'isLanguageGiven';

/** Uses the system's current language until the server has sent the language from the user's profile. */
export function guessLanguage(): void {
  if (!localStorage.getItem(GIVEN)) localStorage.setItem(LANGUAGE, systemLanguage());
}

export function storeLanguage(language: string): void {
  localStorage.setItem(LANGUAGE, language);
  localStorage.setItem(GIVEN, 'true');
}
