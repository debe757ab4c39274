import type { ClipSegment } from '../segments/clipSegments';
import { bucketPeaks } from './audioPeaks';

/** For a lane that hasn't been measured. */
const USUAL_COUNT = 240;
const PIXELS_PER_BAR = 2;
/** Of 100. Silence is a thin line. */
const LEAST_HEIGHT = 2;

/** The peaks of what shows, thinned to one for each two pixels of the lane. */
export function waveformBars(peaks: number[], view: ClipSegment, duration: number, laneWidth: number): number[] {
  const from = Math.max(0, Math.floor((view.start / duration) * peaks.length));
  const end = Math.min(peaks.length, Math.max(from + 1, Math.ceil((view.end / duration) * peaks.length)));
  const shown = peaks.slice(from, end);
  const count = laneWidth > 0 ? Math.max(1, Math.round(laneWidth / PIXELS_PER_BAR)) : USUAL_COUNT;
  return shown.length > count ? bucketPeaks(shown, count) : shown;
}

/** One outline for all bars, each one wide and at most 100 high: a long clip has a thousand. */
export function waveformPath(bars: number[]): string {
  return bars
    .map((peak, place) => {
      const height = Math.min(100, Math.max(LEAST_HEIGHT, peak * 100));
      return `M${place + 0.1} ${(50 - height / 2).toFixed(1)}h.8v${height.toFixed(1)}h-.8z`;
    })
    .join('');
}
