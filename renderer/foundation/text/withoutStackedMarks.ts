/**
 * A quick check for nine characters in a row that may be accents. Most texts have none, which saves the slower search.
 */
const MAY_BE_STACKED = /[^\0-\u00ac\u00ae-\u02ff]{9}/;
/** Matches every accent that follows eight others. Invisible characters, such as joiners, may be between them. */
const STACKED = /\p{M}(?<=(?:\p{M}\p{Cf}*){8}\p{M})/gu;

/**
 * Removes accents if a letter has more than any language needs. They would cover the lines above and below, with their
 * buttons.
 */
export const withoutStackedMarks = (text: string): string =>
  MAY_BE_STACKED.test(text) ? text.replace(STACKED, '') : text;
