import type { TextTable } from '../../../common/Translator';
import { loadDateLocale } from '../dates/dateLocale';
import { log } from '../log/log';
import { translator } from './translator';

/** The translations, one file per language. A file is loaded only when needed. English is built in. */
const tableFiles = import.meta.glob<TextTable>(['../../../lang/*.json'], { import: 'default' });

const inFlight = new Map<string, Promise<void>>();

/** Loads the texts of a language, unless they are loaded already. If that fails, the page is in English. */
export function loadTranslations(code: string | null | undefined): Promise<void> {
  const load = code ? tableFiles[`../../../lang/${code}.json`] : undefined;
  if (!code || !load || translator.hasLanguage(code)) return Promise.resolve();
  const running = inFlight.get(code);
  if (running) return running;
  const loading = Promise.all([load(), loadDateLocale(code)])
    .then(([table]) => translator.addLanguage(code, table))
    .catch((error) => log.error(`[translations/load] ${code}`, error))
    .finally(() => inFlight.delete(code));
  inFlight.set(code, loading);
  return loading;
}
