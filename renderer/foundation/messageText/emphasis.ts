/**
 * Marks that people meant as such, in one text from its first to its last letter: the stars of a product, a footnote or a
 * pointer are none, and neither are the underscores of a name.
 */
export const STARRED = String.raw`(?<![\w*])(?<stars>\*{1,3})(?![\s*])(?<starred>[^*]*(?:(?<=\w)\*(?=\w)[^*]*)*[^\s*])\k<stars>(?![\w*])`;
export const UNDERSCORED = String.raw`(?<!\w)(?<lines>_{1,3})(?![\s_])(?<underscored>[^_]*[^\s_])\k<lines>(?!\w)`;
export const STRUCK = String.raw`~~(?![\s~])(?<struck>[^~]*[^\s~])~~`;
