/**
 * Returns the Latin letter of a key in lower case, even if the keyboard layout has other letters, for example Cyrillic
 * ones. Empty for other keys.
 */
export function letterOf({ key, code, altKey }: Pick<KeyboardEvent, 'key' | 'code' | 'altKey'>): string {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  // With AltGr, which Windows reports as Ctrl and Alt, the key types another letter, for example "ż".
  // A comma or another sign isn't a letter, although it can be on the key of one, for example on French keyboards.
  const isForeignLetter = /[^\0-~]/.test(key);
  return isForeignLetter && !altKey && code?.startsWith('Key') ? code.slice(3).toLowerCase() : '';
}
