import { type ClipSegment, keptDuration } from '../segments/clipSegments';
import { copySound } from './copySound';
import { readRecordedSound } from './readRecordedSound';
import { SoundEncoder } from './SoundEncoder';
import { transcodeSound } from './transcodeSound';
import type { SoundTrack } from './writeWebm';

const SAMPLE_RATE = 48_000;

/** Encodes the audio of a video whose format only the browser can read. Loads the whole audio into memory. */
async function encodeWhole(video: Blob, segments: readonly ClipSegment[]): Promise<SoundTrack | null> {
  const sound = await new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(await video.arrayBuffer());
  if (sound.numberOfChannels === 0 || sound.length === 0) return null;
  const encoder = new SoundEncoder(Math.min(2, sound.numberOfChannels), SAMPLE_RATE);
  for (const { start, end } of segments) {
    const last = Math.min(sound.length, Math.round(end * SAMPLE_RATE));
    for (let from = Math.round(start * SAMPLE_RATE); from < last; from += SAMPLE_RATE) {
      const length = Math.min(SAMPLE_RATE, last - from);
      const samples = new Float32Array(encoder.channels * length);
      for (let channel = 0; channel < encoder.channels; channel++) {
        samples.set(sound.getChannelData(channel).subarray(from, from + length), channel * length);
      }
      encoder.add(samples);
    }
  }
  return encoder.finish();
}

/**
 * Returns the audio of the kept segments, or null for a video without audio. But if only the browser can decode the
 * video's format, missing audio causes an error.
 */
export async function encodeSound(video: Blob, segments: readonly ClipSegment[]): Promise<SoundTrack | null> {
  if (keptDuration(segments) <= 0) return null;
  const recorded = await readRecordedSound(video);
  if (recorded === null) return null;
  if (!recorded) return encodeWhole(video, segments);
  return recorded.track.codec === 'opus' ? copySound(recorded, segments) : transcodeSound(recorded, segments);
}
