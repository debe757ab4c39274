/** The time for parsing markdown grows faster than the text, so longer texts aren't parsed. */
const MOST_CHARS = 16_000;

/**
 * Matches 17 or more quotes and lists inside each other on one line. The markdown library and React would process them
 * recursively.
 */
const TOO_DEEP = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){17}/m;

/**
 * Limits the formatting marks in a paragraph. Each one is compared with all open ones, so thousands would take half a
 * minute.
 */
const MOST_MARKS = 1000;
const marksIn = (paragraph: string) => paragraph.match(/[*_~]+/g)?.length ?? 0;

/** True when formatting the text would freeze the window. It is then shown without formatting. */
export const isTooMuchMarkdown = (text: string): boolean =>
  text.length > MOST_CHARS ||
  TOO_DEEP.test(text) ||
  text.split(/\n[ \t]*\n/).some((paragraph) => marksIn(paragraph) > MOST_MARKS);
