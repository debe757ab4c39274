import { clamp } from '../../../common/clamp';

/** Samples per second. Enough to distinguish speech from silence, with little memory for long recordings. */
const SAMPLE_RATE = 8000;
const SECONDS_PER_PEAK = 0.25;
const LEAST_PEAKS = 240;
const MOST_PEAKS = 36_000;
/** If all audio is below this volume, it counts as silence, and isn't amplified to fill the height of the waveform. */
const SILENCE = 0.01;

/** Divides the values into `count` equal parts, and returns the largest absolute value of each. */
export function bucketPeaks(values: ArrayLike<number>, count: number): number[] {
  const { length } = values;
  if (length === 0) return [];
  return Array.from({ length: Math.max(0, count) }, (_, bucket) => {
    const from = Math.floor((bucket * length) / count);
    const end = clamp(Math.floor(((bucket + 1) * length) / count), from + 1, length);
    let peak = 0;
    for (let index = from; index < end; index++) peak = Math.max(peak, Math.abs(values[index] ?? 0));
    return peak;
  });
}

export function peakCount(duration: number): number {
  if (!Number.isFinite(duration)) return LEAST_PEAKS;
  return clamp(Math.round(duration / SECONDS_PER_PEAK), LEAST_PEAKS, MOST_PEAKS);
}

export function normalizePeaks(peaks: number[]): number[] {
  const loudest = peaks.reduce((most, peak) => Math.max(most, peak), 0);
  return loudest < SILENCE ? peaks : peaks.map((peak) => peak / loudest);
}

/** Returns the volume of each part of a video from 0 to 1. Null when the file has no readable audio. */
export async function computeAudioPeaks(bytes: Uint8Array, count?: number): Promise<number[] | null> {
  try {
    const decoder = new OfflineAudioContext(1, 1, SAMPLE_RATE);
    // Decodes a copy, because decoding empties the buffer, and the caller may still need the bytes.
    const sound = await decoder.decodeAudioData(new Uint8Array(bytes).buffer);
    if (sound.numberOfChannels === 0 || sound.length === 0) return null;
    return normalizePeaks(bucketPeaks(sound.getChannelData(0), count ?? peakCount(sound.duration)));
  } catch {
    return null;
  }
}
