import { Translator } from '../../../common/Translator';
import { englishTable } from '../../../lang/englishTable';

export const translator = new Translator(englishTable);

/**
 * Changes the language of the page. This includes the document's `lang`, which screen readers, date fields and fonts
 * use.
 */
export function changePageLanguage(code: string | null | undefined): void {
  translator.changeLanguage(code ?? undefined);
  document.documentElement.lang = translator.language;
}
