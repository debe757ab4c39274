const WORD_START = /[\s\-_.]+/;

/**
 * Returns how well a name matches a text in lower case. 0 means that the name begins with it, 1 that one of its words
 * does, and 2 that it is somewhere else in the name. Null means no match.
 */
export function nameRank(name: string, text: string): number | null {
  const lowered = name.toLowerCase().replace(/^#/, '');
  const at = lowered.indexOf(text);
  if (at <= 0) return at < 0 ? null : 0;
  return lowered.split(WORD_START).some((word) => word.startsWith(text)) ? 1 : 2;
}
