/*
 * Rewrites a draft in the chosen mode by running it through chains of text replacements.
 * `improveText` hides the parts that must not change behind single private-use characters, lets
 * the writer of the mode work on the rest, and then puts the parts back. Writers combine the
 * tables below with proofreading, sentence selection or a greeting. Within a table the order
 * counts, because each rule works on the result of the one before.
 */
import { proofread } from './proofread';
import { splitIntoParagraphs } from './splitIntoParagraphs';

export const writingModes = [
  'rewrite',
  'clarify',
  'proofread',
  'format',
  'professional',
  'friendly',
  'shorten',
] as const;
type WritingMode = (typeof writingModes)[number];

type Change = [from: RegExp, to: string];

const plainer: Change[] = [
  [/\b(?:in order to|so as to)\b/gi, 'to'],
  [/\bdue to the fact that\b/gi, 'because'],
  [/\bat (?:this|the present) (?:point in time|moment)\b/gi, 'now'],
  [/\bin the event that\b/gi, 'if'],
  [/\ba (?:large|great) number of\b/gi, 'many'],
  [/\b(?:make use of|utilize)\b/gi, 'use'],
  [/\b(?:with regard to|in relation to)\b/gi, 'about'],
  [/\b(?:I was wondering if you could|would it be possible for you to)\b/gi, 'could you'],
  [/\b(?:basically|actually|literally|honestly|kind of|sort of|you know|like I said),? /gi, ''],
  [/\bI (?:just )?(?:think|feel like) (?:that )?maybe\b/gi, 'maybe'],
  [/\bjust (?=\p{L})/giu, ''],
];

const shorter: Change[] = [
  ...plainer,
  [/^(?:hi|hey|hello)(?: (?:all|everyone|team|there|guys))?[,!. ]+(?=\S)/i, ''],
  [/\b(?:I hope (?:you are|you’re|you're|this finds you) [^.!?]*[.!?]\s*)/gi, ''],
  [/\s*\([^()]*\)/g, ''],
  [/\b(?:very|really|quite|pretty|certainly|definitely) /gi, ''],
  [/\b(?:please )?(?:let me know|feel free to (?:reach out|ask)) if you have any (?:further )?questions[.!]?/gi, ''],
];

/**
 * "can’t" and "won’t" must come before the general rule for "n’t", which would turn them into "ca
 * not" and "wo not". Likewise, "can you please" first becomes "could you please please", so the
 * rule for the doubled word has to follow.
 */
const formal: Change[] = [
  [/^(?:hey|hi|yo)\b/i, 'Hello'],
  [/\b(?:thx|thanks)\b/gi, 'thank you'],
  [/\bgonna\b/gi, 'going to'],
  [/\bwanna\b/gi, 'want to'],
  [/\b(?:guys|folks)\b/gi, 'everyone'],
  [/\b(?:yeah|yep|yup)\b/gi, 'yes'],
  [/\basap\b/gi, 'as soon as possible'],
  [/\bbtw\b/gi, 'by the way'],
  [/\b(?:pls|plz)\b/gi, 'please'],
  [/\bstuff\b/gi, 'material'],
  [/\bcan you\b/gi, 'could you please'],
  [/\bplease please\b/gi, 'please'],
  [/\bcan[’']t\b/gi, 'cannot'],
  [/\bwon[’']t\b/gi, 'will not'],
  [/n[’']t\b/gi, ' not'],
  [/[’']ll\b/gi, ' will'],
  [/[’']ve\b/gi, ' have'],
  [/[’']re\b/gi, ' are'],
  [/\bI[’']m\b/g, 'I am'],
  [/!+/g, '.'],
  [/\s*\p{Extended_Pictographic}\uFE0F?/gu, ''],
];

const warm: Change[] = [
  [/\b(do|does|did|is|are|was|were|have|has) not\b/gi, '$1n’t'],
  [/\bcannot\b/gi, 'can’t'],
  [/\bI will\b/g, 'I’ll'],
  [/\bI am\b/g, 'I’m'],
  [/\byou must\b/gi, 'could you please'],
  [/\bsend me\b/gi, 'send me'],
];

const changeAll = (text: string, changes: readonly Change[]) =>
  changes.reduce((written, [from, to]) => written.replace(from, to), text);

/**
 * Shortens a text to its longest sentences, in their original order. Sentences with a question, mention or link are
 * always kept.
 */
function keepMain(text: string): string {
  const sentences = text.split(/(?<=[.!?])\s+/);
  // A private-use character stands for a hidden mention, link or piece of code. Its 1000 points
  // always outweigh the length, which counts for 120 at most.
  const worthOf = (sentence: string) => (/[\uE000-\uF8FF?]/.test(sentence) ? 1000 : 0) + Math.min(sentence.length, 120);
  // Of five sentences three are kept, of two both, and a single one always stays.
  const most = Math.max(1, Math.ceil(sentences.length * 0.6));
  const kept = [...sentences].sort((one, other) => worthOf(other) - worthOf(one)).slice(0, most);
  // Filtering the original list restores the order that sorting has lost. It also brings back
  // important sentences that missed the cut, so more than `most` can remain.
  return sentences.filter((sentence) => kept.includes(sentence) || worthOf(sentence) >= 1000).join(' ');
}

const greet = (text: string) => {
  const greeted = /^(?:hi|hey|hello|good (?:morning|afternoon))\b/i.test(text) ? text : `Hi! ${text}`;
  // A full stop is added only where the text has no end mark: "Send it" becomes "Hi! Send it.
  // Thanks! 🙂". A text that already contains thanks gets no second one.
  return /\b(?:thanks|thank you|cheers)\b/i.test(text) ? greeted : `${greeted.replace(/([^.!?])$/, '$1.')} Thanks! 🙂`;
};

const writers: Record<WritingMode, (text: string) => string> = {
  proofread,
  format: splitIntoParagraphs,
  rewrite: (text) => proofread(changeAll(text, plainer)),
  clarify: (text) => proofread(changeAll(text, plainer)).replace(/([^.!?:\s])$/u, '$1.'),
  // Filler goes first, so that it doesn't count towards the length by which sentences are chosen.
  shorten: (text) => proofread(keepMain(changeAll(text, shorter))),
  // The first proofreading turns "dont" into "don’t", which the formal rules can then expand to
  // "do not". The second one repairs what they leave behind, such as a small letter after a new
  // full stop.
  professional: (text) => proofread(changeAll(proofread(text), formal)).replace(/([^.!?:\s])$/u, '$1.'),
  friendly: (text) => greet(changeAll(proofread(text), warm)),
};

/** Text that the writing help must not change: code, mentions, links, e-mail addresses, and words such as @all. */
const FIXED =
  /`{3}[\s\S]*?`{3}|`[^`\n]+`|[@#]\[[^\]\n]*\]\([a-z]+:[^)]*\)|https?:\/\/[^\s<>]+|[\w.+-]+@[\w-]+\.[\w.-]+|@(?:all|here|everyone|channel|onshift)\b/gi;
const FIRST_MARK = 0xe000;

/**
 * Runs `write` without the parts of the text that must not change: each part is replaced with a single character, and
 * put back afterwards.
 */
function keepFixed(text: string, write: (text: string) => string): string {
  const pieces: string[] = [];
  // `push` returns the new length, so the first piece gets the character U+E000, the second
  // U+E001, and so on.
  const marked = text.replace(FIXED, (piece) => String.fromCharCode(FIRST_MARK + pieces.push(piece) - 1));
  // Because the replacement is a function, a `$&` within a piece of code is put back literally.
  return write(marked).replace(/[\uE000-\uF8FF]/g, (mark) => pieces[mark.charCodeAt(0) - FIRST_MARK] ?? '');
}

const LEAST_WORDS = 2;

/**
 * Rewrites a draft. `outcome` is "changed", "unchanged", or "needs_detail" when the draft is too short to be clarified.
 */
export function improveText(draft: string, mode: WritingMode) {
  const words = draft.match(/\p{L}+/gu) ?? [];
  if (mode === 'clarify' && words.length < LEAST_WORDS) return { text: draft, outcome: 'needs_detail' };
  const text = keepFixed(draft.trim(), writers[mode]).trim() || draft;
  // The comparison ignores white space around the draft, and an unchanged draft is returned with
  // that space intact.
  return text === draft.trim() ? { text: draft, outcome: 'unchanged' } : { text, outcome: 'changed' };
}
