import { decodeBasicEntities, htmlToPlainText } from '../foundation/messageText/htmlEntities';

export const maxLengthTextBox = 4000;

/** Number of characters without HTML. */
export const draftLength = (html: string): number => decodeBasicEntities(htmlToPlainText(html)).length;

/** The HTML is never shorter than its text, so most drafts need no conversion. */
export const isDraftTooLong = (html: string): boolean =>
  html.length > maxLengthTextBox && draftLength(html) > maxLengthTextBox;
