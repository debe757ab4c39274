import type { CSSProperties } from 'react';
import type { SourceRow } from '../calendarModel';

const TONES = 6;

const tones = Array.from(
  { length: TONES },
  (_, index) => ({ '--tone': `var(--source-${index + 1})` }) as CSSProperties,
);

/** The colour by which the events of a source are known. */
export function sourceTone(sources: readonly Pick<SourceRow, 'id'>[], id: string): CSSProperties | undefined {
  const place = sources.findIndex((source) => source.id === id);
  return tones[Math.max(place, 0) % TONES];
}
