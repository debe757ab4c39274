interface DiffRun {
  text: string;
  kind: 'same' | 'removed' | 'added';
}

/** Limits the comparison to about one megabyte of memory. For longer texts, only the start and the end are compared. */
const MOST_CELLS = 500_000;

const tokensOf = (text: string): string[] => text.match(/\s+|\S+/g) ?? [];

/** Compares long texts. Everything between their common start and their common end counts as changed. */
function diffMiddle(old: string[], now: string[]): DiffRun[] {
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && old[start] === now[start]) start += 1;
  let end = 0;
  while (end < shorter - start && old.at(-1 - end) === now.at(-1 - end)) end += 1;
  const between = (tokens: string[]) => tokens.slice(start, tokens.length - end).join('');
  return [
    { text: old.slice(0, start).join(''), kind: 'same' },
    { text: between(old), kind: 'removed' },
    { text: between(now), kind: 'added' },
    { text: old.slice(old.length - end).join(''), kind: 'same' },
  ];
}

export function wordDiff(oldText: string, newText: string): DiffRun[] {
  const old = tokensOf(oldText);
  const now = tokensOf(newText);
  const width = now.length + 1;
  if ((old.length + 1) * width > MOST_CELLS) return diffMiddle(old, now);

  // For each pair of positions, one in the old and one in the new text: how many words the remaining parts of the texts
  // have in common.
  const common = new Uint16Array((old.length + 1) * width);
  const commonFrom = (oldAt: number, nowAt: number) => common[oldAt * width + nowAt] as number;
  for (let oldAt = old.length - 1; oldAt >= 0; oldAt -= 1) {
    for (let nowAt = now.length - 1; nowAt >= 0; nowAt -= 1) {
      common[oldAt * width + nowAt] =
        old[oldAt] === now[nowAt]
          ? commonFrom(oldAt + 1, nowAt + 1) + 1
          : Math.max(commonFrom(oldAt + 1, nowAt), commonFrom(oldAt, nowAt + 1));
    }
  }

  const runs: DiffRun[] = [];
  const add = (kind: DiffRun['kind'], text = '') => {
    const last = runs.at(-1);
    if (last?.kind === kind) last.text += text;
    else runs.push({ text, kind });
  };
  let oldAt = 0;
  let nowAt = 0;
  while (oldAt < old.length || nowAt < now.length) {
    const hasBoth = oldAt < old.length && nowAt < now.length;
    if (hasBoth && old[oldAt] === now[nowAt]) {
      add('same', old[oldAt]);
      oldAt += 1;
      nowAt += 1;
    } else if (
      oldAt < old.length &&
      (nowAt === now.length || commonFrom(oldAt + 1, nowAt) >= commonFrom(oldAt, nowAt + 1))
    ) {
      add('removed', old[oldAt]);
      oldAt += 1;
    } else {
      add('added', now[nowAt]);
      nowAt += 1;
    }
  }
  return runs;
}

const LIST_MARKER = /^[ \t]*(?:[-*+]|\d{1,3}[.)])[ \t]+/gm;
const WORD = /[\p{L}\p{N}]+/gu;

const wordsOf = (text: string): string => (text.replace(LIST_MARKER, '').match(WORD) ?? []).join(' ');

/** True when two texts differ only in their formatting and punctuation. */
export const sameWords = (one: string, other: string): boolean => wordsOf(one) === wordsOf(other);

/**
 * Text that would get another meaning if a single character changed: code, links and mentions, also of groups such as
 * @all.
 */
const PROTECTED = new RegExp(
  [
    '`{3}[\\s\\S]*?`{3}',
    '`[^`\\n]+`',
    '[@#]\\[[^\\]\\n]*\\]\\((?:mention|group|channel):[^)]*\\)',
    'https?://[^\\s<>]+',
    '@(?:all|here|everyone|channel|onshift)\\b',
  ].join('|'),
  'gi',
);

const protectedTokens = (text: string): string[] => (text.match(PROTECTED) ?? []).sort();

export function sameProtectedTokens(one: string, other: string): boolean {
  const [tokens, others] = [protectedTokens(one), protectedTokens(other)];
  return tokens.length === others.length && tokens.every((token, index) => token === others[index]);
}
