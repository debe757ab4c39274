import { Translator } from '../../../common/Translator';
import { englishTable } from '../../../lang/englishTable';

export const translator = new Translator(englishTable);
