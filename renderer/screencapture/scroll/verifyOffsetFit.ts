import { type FrameAnalysis, pixelsDiffer } from './analyseFrame';

/** The rows in which content moves. `end` is exclusive. */
export interface MovingSpan {
  top: number;
  end: number;
}

const oddStep = (side: number, parts: number) => Math.floor(side / parts) | 1;

/**
 * Returns from 0 to 1 how well two frames match if the content has moved by `offset` rows. Compares only some of the
 * pixels, to save time.
 */
export function verifyOffsetFit(prev: FrameAnalysis, cur: FrameAnalysis, span: MovingSpan, offset: number): number {
  const { width, height } = cur;
  const rowStep = oddStep(height, 320);
  const columnStep = oddStep(width, 420);
  let compared = 0;
  let matched = 0;
  const pass = ({ luma: first }: FrameAnalysis, { luma: second }: FrameAnalysis, shift: number) => {
    const end = Math.min(height - 1, span.end - shift);
    for (let row = Math.max(0, span.top - shift); row < end; row += rowStep) {
      for (let x = (7 * row) % columnStep; x + 1 < width; x += columnStep) {
        const at = row * width + x;
        const value = first[at] as number;
        if (!pixelsDiffer(value, second[at] as number)) continue;
        // Ignores areas of a single colour, which match at any offset.
        if (!pixelsDiffer(value, first[at + 1] as number) && !pixelsDiffer(value, first[at + width] as number))
          continue;
        compared++;
        if (!pixelsDiffer(value, second[at + shift * width] as number)) matched++;
      }
    }
  };
  pass(cur, prev, offset);
  pass(prev, cur, -offset);
  return compared > 0 ? matched / compared : 0;
}
