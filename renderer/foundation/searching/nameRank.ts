const WORD_START = /[\s\-_.]+/;

/** How well a name fits a text in lower case, the best being 0: it begins so, one of its words does, or it has it somewhere. */
export function nameRank(name: string, text: string): number | null {
  const lowered = name.toLowerCase().replace(/^#/, '');
  const at = lowered.indexOf(text);
  if (at <= 0) return at < 0 ? null : 0;
  return lowered.split(WORD_START).some((word) => word.startsWith(text)) ? 1 : 2;
}
