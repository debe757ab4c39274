/**
 * Returns the first characters of a text. An emoji counts as two characters, and is left out rather than cut in half.
 */
export const cutText = (text: string, length: number): string => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');

/**
 * Shortens a text that is shown in a single line. The browser would need seconds to lay out thousands of letters that
 * don't fit.
 */
export const cutLine = (text: string): string => cutText(text, 500);

/** Shortens text and appends "…". Cuts after a whole word if more than half of `length` remains. */
export function cutAtWord(text: string, length: number): string {
  if (text.length <= length) return text;
  const cut = cutText(text, length);
  const end = cut.search(/\s\S*$/);
  return `${(end > length / 2 ? cut.slice(0, end) : cut).trimEnd()}…`;
}
