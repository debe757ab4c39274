/** Reading markdown takes longer than its length: so much of it at most is read at once. */
const MOST_CHARS = 16_000;

/** Lists and quotes in each other, begun on one line: the library and the page go down as deep as they do. */
const TOO_DEEP = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){17}/m;

/** Each mark of a paragraph is compared with all that are still open: thousands would take half a minute. */
const MOST_MARKS = 1000;
const marksIn = (paragraph: string) => paragraph.match(/[*_~]+/g)?.length ?? 0;

/** Whether a text would hold up the window if it were drawn with its formatting. It is then shown as it was typed. */
export const isTooMuchMarkdown = (text: string): boolean =>
  text.length > MOST_CHARS ||
  TOO_DEEP.test(text) ||
  text.split(/\n[ \t]*\n/).some((paragraph) => marksIn(paragraph) > MOST_MARKS);
