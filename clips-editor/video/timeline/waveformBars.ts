import { clamp } from '../../../common/clamp';
import type { ClipSegment } from '../segments/clipSegments';
import { bucketPeaks } from './audioPeaks';

/** Number of bars until the width of the timeline is known. */
const USUAL_COUNT = 240;
const PIXELS_PER_BAR = 2;
/** Minimum height of a bar, in percent of the waveform's height. Silence is therefore shown as a thin line. */
const LEAST_HEIGHT = 2;

/** Reduces the peaks of the visible range to at most one bar per two pixels. */
export function waveformBars(peaks: number[], view: ClipSegment, duration: number, laneWidth: number): number[] {
  const from = Math.max(0, Math.floor((view.start / duration) * peaks.length));
  const end = clamp(Math.ceil((view.end / duration) * peaks.length), from + 1, peaks.length);
  const shown = peaks.slice(from, end);
  const count = laneWidth > 0 ? Math.max(1, Math.round(laneWidth / PIXELS_PER_BAR)) : USUAL_COUNT;
  return shown.length > count ? bucketPeaks(shown, count) : shown;
}

/**
 * Returns one SVG path for all bars. A separate element for each bar would be slow, because there can be a thousand
 * bars. In SVG units, each bar is 0.8 wide, with a gap of 0.2, and up to 100 high.
 */
export function waveformPath(bars: number[]): string {
  return bars
    .map((peak, place) => {
      const height = clamp(peak * 100, LEAST_HEIGHT, 100);
      return `M${place + 0.1} ${(50 - height / 2).toFixed(1)}h.8v${height.toFixed(1)}h-.8z`;
    })
    .join('');
}
