const WORD_START = /[\s\-_.]+/;

/**
 * Returns how well a name matches a text, which must be in lower case: 0 when the name begins with the text, 1 when a
 * later word does, and 2 when the text is elsewhere in the name. Null means no match.
 */
export function nameRank(name: string, text: string): number | null {
  const lowered = name.toLowerCase().replace(/^#/, '');
  const at = lowered.indexOf(text);
  if (at <= 0) return at < 0 ? null : 0;
  return lowered.split(WORD_START).some((word) => word.startsWith(text)) ? 1 : 2;
}
