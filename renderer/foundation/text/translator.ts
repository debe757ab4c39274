import { Translator } from '../../../common/Translator';
import { englishTable } from '../../../lang/englishTable';

export const translator = new Translator(englishTable);

/** The page says its language too: for who has it read aloud, for date fields and for the shapes of letters. */
export function changePageLanguage(code: string | null | undefined): void {
  translator.changeLanguage(code ?? undefined);
  document.documentElement.lang = translator.language;
}
