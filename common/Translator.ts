export type TextTable = Record<string, string>;

export const supportedLanguages: readonly string[] = [
  'en-US',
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
];

export class Translator {
  constructor(private readonly englishTable: TextTable) {}
  language = 'en-US';
  __(key: string): string {
    return this.englishTable[key] ?? key;
  }
  addLanguage(_code: string, _table: TextTable): void {}
  hasLanguage(code: string): boolean {
    return code === 'en-US';
  }
  changeLanguage(_code: string): boolean {
    return false;
  }
}
