/**
 * The microphone's meter beside a recording: nine bars that rise at once and sink slowly.
 *
 * The source text of this function also runs in pages that the host writes: it may use nothing from outside itself.
 */
export function microphoneMeter() {
  const weights = [0.82, 0.93, 1, 0.86, 0.97, 0.8, 0.95, 0.88, 0.78];
  const silenceDb = -55;
  /** Loudness as the ear takes it, from 0 to 1. */
  const loudness = (level: number): number => {
    const clamped = Math.min(Math.max(Number.isFinite(level) ? level : 0, 0), 1);
    return clamped === 0 ? 0 : Math.max(0, 1 - (20 * Math.log10(clamped)) / silenceDb);
  };
  return {
    /** What the meter shows next, from 0 to 1; `level` is the signal's. */
    peak: (level: number, previous: number): number => Math.max(loudness(level), previous * 0.82),
    /** Of the bars, in pixels to one decimal. */
    heights: (peak: number): number[] => weights.map((weight) => Math.round((4 + 10 * peak * weight) * 10) / 10),
  };
}

export const { peak: meterPeak, heights: meterHeights } = microphoneMeter();
