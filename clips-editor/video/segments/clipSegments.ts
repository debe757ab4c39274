import { clamp } from '../../../common/clamp';

/** A range of the original video, in seconds. An edited video is a sorted list of such ranges, which don't overlap. */
export interface ClipSegment {
  start: number;
  end: number;
}

/** In seconds. A video still counts as uncut if at most this much is missing at each end. */
const WHOLE_CLIP_TOLERANCE = 0.05;
const SAME_TIME_TOLERANCE = 0.001;
/** In seconds. Due to rounding errors, a segment of one frame can be this much too short. */
const ROUNDING = 1e-6;

export const frameDuration = (fps = 30): number => 1 / fps;

const lengthOf = ({ start, end }: ClipSegment): number => end - start;
const holdsFrame = (span: ClipSegment, fps: number): boolean => lengthOf(span) >= frameDuration(fps) - ROUNDING;
const overlaps = (one: ClipSegment, other: ClipSegment): boolean => one.end > other.start && one.start < other.end;

export function wholeClipSegments(duration: number): ClipSegment[] {
  return duration > 0 ? [{ start: 0, end: duration }] : [];
}

/** Returns the length of the edited video in seconds. */
export function keptDuration(segments: readonly ClipSegment[]): number {
  return segments.reduce((sum, segment) => sum + lengthOf(segment), 0);
}

/** True when nothing is removed, except for a few hundredths of a second at the ends. */
export function coversWholeClip(segments: readonly ClipSegment[], duration: number): boolean {
  if (duration <= 0) return true;
  const [only, ...others] = segments;
  if (!only || others.length > 0) return false;
  return only.start <= WHOLE_CLIP_TOLERANCE && only.end >= duration - WHOLE_CLIP_TOLERANCE;
}

export function sameSegments(one: readonly ClipSegment[], other: readonly ClipSegment[]): boolean {
  const isNear = (a: number, b = Number.NaN) => Math.abs(a - b) < SAME_TIME_TOLERANCE;
  return (
    one.length === other.length &&
    one.every(({ start, end }, index) => isNear(start, other[index]?.start) && isNear(end, other[index]?.end))
  );
}

/** Sorts ranges, merges those that touch, and drops those that are shorter than a frame. */
export function normalizeSegments(spans: readonly ClipSegment[], fps = 30): ClipSegment[] {
  const joined: ClipSegment[] = [];
  for (const span of spans.toSorted((a, b) => a.start - b.start)) {
    const last = joined.at(-1);
    if (last && span.start <= last.end) last.end = Math.max(last.end, span.end);
    else joined.push({ ...span });
  }
  return joined.filter((span) => holdsFrame(span, fps));
}

/** Returns the new segments. If these are the same as before or empty, returns the original array. */
function changedSegments(segments: ClipSegment[], spans: ClipSegment[], fps: number): ClipSegment[] {
  const next = normalizeSegments(spans, fps);
  return next.length === 0 || sameSegments(next, segments) ? segments : next;
}

/** Removes everything outside the selection. Parts of the selection that were removed before are restored. */
export function keepSelection(segments: ClipSegment[], selection: ClipSegment, fps = 30): ClipSegment[] {
  return changedSegments(segments, [selection], fps);
}

export function removeSelection(segments: ClipSegment[], selection: ClipSegment, fps = 30): ClipSegment[] {
  const rest = segments.flatMap((segment) => {
    if (!overlaps(segment, selection)) return [segment];
    const before = { start: segment.start, end: selection.start };
    const after = { start: selection.end, end: segment.end };
    return [before, after].filter((piece) => lengthOf(piece) > 0);
  });
  return changedSegments(segments, rest, fps);
}

export function removedSpans(segments: readonly ClipSegment[], duration: number): ClipSegment[] {
  if (duration <= 0) return [];
  const first = segments[0];
  const last = segments.at(-1);
  if (!first || !last) return [{ start: 0, end: duration }];
  const between = segments.slice(1).map(({ start }, index) => ({ start: segments[index]?.end ?? start, end: start }));
  return [
    ...(first.start > 0 ? [{ start: 0, end: first.start }] : []),
    ...between,
    ...(last.end < duration ? [{ start: last.end, end: duration }] : []),
  ];
}

/** Keeps the moved edge of the selection inside the video, and at least a frame away from the other edge. */
export function clampSelectionEdge(
  selection: ClipSegment,
  edge: 'start' | 'end',
  duration: number,
  fps = 30,
): ClipSegment {
  const { start, end } = selection;
  const frame = frameDuration(fps);
  if (edge === 'start') return { start: Math.max(0, Math.min(start, duration, end - frame)), end };
  return { start, end: clamp(end, start + frame, duration) };
}

/**
 * Returns the longest part inside `window` that isn't removed from the video. Null when no such part is at least a
 * frame long.
 */
export function longestKeptSpanInWindow(
  segments: readonly ClipSegment[],
  window: ClipSegment,
  fps = 30,
): ClipSegment | null {
  return segments
    .filter((segment) => overlaps(segment, window))
    .map(({ start, end }) => ({ start: Math.max(start, window.start), end: Math.min(end, window.end) }))
    .filter((part) => holdsFrame(part, fps))
    .reduce<ClipSegment | null>(
      (longest, part) => (longest && lengthOf(longest) >= lengthOf(part) ? longest : part),
      null,
    );
}

interface TimedRecord {
  startTime: number;
  endTime: number;
}

/**
 * Shortens annotations that begin or end in a removed part of the video. Drops annotations that are visible only in
 * removed parts.
 */
export function clipAnnotationsToSegments<Annotation extends TimedRecord>(
  annotations: readonly Annotation[],
  segments: readonly ClipSegment[],
): Annotation[] {
  return annotations.flatMap((annotation) => {
    const { startTime, endTime } = annotation;
    const shown = segments.filter((segment) => overlaps(segment, { start: startTime, end: endTime }));
    const first = shown[0];
    const last = shown.at(-1);
    if (!first || !last) return [];
    return [{ ...annotation, startTime: Math.max(startTime, first.start), endTime: Math.min(endTime, last.end) }];
  });
}
