/** The wishes for Chromium's spell checker, which reads them when it starts. */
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
  isEnabled = (): boolean => this.on;

  setLanguages(languages: string[]): void {
    const unknown = languages.find((language) => !this.available.includes(language));
    if (unknown) throw new Error(`Invalid language code provided: "${unknown}" is not a valid language code`);
    this.languages = [...languages];
  }

  activeLanguages(): string[] {
    return this.on ? this.languages : [];
  }

  addWord(word: string): boolean {
    if (!word || this.words.has(word)) return false;
    this.words.add(word);
    return true;
  }
}
