import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';

/** Returns a passage without formatting. Keeps its lines and their numbers, such as "3." before a rule in a policy. */
export const plainExcerpt = (excerpt: string): string =>
  excerpt.replace(/^([ \t]*\d+[.)][ \t])?(.*)$/gm, (_line, number = '', text) => number + markdownToPlainText(text));
