import type { ReactNode } from 'react';

/** IDs of speakers whom the user can rename, for example "me", "them", "them_a" and "s12". */
export const SPEAKER_ID_PATTERN = /^(?:me|them|them_[a-z\d]{1,2}|s\d{1,3})$/;

/**
 * In transcripts without speakers, "[R]:" at the start of a line marks the user's own words, and "[L]:" those of
 * others.
 */
export const SPEAKER_SIDE_PREFIX = /^\s*\[\s*([LR])\s*\]\s*:?\s*/i;

/** Returns lower-case text without quotation marks, extra spaces and outer ellipses, so that similar quotes match. */
export const normalizeQuoteText = (text: string): string =>
  text
    .toLocaleLowerCase()
    .replace(/[“”„‟«»‘’‚‛"'`]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^(?:…|\.\.\.)|(?:…|\.\.\.)$/g, '')
    .trim();

const escapePattern = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

export function highlightMatches(text: string, terms: readonly string[]): ReactNode {
  // Longer terms come first. Otherwise, a search for "plan planned" would highlight only the first half of "planned".
  const wanted = terms.filter(Boolean).sort((one, other) => other.length - one.length);
  if (!wanted.length) return text;
  const parts = text.split(new RegExp(`(${wanted.map(escapePattern).join('|')})`, 'gi'));
  let at = 0;
  return parts.map((part, index) => {
    const key = at;
    at += part.length;
    return index % 2 ? (
      <mark key={key} className="p-0">
        {part}
      </mark>
    ) : (
      part
    );
  });
}
