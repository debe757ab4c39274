import { mergeTexts } from './mergeNoteTexts';

/**
 * Content of a section that the AI has written. A summary is a Markdown text. Other sections are lists of texts, keyed
 * for example by `risks`.
 */
export type SectionDraft = string | Record<string, readonly string[]>;

const asLines = (items: readonly string[] = []) => items.map((item) => `${item.replace(/\s*\n\s*/g, ' ')}\n`).join('');

export function mergeSectionContents(base: SectionDraft, mine: SectionDraft, theirs: SectionDraft): SectionDraft {
  if (typeof base === 'string' || typeof mine === 'string' || typeof theirs === 'string')
    return [base, mine, theirs].every((each) => typeof each === 'string')
      ? mergeTexts(base as string, mine as string, theirs as string)
      : mine;
  const keys = new Set([...Object.keys(theirs), ...Object.keys(mine)]);
  const join = (key: string) => mergeTexts(asLines(base[key]), asLines(mine[key]), asLines(theirs[key]));
  return Object.fromEntries(
    [...keys].map((key) => [
      key,
      join(key)
        .split('\n')
        .filter((item) => item.trim()),
    ]),
  );
}
