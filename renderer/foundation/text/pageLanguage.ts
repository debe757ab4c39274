import { systemLanguage } from './systemLanguage';

const LANGUAGE = 'appLanguage';
const GIVEN = 'isLanguageGiven';

/** Until the company has named a language, the client speaks that of the system, also after it was changed there. */
export function guessLanguage(): void {
  if (!localStorage.getItem(GIVEN)) localStorage.setItem(LANGUAGE, systemLanguage());
}

export function storeLanguage(language: string): void {
  localStorage.setItem(LANGUAGE, language);
  localStorage.setItem(GIVEN, 'true');
}
