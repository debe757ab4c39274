/** Most texts have no letters of this kind in a row, which is found out sooner. */
const MAY_BE_STACKED = /[^\0-\u00ac\u00ae-\u02ff]{9}/;
/** A mark after eight others: signs that nobody sees, such as joiners, may stand between them. */
const STACKED = /\p{M}(?<=(?:\p{M}\p{Cf}*){8}\p{M})/gu;

/** More accents than any language puts on a letter would cover the lines above and below, with their buttons. */
export const withoutStackedMarks = (text: string): string =>
  MAY_BE_STACKED.test(text) ? text.replace(STACKED, '') : text;
