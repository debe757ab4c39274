/**
 * A quick check for nine characters in a row that may be accents. Most texts have none, which saves the slower search.
 */
const MAY_BE_STACKED = /[^\0-\u00ac\u00ae-\u02ff]{9}/;
/** Matches all accents of a letter after the eighth. Invisible characters, such as joiners, can be between them. */
const STACKED = /\p{M}(?<=(?:\p{M}\p{Cf}*){8}\p{M})/gu;

/** Removes all accents of a letter after the eighth, because they would cover the lines and buttons above and below. */
export const withoutStackedMarks = (text: string): string =>
  MAY_BE_STACKED.test(text) ? text.replace(STACKED, '') : text;
