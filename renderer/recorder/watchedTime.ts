import { formatClock } from '../../common/formatElapsed';

/** Start and end of a part that the user has played, in seconds. */
export type WatchedRange = [start: number, end: number];

/**
 * Seconds. A position extends the last played range if it is at most `BACK` before or `AHEAD` after the range's end.
 */
const BACK = 0.5;
const AHEAD = 2;
const SHORTEST = 0.5;

/** For example "1:05" or "1:02:05". */
export const formatRecordingTime = formatClock;

/**
 * Records that the player has reached this position. Begins a new range if the user has jumped by more than `AHEAD`
 * seconds.
 */
export function trackWatchedTime(ranges: WatchedRange[], position: number): void {
  const last = ranges.at(-1);
  if (last && position >= last[1] - BACK && position <= last[1] + AHEAD) last[1] = Math.max(last[1], position);
  else if (!last || Math.abs(position - last[1]) > AHEAD) ranges.push([position, position]);
}

/** Returns the played ranges in whole seconds, without those that are too short to report. */
export const closeWatchedRanges = (ranges: readonly WatchedRange[]): WatchedRange[] =>
  ranges.filter(([start, end]) => end - start >= SHORTEST).map(([start, end]) => [Math.floor(start), Math.ceil(end)]);
