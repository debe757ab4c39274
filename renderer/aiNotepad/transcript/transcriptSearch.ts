import { groupSpeakerTurns, hasSpeakers, type TranscriptLine } from './speakerTurns';

export const searchTerms = (query: string): string[] => query.toLowerCase().split(/\s+/).filter(Boolean);

export function matchesAllTerms(text: string | undefined, terms: readonly string[]): boolean {
  const folded = text?.toLowerCase() ?? '';
  return terms.every((term) => folded.includes(term));
}

/** Number of lines that match the search text. Null when no search text was entered. */
export function countMatches(lines: readonly TranscriptLine[], query: string): number | null {
  const terms = searchTerms(query);
  if (!terms.length) return null;
  const shown = hasSpeakers(lines) ? groupSpeakerTurns(lines) : lines;
  return shown.filter(({ text }) => matchesAllTerms(text, terms)).length;
}
