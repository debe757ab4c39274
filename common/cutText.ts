/** The first so many characters. An emoji takes two of them: one that would be cut in half goes as a whole. */
export const cutText = (text: string, length: number): string => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
