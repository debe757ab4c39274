import { clamp } from '../../../common/clamp';
import type { ClipSegment } from '../segments/clipSegments';

const SHORTEST_VIEW = 1e-9;

const lengthOf = ({ start, end }: ClipSegment) => Math.max(SHORTEST_VIEW, end - start);

/** Position of a time in the visible range, in percent. Times outside it are below 0 or above 100. */
export const percentOf = (time: number, view: ClipSegment): number => ((time - view.start) / lengthOf(view)) * 100;

export const isInView = (time: number, view: ClipSegment): boolean => time >= view.start && time <= view.end;

export function spanStyle({ start, end }: ClipSegment, view: ClipSegment): { left: string; width: string } {
  return { left: `${percentOf(start, view)}%`, width: `${((end - start) / lengthOf(view)) * 100}%` };
}

/** Returns the visible part of a range. Null when none of it is visible. */
export function spanInView(span: ClipSegment, view: ClipSegment): ClipSegment | null {
  const start = Math.max(span.start, view.start);
  const end = Math.min(span.end, view.end);
  return end > start ? { start, end } : null;
}

/** Returns the time at a horizontal position on the timeline. Null while the timeline has no width. */
export function timeAt(clientX: number, bar: Element, view: ClipSegment): number | null {
  const { left, width } = bar.getBoundingClientRect();
  if (width <= 0) return null;
  const share = clamp((clientX - left) / width, 0, 1);
  return view.start + share * (view.end - view.start);
}
