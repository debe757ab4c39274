import { decodeBasicEntities, htmlToPlainText } from '../foundation/messageText/htmlEntities';

export const maxLengthTextBox = 4000;

/** The characters of a draft as people count them. */
export const draftLength = (html: string): number => decodeBasicEntities(htmlToPlainText(html)).length;

/** Most drafts are told to be short enough by their HTML, which is longer than their text. */
export const isDraftTooLong = (html: string): boolean =>
  html.length > maxLengthTextBox && draftLength(html) > maxLengthTextBox;
