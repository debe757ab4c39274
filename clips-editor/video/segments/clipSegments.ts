/**
 * A range of the original video, in seconds. An edited video is an ordered list of them without overlaps. Selections,
 * removed parts and zoom ranges have the same type.
 */
export interface ClipSegment {
  start: number;
  end: number;
}

/** A video still counts as complete if at most this many seconds are missing at each end. */
const WHOLE_CLIP_TOLERANCE = 0.05;
const SAME_TIME_TOLERANCE = 0.001;
/**
 * Due to rounding, a sum of frame durations can be slightly shorter than a whole frame. It must still count as a frame.
 */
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

/**
 * Returns the changed segments. If the change would have no effect or remove the whole video, returns the same array as
 * before.
 */
function changedSegments(segments: ClipSegment[], spans: ClipSegment[], fps: number): ClipSegment[] {
  const next = normalizeSegments(spans, fps);
  return next.length === 0 || sameSegments(next, segments) ? segments : next;
}

/** Reduces the video to the selection. Restores parts of the selection that were removed before. */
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

/** Keeps the moved edge inside the video, and at least a frame away from the other edge. */
export function clampSelectionEdge(
  selection: ClipSegment,
  edge: 'start' | 'end',
  duration: number,
  fps = 30,
): ClipSegment {
  const { start, end } = selection;
  const frame = frameDuration(fps);
  if (edge === 'start') return { start: Math.max(0, Math.min(start, duration, end - frame)), end };
  return { start, end: Math.min(duration, Math.max(end, start + frame)) };
}

/** Returns the longest kept range inside `window`. Null when there is none, or when it is shorter than a frame. */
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
 * Limits the visible time of annotations to the kept parts. Drops annotations that are visible only in removed parts.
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
