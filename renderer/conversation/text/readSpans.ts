import { channelMentionPattern } from '../../foundation/messageText/channelMentions';

type Mark = 'strong' | 'em' | 'del' | 'code' | 'a';

/** A part of a text whose letters all have the same formatting. */
export interface Span {
  mark: Mark | null;
  text: string;
  /** URL of a link. Missing for all other parts. */
  href?: string;
}

/**
 * Letters and digits of most languages. Formatting marks such as "*" are recognised only next to these. All other cases
 * are left to the markdown library. The pattern for all Unicode letters isn't used, because it takes too long to
 * compile.
 */
const LETTERS = String.raw`0-9A-Za-z\u00c0-\u00d6\u00d8-\u00f6\u00f8-\u024f\u0388-\u0481\u048a-\u0527\u3041-\u3096\u30a1-\u30fa\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7a3`;
const INNER = String.raw`([${LETTERS}](?:[^*_~\x60\\<>[\]&\n]*[${LETTERS}])?)`;

const PAIRS = new RegExp(
  [
    String.raw`(?<!\*)\*\*${INNER}\*\*(?!\*)`,
    String.raw`(?<![${LETTERS}*])\*${INNER}\*(?![${LETTERS}*])`,
    `(?<![${LETTERS}_])_${INNER}_(?![${LETTERS}_])`,
    `(?<!~)~~${INNER}~~(?!~)`,
    '(?<!`)`([^`\\s](?:[^`\\n]*[^`\\s])?)`(?!`)',
    String.raw`(?<![!\]])\[([${LETTERS}](?:[^*_~\x60\\<>[\]&@#\n]*[${LETTERS}])?)\]\((https?:\/\/[^\s()<>\\&*_~\x60]+)\)`,
  ].join('|'),
  'g',
);
const marks: readonly Mark[] = ['strong', 'em', 'em', 'del', 'code', 'a'];

/** Matches characters that may be markdown. */
const SPECIAL = new RegExp(String.raw`[*~\x60\\<[]|(?<![${LETTERS}])_|_(?![${LETTERS}])|&#?\w+;`);
/** True when the text ends with part of a URL. A formatting mark that follows, such as "_", then belongs to the URL. */
function endsInAddress(text: string): boolean {
  const lastWord = text.slice(Math.max(text.lastIndexOf(' '), text.lastIndexOf('\n')) + 1);
  return /\/\/|www\./i.test(lastWord);
}

/** Splits a text into plain pieces and pieces in bold, italics and so on. Null when it contains any other markdown. */
export function readSpans(text: string): Span[] | null {
  const spans: Span[] = [];
  let plain = '';
  let end = 0;
  for (const match of text.matchAll(PAIRS)) {
    const place = match.findIndex((inner, index) => index > 0 && inner !== undefined);
    const before = text.slice(end, match.index);
    if (endsInAddress(before)) return null;
    if (before) spans.push({ mark: null, text: before });
    const mark = marks[place - 1] as Mark;
    spans.push({ mark, text: match[place] as string, ...(mark === 'a' ? { href: match[place + 1] } : {}) });
    plain += `${before}x`;
    end = match.index + match[0].length;
  }
  const after = text.slice(end);
  if (after) spans.push({ mark: null, text: after });
  return SPECIAL.test((plain + after).replace(channelMentionPattern, 'x')) ? null : spans;
}
