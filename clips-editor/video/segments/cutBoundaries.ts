import { clamp } from '../../../common/clamp';
import { fillTemplate } from '../../../renderer/foundation/text/fillTemplate';
import { translator } from '../../../renderer/foundation/text/translator';
import { type ClipSegment, frameDuration, removedSpans } from './clipSegments';

/** The start or end of a kept segment. */
export interface BoundaryRef {
  segmentIndex: number;
  edge: 'start' | 'end';
}

/** A draggable edge between a kept and a removed part of the video. */
export interface CutBoundary {
  ref: BoundaryRef;
  time: number;
  /** Index of the removed part next to this edge. */
  cutIndex: number;
  /** "left" if the removed part begins at this edge, "right" if it ends here. */
  side: 'left' | 'right';
  /** True when the removed part is at the start or end of the video. */
  outer: boolean;
}

export interface BoundaryLimits {
  min: number;
  max: number;
}

const SAME_TIME = 1e-9;

export const isSameBoundary = (one: BoundaryRef | null, other: BoundaryRef | null): boolean =>
  one?.segmentIndex === other?.segmentIndex && one?.edge === other?.edge;

/**
 * Returns the range in which an edge can be moved. The edge stays at least a frame away from the other edge of its
 * segment, and from the neighbouring segment.
 */
export function boundaryLimits(
  segments: readonly ClipSegment[],
  { segmentIndex, edge }: BoundaryRef,
  duration: number,
  fps = 30,
): BoundaryLimits | null {
  const segment = segments[segmentIndex];
  if (!segment || duration <= 0) return null;
  const frame = frameDuration(fps);
  const { start, end } = segment;
  if (edge === 'start') {
    const before = segments[segmentIndex - 1];
    const low = before ? before.end + frame : 0;
    return { min: Math.max(0, Math.min(low, start)), max: Math.min(duration, Math.max(end - frame, start)) };
  }
  const after = segments[segmentIndex + 1];
  const high = after ? after.start - frame : duration;
  return { min: Math.max(0, Math.min(start + frame, end)), max: Math.min(duration, Math.max(high, end)) };
}

/** Moves the edge of a kept segment. Returns the same array if nothing moves. */
export function moveBoundary(
  segments: ClipSegment[],
  ref: BoundaryRef,
  time: number,
  duration: number,
  fps = 30,
): ClipSegment[] {
  const limits = boundaryLimits(segments, ref, duration, fps);
  const segment = segments[ref.segmentIndex];
  if (!limits || !segment || !Number.isFinite(time)) return segments;
  const moved = clamp(time, limits.min, limits.max);
  if (Math.abs(moved - segment[ref.edge]) < SAME_TIME) return segments;
  return segments.with(ref.segmentIndex, { ...segment, [ref.edge]: moved });
}

export function cutBoundaries(segments: readonly ClipSegment[], duration: number): CutBoundary[] {
  if (duration <= 0 || segments.length === 0) return [];
  const boundaries = removedSpans(segments, duration).flatMap(({ start, end }, cutIndex) => {
    const atStart = start <= 0;
    const atEnd = end >= duration;
    const before = atStart ? -1 : segments.findIndex((segment) => segment.end === start);
    const after = atEnd ? -1 : segments.findIndex((segment) => segment.start === end);
    const found: CutBoundary[] = [];
    if (before >= 0) {
      const ref: BoundaryRef = { segmentIndex: before, edge: 'end' };
      found.push({ ref, time: start, cutIndex, side: 'left', outer: atEnd });
    }
    if (after >= 0) {
      const ref: BoundaryRef = { segmentIndex: after, edge: 'start' };
      found.push({ ref, time: end, cutIndex, side: 'right', outer: atStart });
    }
    return found;
  });
  return boundaries.sort((a, b) => a.time - b.time);
}

/**
 * Returns the displayed name of an edge, for example "Cut 2 start". If the start of the video is removed, this counts
 * as cut 1.
 */
export function boundaryLabel({ cutIndex, side, outer }: CutBoundary): string {
  if (outer) return translator.__(side === 'right' ? 'clips_editor_clip_start' : 'clips_editor_clip_end');
  const key = side === 'left' ? 'clips_editor_cut_start' : 'clips_editor_cut_end';
  return fillTemplate(key, { number: cutIndex + 1 });
}
