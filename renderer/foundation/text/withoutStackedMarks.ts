/** Most texts have no letters of this kind in a row, which is found out sooner. */
const MAY_BE_STACKED = /[^\0-\u02ff]{9}/;
const STACKED = /(\p{M}{8})\p{M}+/gu;

/** More accents than any language puts on a letter would cover the lines above and below, with their buttons. */
export const withoutStackedMarks = (text: string): string =>
  MAY_BE_STACKED.test(text) ? text.replace(STACKED, '$1') : text;
