import { spawn } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { text } from 'node:stream/consumers';

const DICTIONARIES = '/usr/share/hunspell';

function dictionariesFor(languages: readonly string[]): string[] {
  const names = readdirSync(DICTIONARIES).flatMap((file) => (file.endsWith('.dic') ? [file.slice(0, -4)] : []));
  const found = languages.flatMap((language) => {
    const name = language.replace('-', '_');
    return names.find((each) => each === name) ?? names.find((each) => each.startsWith(`${name}_`)) ?? [];
  });
  return [...new Set(found)];
}

/**
 * The settings for Chromium's spell checker. Chromium reads them only when it starts. Words that the user adds are
 * known only here, not to Chromium.
 */
export class SpellChecker {
  readonly available = [
    ...['af', 'bg', 'ca', 'cs', 'cy', 'da', 'de', 'el', 'en-AU', 'en-CA', 'en-GB', 'en-US', 'es', 'es-419', 'es-AR'],
    ...['es-ES', 'es-MX', 'es-US', 'et', 'fa', 'fo', 'fr', 'he', 'hi', 'hr', 'hu', 'hy', 'id', 'it', 'ko', 'lt', 'lv'],
    ...[
      'nb',
      'nl',
      'pl',
      'pt-BR',
      'pt-PT',
      'ro',
      'ru',
      'sh',
      'sk',
      'sl',
      'sq',
      'sr',
      'sv',
      'ta',
      'tg',
      'tr',
      'uk',
      'vi',
    ],
  ];
  readonly words = new Set<string>();
  languages: string[] = ['en-US'];
  private on = true;

  setEnabled(on: boolean): void {
    this.on = on;
  }

  setLanguages(languages: string[]): void {
    const unknown = languages.find((language) => !this.available.includes(language));
    if (unknown) throw new Error(`Invalid language code provided: "${unknown}" is not a valid language code`);
    this.languages = [...languages];
  }

  activeLanguages(): string[] {
    return this.on ? this.languages : [];
  }

  /**
   * Returns suggestions for a misspelled word. They come from `hunspell`, because Chromium's suggestions are not
   * available to the host. Null when the word is correct or can't be checked.
   */
  async corrections(word: string): Promise<string[] | null> {
    try {
      const dictionaries = dictionariesFor(this.activeLanguages());
      if (!word || this.words.has(word) || dictionaries.length === 0) return null;
      const program = spawn('hunspell', ['-a', '-i', 'utf-8', '-d', dictionaries.join(',')]);
      const failed = new Promise<never>((_resolve, reject) => program.once('error', reject));
      // `hunspell` would read a word that begins with "@" or "#" as a command. The "^" prevents this.
      program.stdin.on('error', () => {}).end(`^${word}\n`);
      const [, verdict = ''] = (await Promise.race([text(program.stdout), failed])).split('\n');
      if (!/^[&#]/.test(verdict)) return null;
      return verdict.split(': ')[1]?.split(', ') ?? [];
    } catch {
      return null;
    }
  }

  addWord(word: string): boolean {
    if (!word || this.words.has(word)) return false;
    this.words.add(word);
    return true;
  }
}
