import { fillPlaceholders, type PlaceholderValues } from '../common/fillPlaceholders';
import { type TextTable, Translator } from '../common/Translator';
import { englishTable } from '../lang/englishTable';
import { stackOf } from './guarded';
import { hostLog } from './hostLog';

export const hostTranslator = new Translator(englishTable);

export function translateFormat(key: string, values: PlaceholderValues): string {
  return fillPlaceholders(hostTranslator.__(key), values);
}

/**
 * Each language has its own file, which is loaded when needed. Reading all languages would delay every start. English
 * is built in.
 */
const tableFiles = import.meta.glob<TextTable>('../lang/*.json', { import: 'default' });

/** Loads the host's texts in a language. Until then, or if loading fails, the host shows English texts. */
export async function loadHostTexts(code: string): Promise<void> {
  const load = tableFiles[`../lang/${code}.json`];
  if (!load || hostTranslator.hasLanguage(code)) return;
  try {
    hostTranslator.addLanguage(code, await load());
  } catch (error) {
    hostLog.error(`[loadHostTexts] ${code}: ${stackOf(error)}`);
  }
}
