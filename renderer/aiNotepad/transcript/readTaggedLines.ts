import type { TranscriptLine } from './speakerTurns';
import { SPEAKER_SIDE_PREFIX } from './transcriptText';

interface TaggedLine extends TranscriptLine {
  isSelf: boolean;
}

/**
 * Reads a transcript without speaker names that marks the user's own lines with "[R]:" and those of others with "[L]:".
 * Null when it contains no such marks.
 */
export function readTaggedLines(segments: readonly TranscriptLine[]): TaggedLine[] | null {
  let isSelf = false;
  let hasTags = false;
  const lines: TaggedLine[] = [];
  for (const [place, { id, text }] of segments.entries()) {
    for (const [at, raw] of (text ?? '').split('\n').entries()) {
      const side = SPEAKER_SIDE_PREFIX.exec(raw)?.[1];
      if (side) {
        hasTags = true;
        isSelf = side.toUpperCase() === 'R';
      }
      const said = raw.replace(SPEAKER_SIDE_PREFIX, '').trim();
      if (said) lines.push({ id: `${id}:${place}:${at}`, text: said, isSelf });
    }
  }
  return hasTags ? lines : null;
}
