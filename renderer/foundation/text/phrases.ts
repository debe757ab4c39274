import { translator } from './translator';

const isChinese = () => translator.language.startsWith('zh');

/**
 * Returns the separator between a phrase and the next. Chinese only has a space after Latin letters, digits and ASCII
 * punctuation.
 */
export function phraseSeparator(phrase: unknown): string {
  if (!isChinese()) return ' ';
  return typeof phrase === 'string' && /[!-~]\s*$/.test(phrase) ? ' ' : '';
}

export function joinPhrases(...parts: unknown[]): string {
  const phrases = parts.filter((part) => typeof part === 'string').map((part) => part.trim());
  return phrases.filter(Boolean).reduce((text, phrase) => (text ? text + phraseSeparator(text) + phrase : phrase), '');
}
