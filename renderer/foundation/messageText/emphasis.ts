/** Matches a Chinese, Japanese or Korean letter or punctuation mark. */
export const ASIAN_CHARACTER = String.raw`[\u3001-\u9fff\uac00-\ud7a3\uff01-\uffee]`;

/** Matches a letter, digit or underscore. */
export const LETTER = String.raw`[\w\u3041-\u9fff\uac00-\ud7a3]`;

/** Fails right behind a single star in a word, which is a multiplication sign, for example in "5*3" and "长*宽*高". */
const NOT_TIMES = `(?!(?<=${LETTER}\\*)${LETTER})`;

/**
 * Patterns for bold, italic and struck text in Markdown. They ignore single characters with another meaning, such as
 * the star of a footnote, a multiplication sign, "count(*)", "*.pdf", or the underscores in "__init__.py" and ¯\_(ツ)_/¯.
 */
export const STARRED = String.raw`(?<![\w*\\])(?<stars>\*{1,3})(?![\s*,;)]|(?<!\*\*)\.\w)${NOT_TIMES}(?<starred>[^*]*(?:(?<=${LETTER})\*(?=${LETTER})[^*]*)*[^\s*])\k<stars>(?!\*)${NOT_TIMES}(?:(?<=${ASIAN_CHARACTER}\*+)|(?!\w))`;
export const UNDERSCORED = String.raw`(?<![\w\\])(?<lines>_{1,3})(?![\s_])(?<underscored>[^_]*[^\s_])\k<lines>(?!\.?\w)`;
export const STRUCK = String.raw`~~(?![\s~])(?<struck>[^~]*[^\s~])~~`;

/** Matches the character after ">" in ">100", ">€5", ">=" and ">:(", which are no quotes. */
export const AFTER_SIGN = String.raw`[\d.:;_<=^$€£-]`;
