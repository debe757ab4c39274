import type { ClipSegment } from '../segments/clipSegments';

/** What a zoom shows beside the selection, as a multiple of its length. */
const MARGIN = 1.4;
const SHORTEST_SECONDS = 1;

/** The part of the clip that the timeline shows: all of it without a zoom, and never less than a second. */
export function zoomWindow(zoom: ClipSegment | null, duration: number): ClipSegment {
  const wholeClip = { start: 0, end: Math.max(0, duration) };
  if (!zoom || duration <= 0) return wholeClip;
  const start = Math.min(duration, Math.max(0, zoom.start));
  const end = Math.min(duration, Math.max(zoom.end, start + SHORTEST_SECONDS));
  return end > start ? { start, end } : wholeClip;
}

/** Selections from this length on fill the timeline as they are. */
export const maxZoomSelection = (duration: number): number => Math.max(0, duration / MARGIN);

/** A window around the selection, moved to lie in the clip. */
export function zoomAround(selection: ClipSegment, duration: number): ClipSegment {
  const length = Math.min(duration, MARGIN * Math.max(SHORTEST_SECONDS, selection.end - selection.start));
  const middle = (selection.start + selection.end) / 2;
  const start = Math.min(duration - length, Math.max(0, middle - length / 2));
  return { start, end: start + length };
}
