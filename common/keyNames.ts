/** Key names in languages other than English, as they appear in the app's translated texts. */
const keyNames: Record<string, Record<string, string>> = {
  de: {
    Ctrl: 'Strg',
    Shift: 'Umschalt',
    Delete: 'Entf',
    Backspace: 'Rücktaste',
    Insert: 'Einfg',
    Home: 'Pos1',
    End: 'Ende',
    PageUp: 'Bild auf',
    PageDown: 'Bild ab',
    PrtSc: 'Druck',
    Space: 'Leertaste',
  },
  es: {
    Shift: 'Mayús',
    Enter: 'Intro',
    Delete: 'Supr',
    Backspace: 'Retroceso',
    Home: 'Inicio',
    End: 'Fin',
    PageUp: 'Re Pág',
    PageDown: 'Av Pág',
    PrtSc: 'Impr Pant',
    Space: 'Espacio',
  },
  fr: {
    Shift: 'Maj',
    Enter: 'Entrée',
    Esc: 'Échap',
    Delete: 'Suppr',
    Backspace: 'Retour arrière',
    Insert: 'Inser',
    Home: 'Début',
    End: 'Fin',
    PageUp: 'Pg préc',
    PageDown: 'Pg suiv',
    PrtSc: 'Impr écran',
    Space: 'Espace',
  },
};

interface Page {
  document?: { documentElement: { lang: string } };
}

const pageLanguage = () => (globalThis as unknown as Page).document?.documentElement.lang ?? '';

/**
 * Translates the key names in a label such as "Ctrl+Shift+V". Only for display: stored shortcuts keep the English
 * names.
 */
export function translateKeyNames(keys: string, language = pageLanguage()): string {
  const names = keyNames[language.split('-')[0] ?? ''];
  if (!names) return keys;
  return keys.replace(/Page ?(?:Up|Down)|[A-Z][A-Za-z]+/g, (name) => names[name.replace(' ', '')] ?? name);
}
