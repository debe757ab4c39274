import { decodeBasicEntities, htmlToPlainText } from '../foundation/messageText/htmlEntities';

export const maxLengthTextBox = 4000;

/** Returns the number of characters in a draft, without its HTML. */
export const draftLength = (html: string): number => decodeBasicEntities(htmlToPlainText(html)).length;

/**
 * The HTML is never shorter than its text. So if the HTML is short enough, the characters of the text need not be
 * counted.
 */
export const isDraftTooLong = (html: string): boolean =>
  html.length > maxLengthTextBox && draftLength(html) > maxLengthTextBox;
