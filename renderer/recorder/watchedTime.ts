import { formatClock } from '../../common/formatElapsed';

/** Stretches of a recording that were played, as first and last second. */
export type WatchedRange = [start: number, end: number];

/** How far a position may lie behind the last one before it counts as a jump back. */
const BACK = 0.5;
const AHEAD = 2;
const SHORTEST = 0.5;

/** "1:05", or "1:02:05" from an hour on. */
export const formatRecordingTime = formatClock;

/** Adds the position that a player has come to: it goes on with the last stretch, or a jump begins another. */
export function trackWatchedTime(ranges: WatchedRange[], position: number): void {
  const last = ranges.at(-1);
  if (last && position >= last[1] - BACK && position <= last[1] + AHEAD) last[1] = Math.max(last[1], position);
  else if (!last || Math.abs(position - last[1]) > AHEAD) ranges.push([position, position]);
}

/** What is worth telling, in whole seconds. */
export const closeWatchedRanges = (ranges: readonly WatchedRange[]): WatchedRange[] =>
  ranges.filter(([start, end]) => end - start >= SHORTEST).map(([start, end]) => [Math.floor(start), Math.ceil(end)]);
