import { decodePackets } from '../export/decodePackets';
import type { RecordedSound } from '../export/readRecordedSound';
import { bucketPeaks, normalizePeaks, peakCount } from './audioPeaks';

/** Reads only every fourth sample, which is enough to measure the volume. */
const STRIDE = 4;

function loudestOf(sound: AudioData): number {
  const samples = new Float32Array(sound.numberOfFrames);
  sound.copyTo(samples, { planeIndex: 0, format: 'f32-planar' });
  let loudest = 0;
  for (let at = 0; at < samples.length; at += STRIDE) loudest = Math.max(loudest, Math.abs(samples[at] ?? 0));
  return loudest;
}

/**
 * Returns the volume of each part of a video from 0 to 1. Null when there is no audio. Decodes the audio piece by
 * piece, so that a long video doesn't fill the memory.
 */
export async function recordedPeaks({ track, packets }: RecordedSound, signal: AbortSignal): Promise<number[] | null> {
  const loudest: number[] = [];
  await decodePackets(track, packets, (sound) => loudest.push(loudestOf(sound)), signal);
  const last = packets.at(-1);
  return last ? normalizePeaks(bucketPeaks(loudest, peakCount((last.time + last.length) / 1000))) : null;
}
