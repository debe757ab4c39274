import { detectedSpans, EMAIL_PATTERN } from './detectItems';
import { AFTER_SIGN, STARRED, STRUCK, UNDERSCORED } from './emphasis';
import { GIF_PATTERN } from './gifLinks';
import { desanitize } from './htmlEntities';
import { ADDRESS, LINK_PATTERN } from './linkPattern';

/**
 * The patterns for links in a tenant's messages. They have no `g` flag, so that `test` always begins at the start of
 * the text.
 */
export interface MessagePatterns {
  vc: RegExp;
  ss: RegExp;
  gif: RegExp;
  link: RegExp;
}

/** The links, emoji and other items that were found in a message. `MessageBody` renders them. */
export interface MessageMatches {
  vcRegexMatched: string[] | null;
  ssRegexMatched: string[] | null;
  tenorRegexMatched: string[] | null;
  /** All links except those to calls, shared screens and GIFs. */
  urlRegexMatched: string[] | null;
  emailRegexMatched: string[] | null;
  detectedMatched: true | null;
  emojiRegexMatched: string[] | null;
  hasMarkdownSyntax: boolean;
}

const plainText = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`);

const patternsByDomain = new Map<string, MessagePatterns>();

export function messagePatternsOf(domain: string): MessagePatterns {
  const known = patternsByDomain.get(domain);
  if (known) return known;
  const host = String.raw`https?:\/\/(?:[\w-]+\.)*${domain ? plainText(domain) : '(?!)'}`;
  const patterns: MessagePatterns = {
    vc: new RegExp(String.raw`${host}\/(?:[^\s<]*\/)?msc\/${ADDRESS}`, 'i'),
    ss: new RegExp(String.raw`${host}\/ds(?![\w-])(?:${ADDRESS})?`, 'i'),
    gif: GIF_PATTERN,
    link: new RegExp(LINK_PATTERN, 'i'),
  };
  patternsByDomain.set(domain, patterns);
  return patterns;
}

const blocks = [
  String.raw` {0,3}#{1,6} +\S`,
  String.raw` {0,3}>(?!>|${AFTER_SIGN}) ?\S`,
  String.raw`[ \t]*[-*+] +(?!- )\S`,
  // Leaves out "3. March works for me". As a list item, its number would be missing when the user selects and copies it.
  String.raw`[ \t]*1[.)] +(?!- )\S(?=[^]*\n[ \t]*[12][.)] )`,
  ' {0,3}(?:`{3}|~{3})',
  String.raw` {0,3}(?:(?:- *){3,}|(?:\* *){3,}|(?:_ *){3,})$`,
  // Matches the line between the header and the rows of a table.
  String.raw` {0,3}\|? *:?-+:? *\|[-:| ]*$`,
];
const spans = [
  STARRED,
  UNDERSCORED,
  STRUCK,
  '`[^`]+`',
  // Leaves out mentions, because their markup only looks like a Markdown link.
  String.raw`\[[^\]\n]{0,400}\]\((?!(?:mention|group|channel):)[^\s()]`,
  String.raw`<https?:\/\/[^\s<>]+>`,
];
const MARKDOWN = new RegExp(`^(?:${blocks.join('|')})|${spans.join('|')}`, 'm');
const MARKS = /[*_~`#>|[+-]|\d[.)] /;
/** Matches texts that aren't only marks. As Markdown, "***" would be an empty message. */
const CONTENT = /[^\s*_~`>-]/;

/** True when a text contains Markdown. A single star or a multiplication doesn't count. */
export const hasMarkdownSyntax = (text: string): boolean =>
  MARKS.test(text) && CONTENT.test(text) && MARKDOWN.test(text);

const ONE_EMOJI = String.raw`(?:\p{Emoji}(?:\p{Emoji_Modifier}|\ufe0f)|\p{Emoji_Presentation})`;
/**
 * Matches flags, keycaps and emoji, including several emoji that are joined into one. JavaScript's own pattern for all
 * emoji isn't used, because it is slow to load.
 */
const EMOJI = new RegExp(
  String.raw`\p{Regional_Indicator}{2}|[#*\d]\ufe0f?\u20e3|${ONE_EMOJI}[\u{e0020}-\u{e007f}]*(?:\u200d(?:${ONE_EMOJI}|\p{Emoji}))*`,
  'gu',
);
const BEYOND_LETTERS = /[^\0-\u203b]|\u00a9|\u00ae/;

function findAll(text: string, pattern: RegExp): string[] | null {
  return pattern.test(text) ? text.match(new RegExp(pattern, 'gi')) : null;
}

/**
 * Finds links, emoji and other items in a text whose HTML entities are already decoded. Quick checks come first,
 * because most texts contain none of these items.
 */
export function findMatches(text: string, patterns: MessagePatterns): MessageMatches {
  const mayHoldLinks = text.includes('://') || /www\./i.test(text);
  const vc = mayHoldLinks ? findAll(text, patterns.vc) : null;
  const ss = mayHoldLinks ? findAll(text, patterns.ss) : null;
  const gif = mayHoldLinks ? findAll(text, patterns.gif) : null;
  const special = new Set([...(vc ?? []), ...(ss ?? []), ...(gif ?? [])]);
  const links = mayHoldLinks ? findAll(text, patterns.link)?.filter((link) => !special.has(link)) : null;
  return {
    vcRegexMatched: vc,
    ssRegexMatched: ss,
    tenorRegexMatched: gif,
    urlRegexMatched: links?.length ? links : null,
    emailRegexMatched: text.includes('@') ? text.match(EMAIL_PATTERN) : null,
    detectedMatched: detectedSpans(text).length > 0 || null,
    emojiRegexMatched: BEYOND_LETTERS.test(text) ? text.match(EMOJI) : null,
    hasMarkdownSyntax: hasMarkdownSyntax(text),
  };
}

/** Finds links, emoji and other items in a stored message, which may contain HTML entities. */
export const classifyMessageText = (stored: string, patterns: MessagePatterns): MessageMatches =>
  findMatches(desanitize(stored), patterns);

/** True for an invitation to a call or to a shared screen. Once sent, it can be neither edited nor sent again. */
export function isCallKindMessage(
  { message, msgSubType }: { message: string; msgSubType: string | null },
  { vc, ss }: Pick<MessagePatterns, 'vc' | 'ss'>,
): boolean {
  return msgSubType === 'AVC' || msgSubType === 'AVE' || vc.test(message) || ss.test(message);
}
