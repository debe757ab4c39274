/*
 * Splits a text into plain and marked pieces, going through the ranges by their start and
 * remembering how far the text has been drawn.
 */
import type { ReactNode } from 'react';
import styles from './MeetingRow.module.css';
import type { TextRange } from './meetingSearchMatch';

interface HighlightedTextProps {
  text: string;
  /** Start and end of each match, counted in code points. The ranges may overlap. */
  ranges: readonly TextRange[];
}

export function HighlightedText({ text, ranges }: HighlightedTextProps) {
  if (!ranges.length) return text;
  // Splits by code points, as the ranges count them. An emoji with two UTF-16 units would
  // otherwise shift all later marks.
  const characters = [...text];
  const runs: ReactNode[] = [];
  let shown = 0;
  for (const [start, end] of ranges.toSorted(([one], [other]) => one - other)) {
    // Skips what is already drawn: the ranges 0–4 and 2–6 become marks for 0–4 and 4–6, and a
    // range inside an earlier one is left out.
    const from = Math.max(start, shown);
    if (end <= from) continue;
    runs.push(characters.slice(shown, from).join(''));
    runs.push(
      <mark key={from} className={styles.hit}>
        {characters.slice(from, end).join('')}
      </mark>,
    );
    shown = end;
  }
  runs.push(characters.slice(shown).join(''));
  return runs;
}
