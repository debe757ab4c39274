/** Enough to see speech and silence, at a small part of what a long recording's full sound would take. */
const SAMPLE_RATE = 8000;
const SECONDS_PER_PEAK = 0.25;
const LEAST_PEAKS = 240;
const MOST_PEAKS = 36_000;
/** Below this peak a clip counts as silent, and its noise isn't made large. */
const SILENCE = 0.01;

/** The largest value, whatever its sign, of each of `count` equal parts. */
export function bucketPeaks(values: ArrayLike<number>, count: number): number[] {
  const { length } = values;
  if (length === 0) return [];
  return Array.from({ length: Math.max(0, count) }, (_, bucket) => {
    const from = Math.floor((bucket * length) / count);
    const end = Math.min(length, Math.max(from + 1, Math.floor(((bucket + 1) * length) / count)));
    let peak = 0;
    for (let index = from; index < end; index++) peak = Math.max(peak, Math.abs(values[index] ?? 0));
    return peak;
  });
}

export function peakCount(duration: number): number {
  if (!Number.isFinite(duration)) return LEAST_PEAKS;
  return Math.min(MOST_PEAKS, Math.max(LEAST_PEAKS, Math.round(duration / SECONDS_PER_PEAK)));
}

export function normalizePeaks(peaks: number[]): number[] {
  const loudest = peaks.reduce((most, peak) => Math.max(most, peak), 0);
  return loudest < SILENCE ? peaks : peaks.map((peak) => peak / loudest);
}

/** How loud each part of a clip is, from 0 to 1; null when the file has no sound that can be read. */
export async function computeAudioPeaks(bytes: Uint8Array, count?: number): Promise<number[] | null> {
  try {
    const decoder = new OfflineAudioContext(1, 1, SAMPLE_RATE);
    // Decoding takes its buffer away, and these bytes may still be saved.
    const sound = await decoder.decodeAudioData(new Uint8Array(bytes).buffer);
    if (sound.numberOfChannels === 0 || sound.length === 0) return null;
    return normalizePeaks(bucketPeaks(sound.getChannelData(0), count ?? peakCount(sound.duration)));
  } catch {
    return null;
  }
}
