import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';

const FULL_SCALE = 32_768;
const REPORT_EVERY_MS = 250;

/** Audio with a lower peak contains only noise. The highest possible peak is 32,768. */
export const AUDIBLE_PEAK = 50;

export function peakOf(chunk: Uint8Array): number {
  const samples = new DataView(chunk.buffer, chunk.byteOffset, chunk.byteLength);
  let peak = 0;
  for (let at = 0; at + 1 < chunk.byteLength; at += 2) {
    const size = Math.abs(samples.getInt16(at, true));
    if (size > peak) peak = size;
  }
  return peak;
}

/** Reports the volume of each source several times per second. The volume is the highest peak since the last report. */
export function createLevelMeter(report: (event: { source: SoundSource; level: number }) => void) {
  const sources = new Map<SoundSource, { peak: number; toldAt: number }>();
  return (source: SoundSource, chunkPeak: number): void => {
    const { peak: before, toldAt } = sources.get(source) ?? { peak: 0, toldAt: Number.NEGATIVE_INFINITY };
    const peak = Math.max(before, chunkPeak);
    const now = Date.now();
    const isDue = now - toldAt >= REPORT_EVERY_MS;
    sources.set(source, isDue ? { peak: 0, toldAt: now } : { peak, toldAt });
    if (isDue) report({ source, level: Math.min(peak / FULL_SCALE, 1) });
  };
}
