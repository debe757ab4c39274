/** Letters that Unicode doesn't split into a base letter and an accent. */
const BASE_LETTERS: Readonly<Record<string, string>> = { Ø: 'O', Ł: 'L', Đ: 'D' };

/**
 * Returns a name in capitals and without accents. Compare names in this form, so that "weiss" finds "Weiß", and
 * "sorensen" finds "Sørensen".
 */
export const foldName = (name: string): string =>
  name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toUpperCase()
    .replace(/[ØŁĐ]/g, (letter) => BASE_LETTERS[letter] ?? letter);

/**
 * Like `foldName`, but with spaces for dashes, underscores and slashes, so that "product launch" finds #product-launch.
 */
export const foldSpacedName = (name: string): string => foldName(name).replace(/[\s\-_/]+/g, ' ');
