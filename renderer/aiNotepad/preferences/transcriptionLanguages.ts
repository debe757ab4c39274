export const transcriptionLanguageCodes: readonly string[] = [
  'ar',
  'de',
  'en',
  'es',
  'fr',
  'hi',
  'it',
  'ja',
  'ko',
  'nl',
  'pl',
  'pt',
  'ru',
  'tr',
  'zh',
];

/** Removes the region, for example "pt" for "pt-BR". */
export const baseLanguageCode = (tag: unknown): string =>
  typeof tag === 'string' ? (tag.split(/[-_]/)[0] ?? '').trim().toLowerCase() : '';

function nameIn(code: string, locale: string): string | undefined {
  try {
    const name = new Intl.DisplayNames([locale], { type: 'language' }).of(code);
    return name === code ? undefined : name;
  } catch {
    return undefined;
  }
}

/** Returns the code itself, with a capital letter, for a language without a name. */
export function languageDisplayName(code: string, locale: string): string {
  const name = nameIn(code, locale) ?? nameIn(code, 'en') ?? code;
  return name.charAt(0).toLocaleUpperCase(locale) + name.slice(1);
}
