import type { ClipSegment } from '../segments/clipSegments';

const MIN_SECONDS = 0.6;
const ROUNDING = 1e-6;

interface QuietOptions {
  /** From 0 to 1. Audio below this volume counts as quiet. */
  threshold?: number;
  /** Minimum length of a quiet part in seconds, without the `padding` at both ends. Shorter parts are ignored. */
  minSeconds?: number;
  /** Seconds at both ends of a quiet part that aren't removed with it, so that no word is cut off. */
  padding?: number;
}

/**
 * Finds the quiet parts of a video, which the user may want to remove. Empty if the whole video is quiet, because a
 * video can't be removed completely.
 */
export function findQuietSpans(
  peaks: readonly number[],
  duration: number,
  { threshold = 0.08, minSeconds = MIN_SECONDS, padding = 0.1 }: QuietOptions = {},
): ClipSegment[] {
  if (duration <= 0 || peaks.every((peak) => peak < threshold)) return [];
  const secondsPerPeak = duration / peaks.length;
  const spans: ClipSegment[] = [];
  let from: number | null = null;
  for (let index = 0; index <= peaks.length; index++) {
    const isQuiet = (peaks[index] ?? threshold) < threshold;
    if (isQuiet) from ??= index;
    else if (from !== null) {
      spans.push({ start: from * secondsPerPeak + padding, end: index * secondsPerPeak - padding });
      from = null;
    }
  }
  return spans.filter(({ start, end }) => end - start >= minSeconds - ROUNDING);
}

/** Cuts the removed parts of the video out of the quiet parts, and drops quiet parts that are then too short. */
export function fitQuietSpansToSegments(
  quietSpans: readonly ClipSegment[],
  segments: readonly ClipSegment[],
): ClipSegment[] {
  return quietSpans
    .flatMap((quiet) =>
      segments.map(({ start, end }) => ({ start: Math.max(quiet.start, start), end: Math.min(quiet.end, end) })),
    )
    .filter(({ start, end }) => end - start >= MIN_SECONDS);
}
