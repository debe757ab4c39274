/** Separators between the names of a pasted list. */
const NAME_LIST_SEPARATOR = /(?<!\s)\s*(?:[,;\n&+]|\band\b)\s*/i;
const HAS_NAME = /\p{L}{2}/u;

export const namesIn = (text: string): string[] =>
  text
    .split(NAME_LIST_SEPARATOR)
    .map((piece) => piece.trim())
    .filter((piece) => HAS_NAME.test(piece));
