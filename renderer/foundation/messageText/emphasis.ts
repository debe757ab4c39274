/** Matches a Chinese, Japanese or Korean letter or punctuation mark. */
export const ASIAN_CHARACTER = String.raw`[\u3001-\u9fff\uac00-\ud7a3\uff01-\uffee]`;

/**
 * Patterns for bold, italic and struck text in Markdown. They ignore single characters with another meaning, such as
 * the star of a footnote, a multiplication sign, "count(*)", "*.pdf", or the underscores in "__init__.py" and ¯\_(ツ)_/¯.
 */
export const STARRED = String.raw`(?<![\w*\\])(?<stars>\*{1,3})(?![\s*,;)]|(?<!\*\*)\.\w)(?<starred>[^*]*(?:(?<=\w)\*(?=\w)[^*]*)*[^\s*])\k<stars>(?!\*)(?:(?<=${ASIAN_CHARACTER}\*+)|(?!\w))`;
export const UNDERSCORED = String.raw`(?<![\w\\])(?<lines>_{1,3})(?![\s_])(?<underscored>[^_]*[^\s_])\k<lines>(?!\.?\w)`;
export const STRUCK = String.raw`~~(?![\s~])(?<struck>[^~]*[^\s~])~~`;

/** Matches the character after ">" in ">100", ">€5", ">=" and ">:(", which are no quotes. */
export const AFTER_SIGN = String.raw`[\d.:;_<=^$€£-]`;
