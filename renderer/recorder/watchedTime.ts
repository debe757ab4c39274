import { formatClock } from '../../common/formatElapsed';

/** A part of a recording that was played, as its first and last second. */
export type WatchedRange = [start: number, end: number];

/**
 * Seconds. A position of the player extends the last played range if it is at most `BACK` before or `AHEAD` after the
 * end of that range.
 */
const BACK = 0.5;
const AHEAD = 2;
const SHORTEST = 0.5;

/** For example "1:05" or "1:02:05". */
export const formatRecordingTime = formatClock;

/**
 * Adds a position of the player to the played ranges. It extends the last range, or begins a new one after a jump of
 * more than `AHEAD` seconds.
 */
export function trackWatchedTime(ranges: WatchedRange[], position: number): void {
  const last = ranges.at(-1);
  if (last && position >= last[1] - BACK && position <= last[1] + AHEAD) last[1] = Math.max(last[1], position);
  else if (!last || Math.abs(position - last[1]) > AHEAD) ranges.push([position, position]);
}

/** Returns the played ranges that are long enough to report, in whole seconds. */
export const closeWatchedRanges = (ranges: readonly WatchedRange[]): WatchedRange[] =>
  ranges.filter(([start, end]) => end - start >= SHORTEST).map(([start, end]) => [Math.floor(start), Math.ceil(end)]);
