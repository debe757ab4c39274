import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';

/** Channel names have dashes instead of spaces. */
const BETWEEN_WORDS = /[\s_-]+/;

/** The words of each chat name. They are cached, because the search checks all names after each typed letter. */
const knownWords = new Map<string, string[]>();
const MOST_KNOWN = 20_000;

function wordsOf(name: string): string[] {
  let words = knownWords.get(name);
  if (!words) {
    words = decodeBasicEntities(name).toLowerCase().split(BETWEEN_WORDS);
    if (knownWords.size >= MOST_KNOWN) knownWords.clear();
    knownWords.set(name, words);
  }
  return words;
}

/** Returns true when each word of the search begins a word of the name. `search` must be trimmed and in lower case. */
export function chatNameMatchesSearch(name: string, search: string): boolean {
  const words = wordsOf(name);
  return search
    .split(BETWEEN_WORDS)
    .filter(Boolean)
    .every((start) => words.some((word) => word.startsWith(start)));
}
