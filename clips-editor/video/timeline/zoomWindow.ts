import { clamp } from '../../../common/clamp';
import type { ClipSegment } from '../segments/clipSegments';

/** The zoomed range is this many times as long as the selection. */
const MARGIN = 1.4;
const SHORTEST_SECONDS = 1;

/** Returns the visible range. Without a zoom, this is the whole video. A zoomed range is at least one second long. */
export function zoomWindow(zoom: ClipSegment | null, duration: number): ClipSegment {
  const wholeClip = { start: 0, end: Math.max(0, duration) };
  if (!zoom || duration <= 0) return wholeClip;
  const start = clamp(zoom.start, 0, duration);
  const end = clamp(zoom.end, start + SHORTEST_SECONDS, duration);
  return end > start ? { start, end } : wholeClip;
}

/**
 * Returns the maximum length in seconds of a selection to which the timeline can zoom. With a longer selection, the
 * visible range would be the whole video.
 */
export const maxZoomSelection = (duration: number): number => Math.max(0, duration / MARGIN);

/**
 * Returns the visible range after zooming to the selection. Near the ends of the video, the range is moved so that it
 * stays inside.
 */
export function zoomAround(selection: ClipSegment, duration: number): ClipSegment {
  const length = Math.min(duration, MARGIN * Math.max(SHORTEST_SECONDS, selection.end - selection.start));
  const middle = (selection.start + selection.end) / 2;
  const start = clamp(middle - length / 2, 0, duration - length);
  return { start, end: start + length };
}
