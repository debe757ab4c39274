import type { ClipSegment } from './clipSegments';

/** In seconds. Due to rounding errors, a range that ends at a cut can exceed the cut by up to this much. */
const JOINT_TOLERANCE = 1e-9;

/**
 * Converts a time in the original video to one in the edited video. Any time in a removed part becomes the time of the
 * cut.
 */
export function toOutputTime(segments: readonly ClipSegment[], sourceTime: number): number {
  return segments.reduce((sum, { start, end }) => sum + Math.max(0, Math.min(sourceTime, end) - start), 0);
}

/** Converts a time in the edited video to one in the original video. A time at a cut belongs to the later segment. */
export function toSourceTime(segments: readonly ClipSegment[], outputTime: number): number {
  let rest = Math.max(0, outputTime);
  for (const { start, end } of segments) {
    if (rest < end - start) return start + rest;
    rest -= end - start;
  }
  return segments.at(-1)?.end ?? 0;
}

/** Like `toSourceTime`, but for the end of a range: a time at a cut belongs to the earlier segment. */
export function toSourceTimeEnd(segments: readonly ClipSegment[], outputTime: number): number {
  let rest = Math.max(0, outputTime);
  for (const { start, end } of segments) {
    if (rest <= end - start + JOINT_TOLERANCE) return Math.min(end, start + rest);
    rest -= end - start;
  }
  return segments.at(-1)?.end ?? 0;
}

/** Returns the first time at or after `sourceTime` that isn't removed. Null after the last segment. */
export function nextKeptTime(segments: readonly ClipSegment[], sourceTime: number): number | null {
  const segment = segments.find(({ end }) => sourceTime < end);
  return segment ? Math.max(sourceTime, segment.start) : null;
}
