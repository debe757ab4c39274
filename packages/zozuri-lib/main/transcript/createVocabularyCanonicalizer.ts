/*
 * Collects the usable terms under a key made of their letters and digits in lower case, then
 * builds one pattern that finds them with spaces or hyphens between the letters. A match is turned
 * into the same key to look up its spelling.
 */
import { collapseSpaces } from '../../../../common/collapseSpaces';

const SHORTEST_TERM = 4;
const MOST_TERMS = 64;

const lettersOf = (text: string) => text.match(/[\p{L}\p{N}]/gu) ?? [];
const keyOf = (text: string) => lettersOf(text).join('').toLowerCase();

/**
 * Corrects the spelling of the company's names and terms. For example, "data grid" and "Data-Grid" become "DataGrid".
 */
export function createVocabularyCanonicalizer(terms: readonly unknown[]): (text: string) => string {
  const spellings = new Map<string, string>();
  for (const term of terms) {
    const spelling = typeof term === 'string' ? collapseSpaces(term) : '';
    const key = keyOf(spelling);
    if (lettersOf(spelling).length < SHORTEST_TERM || spellings.has(key)) continue;
    spellings.set(key, spelling);
    if (spellings.size === MOST_TERMS) break;
  }
  if (spellings.size === 0) return (text) => text;
  // Longer spellings come first because the pattern takes the first alternative that fits:
  // "data-grid pro" would otherwise match "DataGrid".
  const patterns = [...spellings.values()]
    .toSorted((a, b) => b.length - a.length)
    .map((term) => lettersOf(term).join('[\\s-]*'));
  const anyTerm = new RegExp(`(?<![\\p{L}\\p{N}])(?:${patterns.join('|')})(?![\\p{L}\\p{N}])`, 'giu');
  return (text) => text.replace(anyTerm, (found) => spellings.get(keyOf(found)) ?? found);
}
