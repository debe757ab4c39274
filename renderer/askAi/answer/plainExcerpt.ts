import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';

/** The marks of a heading or quote, then those of a list such as "-" or "3.", then the text. */
const LINE = /^[ \t]*(?:#{1,6}[ \t]+|>[ \t]?)*((?:(?:[-*+]|\d+[.)])[ \t]+)*)(.*)$/gm;

/**
 * Returns a passage without formatting, but with its lines and the marks of its lists. Without them, the list would read
 * like one sentence, and a rule in a policy would lose its number.
 */
export const plainExcerpt = (excerpt: string): string =>
  excerpt.replace(LINE, (_line, marks, text) => marks + markdownToPlainText(text));
