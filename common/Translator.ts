export type TextTable = Record<string, string>;

const BUILT_IN = 'en-US';

export const supportedLanguages: readonly string[] = Object.freeze([
  BUILT_IN,
  'es',
  'nl',
  'fr',
  'zh-CN',
  'de',
  'zh-TW',
  'tr',
  'pl',
  'pt',
  'st',
]);

/** Returns texts by key in the chosen language, or in English when a translation is missing. */
export class Translator {
  readonly dictionaries: Map<string, TextTable>;
  loadedLanguage: TextTable;
  language = BUILT_IN;

  constructor(private readonly englishTable: TextTable) {
    this.dictionaries = new Map([[BUILT_IN, englishTable]]);
    this.loadedLanguage = englishTable;
  }

  __(key: string): string {
    return textOf(this.loadedLanguage, key) || textOf(this.englishTable, key) || key;
  }

  /** Adds the texts of a language, and uses them at once if this language is already chosen. */
  addLanguage(code: string, table: TextTable | null | undefined): void {
    if (code === BUILT_IN || !supportedLanguages.includes(code) || !table) return;
    this.dictionaries.set(code, table);
    if (code === this.language) this.loadedLanguage = table;
  }

  /**
   * False when the texts of the language must still be loaded. Always true for unsupported languages, which have no
   * texts.
   */
  hasLanguage(code: string): boolean {
    return !supportedLanguages.includes(code) || this.dictionaries.has(code);
  }

  changeLanguage(code: string = BUILT_IN): void {
    this.language = supportedLanguages.includes(code) ? code : BUILT_IN;
    this.loadedLanguage = this.dictionaries.get(this.language) ?? this.englishTable;
  }
}

/** Ignores inherited properties, so that a key like "constructor" finds no text. */
function textOf(table: TextTable, key: string): string {
  const text = Object.hasOwn(table, key) ? table[key] : '';
  return typeof text === 'string' ? text : '';
}
