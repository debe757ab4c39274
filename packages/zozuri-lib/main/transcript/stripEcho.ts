interface Token {
  /**
   * The word in lower case, without punctuation. Longer words also lose a final "s", so that their different forms
   * match.
   */
  normal: string;
  raw: string;
  start: number;
  end: number;
}

const normalForm = (word: string) =>
  word
    .toLowerCase()
    .replaceAll('’', "'")
    .replace(/[^\p{L}\p{M}\p{N}']/gu, '')
    .replace(/^'+|'+$/g, '')
    .replace(/(?<=(?:[\p{L}\p{N}]'?){3})'?s$/u, '');

/** Returns the words of a text, without separate punctuation marks such as a dash. */
export const tokenize = (text: string): Token[] =>
  [...text.matchAll(/\S+/g)]
    .map(({ 0: raw, index }) => ({ normal: normalForm(raw), raw, start: index, end: index + raw.length }))
    .filter(({ normal }) => normal !== '');

/**
 * Number of consecutive words that must match another participant's line to count as an echo. Two are enough in a line
 * with up to `SHORT_LINE_WORDS` words, and one in a line with a single word.
 */
const SHORTEST_RUN = 3;
export const SHORT_LINE_WORDS = 4;

interface Words {
  words: string[];
  isMatched: boolean[];
}

const asWords = (text: string): Words => {
  const words = tokenize(text).map(({ normal }) => normal);
  return { words, isMatched: words.map(() => false) };
};

/** Returns the longest sequence of words that both texts contain. Skips words that were matched before. */
function longestRun(text: Words, reference: Words): { length: number; end: number; referenceEnd: number } {
  let best = { length: 0, end: 0, referenceEnd: 0 };
  let before: number[] = [];
  text.words.forEach((word, place) => {
    const runs = reference.words.map((other, otherPlace) => {
      const isSame = word === other && !text.isMatched[place] && !reference.isMatched[otherPlace];
      return isSame ? (before[otherPlace - 1] ?? 0) + 1 : 0;
    });
    runs.forEach((length, otherPlace) => {
      if (length > best.length) best = { length, end: place + 1, referenceEnd: otherPlace + 1 };
    });
    before = runs;
  });
  return best;
}

function markRuns(text: Words, reference: Words, shortest: number): void {
  for (;;) {
    const { length, end, referenceEnd } = longestRun(text, reference);
    if (length < shortest) return;
    text.isMatched.fill(true, end - length, end);
    reference.isMatched.fill(true, referenceEnd - length, referenceEnd);
  }
}

/** Removes the words that the microphone has picked up from other participants, whose lines are in `references`. */
export function stripEcho(
  text: string,
  references: readonly string[],
): { remainder: string; echoWords: number; totalWords: number; missingWords: number } {
  const tokens = tokenize(text);
  const own = asWords(text);
  const others = references.map(asWords);
  for (const other of others) markRuns(own, other, SHORTEST_RUN);
  if (tokens.length <= SHORT_LINE_WORDS) {
    for (const other of others) markRuns(own, other, Math.max(1, Math.min(2, tokens.length)));
  }
  const known = new Set(others.flatMap(({ words }) => words));
  const remainder = tokens
    .filter((_, place) => !own.isMatched[place])
    .map(({ raw }) => raw)
    .join(' ')
    .replace(/\s+(?=[,.;:!?])/g, '')
    .replace(/^[\s,.;:!?…-]+/, '');
  return {
    remainder,
    echoWords: own.isMatched.filter(Boolean).length,
    totalWords: tokens.length,
    missingWords: own.words.filter((word) => !known.has(word)).length,
  };
}
