import type { ClipSegment } from '../segments/clipSegments';

const MIN_SECONDS = 0.6;
const ROUNDING = 1e-6;

interface QuietOptions {
  /** Peaks below it are quiet. */
  threshold?: number;
  /** Shorter stretches aren't worth a cut. */
  minSeconds?: number;
  /** Seconds of quiet that stay on each side, so that no word is clipped. */
  padding?: number;
}

/** The stretches of a clip in which the sound stays low. A clip that is quiet throughout has none. */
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

/** The parts of quiet stretches that are still in the edited clip, each long enough to be offered. */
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
