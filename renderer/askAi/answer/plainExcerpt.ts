import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';

/** Matches a line: heading or quote marks, list marks such as "-" or "3.", and the text. */
const LINE = /^[ \t]*(?:#{1,6}[ \t]+|>[ \t]?)*((?:(?:[-*+]|\d+[.)])[ \t]+)*)(.*)$/gm;

/**
 * Returns a passage without formatting, but keeps line breaks and list marks. Otherwise, a list would read like one
 * sentence, and a rule in a policy would lose its number.
 */
export const plainExcerpt = (excerpt: string): string =>
  excerpt.replace(LINE, (_line, marks, text) => marks + markdownToPlainText(text));
