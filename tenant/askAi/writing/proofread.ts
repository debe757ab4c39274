/*
 * Corrects the spelling, grammar and capitals of a text, in that order. Each word is looked up in
 * `slips` first; only plain lowercase words that aren't jargon go on to the dictionary. The
 * grammar rules then run over the whole text, and sentence starts are capitalized last. Without a
 * dictionary, the other corrections still happen.
 */
import { speller } from './speller';

/** Frequent typing errors that the dictionary misses or corrects badly. */
const slips: Readonly<Record<string, string>> = {
  alot: 'a lot',
  arent: 'aren’t',
  becuase: 'because',
  cant: 'can’t',
  couldnt: 'couldn’t',
  definately: 'definitely',
  didnt: 'didn’t',
  doesnt: 'doesn’t',
  dont: 'don’t',
  havent: 'haven’t',
  isnt: 'isn’t',
  ive: 'I’ve',
  im: 'I’m',
  lets: 'let’s',
  recieve: 'receive',
  recieved: 'received',
  seperate: 'separate',
  shouldnt: 'shouldn’t',
  teh: 'the',
  thats: 'that’s',
  thier: 'their',
  tommorow: 'tomorrow',
  untill: 'until',
  wasnt: 'wasn’t',
  wont: 'won’t',
  wouldnt: 'wouldn’t',
  youre: 'you’re',
};

/** Words that are common in chats but missing in the dictionary. */
const jargon = new Set(
  'emoji url api app apps onboarding rollout todo standup wifi config repo async backend frontend thx pls plz asap btw gonna wanna yeah yep yup'.split(
    ' ',
  ),
);

/**
 * The rules run from top to bottom. A space before a mark is removed only if white space or the
 * end follows, so ".env" and ";)" keep theirs. A space after a comma is added only before a
 * letter, so "1,000" stays whole. "a" doesn't change before "u", because of words like "user".
 */
const grammar: [wrong: RegExp, right: string][] = [
  [/\bi\b(?=['’ ,.!?]|$)/g, 'I'],
  [/\b(could|should|would|must) of\b/gi, '$1 have'],
  [/\b(he|she|it) don[’']t\b/gi, '$1 doesn’t'],
  [/\b(we|they|you) was\b/gi, '$1 were'],
  [/\bits (a|an|the|not|been|too|ok|okay|fine|ready|done|going)\b/gi, 'it’s $1'],
  [/\byour (welcome|right|wrong|late|going)\b/gi, 'you’re $1'],
  [/\btheir (is|are|was|were)\b/gi, 'there $1'],
  [/\b(more|less|better|worse|other|rather) then\b/gi, '$1 than'],
  [/\ba (?=[aeio]\w)(?!one\b|once\b)/gi, 'an '],
  [/\b(\w+) \1\b(?<!that that|had had)/gi, '$1'],
  [/ +([,.;!?])(?=\s|$)/g, '$1'],
  [/([,;])(?=\p{L})/gu, '$1 '],
  [/ {2,}/g, ' '],
];

const likeTheWord = (word: string, correction: string) =>
  /^\p{Lu}/u.test(word) ? (correction[0] ?? '').toUpperCase() + correction.slice(1) : correction;

/**
 * At least three letters, all lowercase: this is what keeps names, abbreviations and contractions
 * away from the dictionary.
 */
const PLAIN_WORD = /^\p{Ll}{3,}$/u;

/**
 * Returns the dictionary for correcting a text. Null when most words are unknown, because the text is probably in
 * another language.
 */
function dictionaryFor(text: string) {
  const words = (text.match(/\p{L}+/gu) ?? []).filter((word) => PLAIN_WORD.test(word));
  const dictionary = speller();
  const known = words.filter((word) => dictionary?.correct(word)).length;
  // More than half must be known: 3 of 5 words are enough, 2 of 4 are not. A text without plain
  // words gives 0 > 0, and so null.
  return known * 2 > words.length ? dictionary : null;
}

/** Corrects a single word. Names and abbreviations don't change. */
function spell(word: string, dictionary: ReturnType<typeof speller>): string {
  // `hasOwn` matters for words such as "constructor", which would otherwise find a property that
  // every object inherits.
  const slip = Object.hasOwn(slips, word.toLowerCase()) && slips[word.toLowerCase()];
  if (slip) return likeTheWord(word, slip);
  if (!PLAIN_WORD.test(word) || jargon.has(word)) return word;
  if (!dictionary || dictionary.correct(word)) return word;
  // Suggestions with capitals, spaces or hyphens are passed over. If no other is left, the word
  // stays as it was.
  return dictionary.suggest(word).find((found) => /^[\p{Ll}’']+$/u.test(found)) ?? word;
}

const capitalize = (text: string) =>
  text.replace(/(^|[.!?]\s+|\n\s*)(\p{Ll})/gu, (_all, before: string, letter: string) => before + letter.toUpperCase());

export function proofread(text: string): string {
  const dictionary = dictionaryFor(text);
  // The pattern includes what follows an apostrophe, so "don't" is handled as one word and not as
  // "don" and "t".
  const spelled = text.replace(/\p{L}+(?:['’]\p{L}+)*/gu, (word) => spell(word, dictionary));
  return capitalize(grammar.reduce((written, [wrong, right]) => written.replace(wrong, right), spelled));
}
