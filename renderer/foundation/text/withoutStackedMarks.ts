/**
 * A quick check for nine characters in a row that may be accents. Most texts have none, which saves the slower search.
 */
const MAY_BE_STACKED = /[^\0-\u00ac\u00ae-\u02ff]{9}/;
/** Matches all but the first eight accents of a letter. Invisible characters, such as joiners, can be between them. */
const STACKED = /\p{M}(?<=(?:\p{M}\p{Cf}*){8}\p{M})/gu;

/** Leaves at most eight accents on each letter, because more would cover the lines and buttons above and below. */
export const withoutStackedMarks = (text: string): string =>
  MAY_BE_STACKED.test(text) ? text.replace(STACKED, '') : text;
