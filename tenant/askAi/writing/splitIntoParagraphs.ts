const SENTENCES_A_PARAGRAPH = 2;
const LEAST_ITEMS = 3;

/** Matches a sentence that may contain a list, for example "We need: a, b and c." */
const LIST = /^(.*?:)\s+(.+)$/s;

function layOutSentence(sentence: string): { text: string; isBlock: boolean } {
  const [, lead, rest = ''] = LIST.exec(sentence) ?? [];
  const items = rest
    .replace(/[.;]$/, '')
    .split(/[,;]\s+|\s+(?=and\s)/)
    .map((item) => item.trim());
  if (!lead || items.length < LEAST_ITEMS) return { text: sentence, isBlock: false };
  return { text: `**${lead}**\n${items.map((item) => `- ${item}`).join('\n')}`, isBlock: true };
}

/** Breaks a long text into paragraphs and lists. The words and their order don't change. */
export function splitIntoParagraphs(text: string): string {
  const paragraphs: string[] = [];
  for (const given of text.split(/\n{2,}/)) {
    let sentences: string[] = [];
    const end = () => {
      if (sentences.length > 0) paragraphs.push(sentences.join(' '));
      sentences = [];
    };
    for (const sentence of given.trim().split(/(?<=[.!?])\s+/)) {
      const { text: laidOut, isBlock } = layOutSentence(sentence);
      if (isBlock || sentences.length === SENTENCES_A_PARAGRAPH) end();
      if (isBlock) paragraphs.push(laidOut);
      else sentences.push(laidOut);
    }
    end();
  }
  return paragraphs.join('\n\n');
}
