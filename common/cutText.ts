/** The first so many characters. An emoji takes two of them: one that would be cut in half goes as a whole. */
export const cutText = (text: string, length: number): string => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');

/** For a line that ends where its place does: the engine takes seconds to lay out thousands of letters that nobody sees. */
export const cutLine = (text: string): string => cutText(text, 500);

/** Cut after a word, with a sign that there is more; a word that takes half the place is cut itself. */
export function cutAtWord(text: string, length: number): string {
  if (text.length <= length) return text;
  const cut = cutText(text, length);
  const end = cut.search(/\s\S*$/);
  return `${(end > length / 2 ? cut.slice(0, end) : cut).trimEnd()}…`;
}
