export interface PrivateAsk {
  verb: 'catch_up' | 'summarize';
  /** The question without the mention of the assistant. */
  question: string;
}

const MENTION = /@\[([^\]]*)\]\((mention|group):(\d+)\)/g;
const CALL = /^\s*(?:hey ai|\/ai)(?![\p{L}\p{N}])/iu;
const START = /^[\s,:;.!-]+/;

const words = (...phrases: string[]) =>
  new RegExp(`(?<![\\p{L}\\p{N}])(?:${phrases.join('|').replaceAll(' ', '\\s+')})(?![\\p{L}\\p{N}])`, 'iu');
const CATCH_UP = words(
  'catch (?:me |us )?up',
  'what (?:did|have) (?:i|we) miss(?:ed)?',
  'what (?:i|we) missed',
  'up to speed',
  'fill (?:me|us) in',
);
const SUMMARY = words('summary', 'summaries', 'summari[sz](?:e|ed|ing)', 'recap', 'tldr', 'tl;dr', 'tl dr', 'tl; dr');

/**
 * Finds a request for a summary that is addressed to the assistant. The app then offers to send this request privately.
 * Null when the draft contains no such request.
 */
export function detectPrivateAsk(markup: string, accountId: number): PrivateAsk | null {
  let isMentioned = false;
  const text = markup.replace(MENTION, (_token, name: string, kind: string, id: string) => {
    if (kind !== 'mention' || Number(id) !== accountId) return `@${name}`;
    isMentioned = true;
    return ' ';
  });
  const rest = text.replace(CALL, '');
  if (!isMentioned && rest === text) return null;
  const question = rest.replace(/\s+/g, ' ').replace(START, '').trim();
  if (CATCH_UP.test(question)) return { verb: 'catch_up', question };
  return SUMMARY.test(question) ? { verb: 'summarize', question } : null;
}
