import type { ClipSegment } from './clipSegments';

/** Keeps an end that was set at a joint in the segment before it. */
const JOINT_TOLERANCE = 1e-9;

/** How far into the edited clip a moment of the source lies; removed footage counts as the joint that it left. */
export function toOutputTime(segments: readonly ClipSegment[], sourceTime: number): number {
  return segments.reduce((sum, { start, end }) => sum + Math.max(0, Math.min(sourceTime, end) - start), 0);
}

/** The moment of the source that the edited clip shows at a time. A joint belongs to the later segment. */
export function toSourceTime(segments: readonly ClipSegment[], outputTime: number): number {
  let rest = Math.max(0, outputTime);
  for (const { start, end } of segments) {
    if (rest < end - start) return start + rest;
    rest -= end - start;
  }
  return segments.at(-1)?.end ?? 0;
}

/** The same for the end of a time range: a joint belongs to the earlier segment. */
export function toSourceTimeEnd(segments: readonly ClipSegment[], outputTime: number): number {
  let rest = Math.max(0, outputTime);
  for (const { start, end } of segments) {
    if (rest <= end - start + JOINT_TOLERANCE) return Math.min(end, start + rest);
    rest -= end - start;
  }
  return segments.at(-1)?.end ?? 0;
}

/** The first kept moment at or after a time of the source; null past the last one. */
export function nextKeptTime(segments: readonly ClipSegment[], sourceTime: number): number | null {
  const segment = segments.find(({ end }) => sourceTime < end);
  return segment ? Math.max(sourceTime, segment.start) : null;
}
