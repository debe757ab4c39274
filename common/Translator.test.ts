/*
 * Checks the order in which a text is looked up, loading a language before or after it is chosen,
 * and the fallback for unsupported codes. Each test builds its own Translator, because languages
 * are added to the instance. The placeholder cases are independent of it and call a plain
 * function.
 */
import { describe, expect, it } from 'vitest';
import { fillPlaceholders } from './fillPlaceholders';
import { supportedLanguages, Translator } from './Translator';

/**
 * The empty strings count as missing: "ok_word" is empty in German and falls back to English,
 * while "empty_word" has no text in either table and yields its key.
 */
const english = { cancel_word: 'Cancel', ok_word: 'OK', empty_word: '' };
const german = { cancel_word: 'Abbrechen', ok_word: '' };

describe('Translator', () => {
  it('a missing translation is replaced by the English text, or else by the key', () => {
    const translator = new Translator(english);
    translator.addLanguage('de', german);
    translator.changeLanguage('de');
    const shown = ['cancel_word', 'ok_word', 'empty_word', 'constructor'].map((key) => translator.__(key));
    expect(shown).toEqual(['Abbrechen', 'OK', 'empty_word', 'constructor']);
  });

  it('a chosen language is used as soon as its texts have loaded', () => {
    const translator = new Translator(english);
    translator.changeLanguage('de');
    expect([translator.hasLanguage('de'), translator.__('cancel_word')]).toEqual([false, 'Cancel']);
    translator.addLanguage('de', german);
    expect([translator.hasLanguage('de'), translator.__('cancel_word')]).toEqual([true, 'Abbrechen']);
  });

  it('an unsupported language falls back to English, and the English texts cannot be replaced', () => {
    const translator = new Translator(english);
    translator.addLanguage('en-US', german);
    translator.addLanguage('xx', german);
    for (const code of ['en-UK', 'xx', undefined]) {
      // Moves away from English first. Otherwise the language would still be the initial one, and
      // the next call would prove nothing.
      translator.changeLanguage('de');
      translator.changeLanguage(code);
      expect([translator.language, translator.__('cancel_word')]).toEqual(['en-US', 'Cancel']);
    }
    expect(translator.hasLanguage('xx')).toBe(true);
    expect(supportedLanguages).toHaveLength(11);
  });
});

describe('fillPlaceholders', () => {
  // A missing value leaves the placeholder as it is, but null empties it. Inserted text is taken
  // literally: "$&" is no replacement pattern, and a placeholder inside a value isn't filled.
  it.each([
    ['{{count}} of {{count}}', { count: 2 }, '2 of 2'],
    ['{{label}}:', {}, '{{label}}:'],
    ['{{label}}:', { label: null }, ':'],
    ['{{ label }} {{toString}}', { label: 'x' }, '{{ label }} {{toString}}'],
    ['Hi {{name}}', { name: '$& {{count}}', count: 1 }, 'Hi $& {{count}}'],
  ])('fills the placeholders in %j with the values %j: %j', (text, values, expected) => {
    expect(fillPlaceholders(text, values)).toBe(expected);
  });
});
