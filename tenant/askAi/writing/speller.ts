import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

interface Speller {
  correct(word: string): boolean;
  /** Returns similar words, the most likely one first. */
  suggest(word: string): string[];
}

let loaded: Speller | null | undefined;

/**
 * Returns the spelling dictionary. Null when its packages aren't installed: then the words in `slips` are the only
 * spelling errors that are corrected.
 */
export function speller(): Speller | null {
  if (loaded !== undefined) return loaded;
  try {
    const load = createRequire(join(process.cwd(), 'package.json'));
    const dictionary = dirname(load.resolve('dictionary-en'));
    const read = (name: string) => readFileSync(join(dictionary, name));
    const makeSpeller = load('nspell') as (dictionary: { aff: Buffer; dic: Buffer }) => Speller;
    loaded = makeSpeller({ aff: read('index.aff'), dic: read('index.dic') });
  } catch {
    loaded = null;
  }
  return loaded;
}
