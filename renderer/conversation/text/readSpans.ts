import { channelMentionPattern } from '../../foundation/messageText/channelMentions';

type Mark = 'strong' | 'em' | 'del' | 'code' | 'a';

/** A stretch of text between two marks, or inside a pair of them. */
export interface Span {
  mark: Mark | null;
  text: string;
  /** Of a link. */
  href?: string;
}

/**
 * A mark begins and ends at one of these, where no reading of markdown differs: the letters of most languages. The
 * platform's own class of all letters takes long to build.
 */
const LETTERS = String.raw`0-9A-Za-z\u00c0-\u00d6\u00d8-\u00f6\u00f8-\u024f\u0388-\u0481\u048a-\u0527\u3041-\u3096\u30a1-\u30fa\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7a3`;
const INNER = String.raw`([${LETTERS}](?:[^*_~\x60\\<>[\]&\n]*[${LETTERS}])?)`;

const PAIRS = new RegExp(
  [
    String.raw`(?<!\*)\*\*${INNER}\*\*(?!\*)`,
    String.raw`(?<![\w*])\*${INNER}\*(?![\w*])`,
    `(?<![${LETTERS}_])_${INNER}_(?![${LETTERS}_])`,
    `(?<!~)~~${INNER}~~(?!~)`,
    '(?<!`)`([^`\\s](?:[^`\\n]*[^`\\s])?)`(?!`)',
    String.raw`(?<![!\]])\[([${LETTERS}](?:[^*_~\x60\\<>[\]&@#\n]*[${LETTERS}])?)\]\((https?:\/\/[^\s()<>\\&*_~\x60]+)\)`,
  ].join('|'),
  'g',
);
const marks: readonly Mark[] = ['strong', 'em', 'em', 'del', 'code', 'a'];

/** What markdown may take for more than text. */
const SPECIAL = new RegExp(String.raw`[*~\x60\\<[]|(?<![${LETTERS}])_|_(?![${LETTERS}])|&#?\w+;`);
/** A mark inside an address belongs to it. */
function endsInAddress(text: string): boolean {
  const lastWord = text.slice(Math.max(text.lastIndexOf(' '), text.lastIndexOf('\n')) + 1);
  return /\/\/|www\./i.test(lastWord);
}

/** Splits a text at single words or phrases in bold, italics and the like. Null when it holds any other markdown. */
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
