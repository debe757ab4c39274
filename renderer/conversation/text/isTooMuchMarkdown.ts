/**
 * Maximum number of characters. Longer texts are shown without formatting, because the time for parsing markdown grows
 * faster than the text.
 */
const MOST_CHARS = 16_000;

/**
 * Matches a line with 17 or more nested quotes and lists. The markdown library and React would call themselves once for
 * each level, which can exceed the stack.
 */
const TOO_DEEP = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){17}/m;

/**
 * Maximum number of formatting marks, such as "*", in a paragraph. The markdown library compares each mark with all
 * earlier ones, so thousands would take half a minute.
 */
const MOST_MARKS = 1000;
const marksIn = (paragraph: string) => paragraph.match(/[*_~]+/g)?.length ?? 0;

/**
 * True when formatting the text could freeze the window or exceed the stack. Such a text is shown without formatting.
 */
export const isTooMuchMarkdown = (text: string): boolean =>
  text.length > MOST_CHARS ||
  TOO_DEEP.test(text) ||
  text.split(/\n[ \t]*\n/).some((paragraph) => marksIn(paragraph) > MOST_MARKS);
