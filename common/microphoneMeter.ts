/**
 * Calculates the heights of the nine bars in the microphone meter. The host inserts the source text of this function
 * into pages, so it can't use imports or closures.
 */
export function microphoneMeter() {
  const weights = [0.82, 0.93, 1, 0.86, 0.97, 0.8, 0.95, 0.88, 0.78];
  const silenceDb = -55;
  /** Returns the perceived loudness, from 0 to 1. */
  const loudness = (level: number): number => {
    const clamped = Math.min(Math.max(Number.isFinite(level) ? level : 0, 0), 1);
    return clamped === 0 ? 0 : Math.max(0, 1 - (20 * Math.log10(clamped)) / silenceDb);
  };
  return {
    /**
     * Returns the loudness to show next, from 0 to 1. The meter rises at once and falls slowly. `level` is the
     * amplitude of the signal.
     */
    peak: (level: number, previous: number): number => Math.max(loudness(level), previous * 0.82),
    /** Returns the heights of the bars in pixels, rounded to one decimal. */
    heights: (peak: number): number[] => weights.map((weight) => Math.round((4 + 10 * peak * weight) * 10) / 10),
  };
}

export const { peak: meterPeak, heights: meterHeights } = microphoneMeter();
