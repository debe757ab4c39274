import type { ReactNode } from 'react';

/** Speakers that nobody has named yet: "me", "them", "them_a", "s12". */
export const SPEAKER_ID_PATTERN = /^(?:me|them|them_[a-z\d]{1,2}|s\d{1,3})$/;

/** In transcripts without speakers a line may begin with its side: "[R]:" is the person's own. */
export const SPEAKER_SIDE_PREFIX = /^\s*\[\s*([LR])\s*\]\s*:?\s*/i;

/** A passage as it is compared with what was said: quotes, cuts, capitals and spaces don't count. */
export const normalizeQuoteText = (text: string): string =>
  text
    .toLocaleLowerCase()
    .replace(/[“”„‟«»‘’‚‛"'`]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^(?:…|\.\.\.)|(?:…|\.\.\.)$/g, '')
    .trim();

const escapePattern = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** Marks each place of the text where one of the terms stands. */
export function highlightMatches(text: string, terms: readonly string[]): ReactNode {
  // Of two that begin alike the longer one is marked whole.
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
