import { withoutFormatting } from '../../foundation/messageText/markdownToPlainText';

/**
 * Returns a passage without formatting, but keeps line breaks and bullets. Otherwise, a list would read like one
 * sentence.
 */
export const plainExcerpt = (excerpt: string): string =>
  withoutFormatting(excerpt.replace(/^([ \t]*)[-*+](?=[ \t])/gm, '$1•'));
