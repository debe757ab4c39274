import { fillPlaceholders, type PlaceholderValues } from '../common/fillPlaceholders';
import { Translator } from '../common/Translator';
import { englishTable } from '../lang/englishTable';

export const hostTranslator = new Translator(englishTable);

export function translateFormat(key: string, values: PlaceholderValues): string {
  return fillPlaceholders(hostTranslator.__(key), values);
}
