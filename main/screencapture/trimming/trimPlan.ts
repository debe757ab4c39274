import { clamp } from '../../../common/clamp';
import type { MediaFacts } from './probeMedia';

export interface Segment {
  start: number;
  end: number;
}

/** Times of the key frames around the start of a segment, in seconds from the start of the recording. */
interface Keyframes {
  atOrBefore: number;
  next: number | null;
}

export type PlanStep =
  | { kind: 'copy'; inputSeek: number; duration: number }
  /**
   * Encodes a part again. Decoding can only begin at a key frame (`inputSeek`), so the first `outputSeek` seconds are
   * decoded but not used.
   */
  | { kind: 'reencode'; inputSeek: number; outputSeek: number; duration: number };

/** Seconds. Times that are closer than this count as equal. */
export const SAME_INSTANT = 0.005;
const LOOK_AHEAD = 30;

export async function findKeyframes(
  { start, end }: Segment,
  keyframeAt: (time: number) => Promise<number | null>,
): Promise<Keyframes> {
  const atOrBefore = await keyframeAt(start);
  // The first frame may come slightly after second 0. It is a key frame, so a segment that begins before it can be
  // copied without encoding.
  if (atOrBefore === null || atOrBefore > start) return { atOrBefore: start, next: null };
  if (start - atOrBefore < SAME_INSTANT) return { atOrBefore, next: null };
  for (let time = start + 1; time <= Math.min(end, start + LOOK_AHEAD); time += 1) {
    const keyframe = await keyframeAt(time);
    if (keyframe !== null && keyframe > start + SAME_INSTANT) return { atOrBefore, next: keyframe };
  }
  return { atOrBefore, next: null };
}

/** Copies as much of the segment as possible. Only the part before its first key frame is encoded again. */
export function planSegment({ start, end }: Segment, { atOrBefore, next }: Keyframes): PlanStep[] {
  if (Math.abs(atOrBefore - start) < SAME_INSTANT) return [{ kind: 'copy', inputSeek: start, duration: end - start }];
  const reencode = { kind: 'reencode' as const, inputSeek: atOrBefore, outputSeek: start - atOrBefore };
  if (next === null || next >= end - SAME_INSTANT) return [{ ...reencode, duration: end - start }];
  return [
    { ...reencode, duration: next - start },
    { kind: 'copy', inputSeek: next, duration: end - next },
  ];
}

const SOUND_BPS = 96_000;
const LEAST_BPS = 1_000_000;
const MOST_BPS = 40_000_000;

/**
 * Returns the bitrate for the parts that are encoded again. It is 30% higher than the recording's own, so that these
 * parts don't look worse than the rest.
 */
export function reencodeBitrate({ containerBitrateBps, audioCodec }: MediaFacts): number {
  const video = Math.max((containerBitrateBps ?? 0) - (audioCodec ? SOUND_BPS : 0), 0);
  return clamp(Math.round(video * 1.3), LEAST_BPS, MOST_BPS);
}
