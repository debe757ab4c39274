import { type ClipSegment, keptDuration } from '../segments/clipSegments';
import { copySound } from './copySound';
import type { EncodedPart, SoundTrack } from './writeWebm';

const SAMPLE_RATE = 48_000;
const BITS_PER_SECOND = 128_000;
/** Samples that are handed to the encoder at once. */
const CHUNK = SAMPLE_RATE;

async function decode(film: Blob): Promise<AudioBuffer | null> {
  const sound = await new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(await film.arrayBuffer());
  return sound.numberOfChannels > 0 && sound.length > 0 ? sound : null;
}

const copyOf = (source: AllowSharedBufferSource): Uint8Array<ArrayBuffer> =>
  ArrayBuffer.isView(source)
    ? Uint8Array.from(new Uint8Array(source.buffer, source.byteOffset, source.byteLength))
    : Uint8Array.from(new Uint8Array(source));

/** The samples of a stretch, one channel after the other. */
function samplesOf(sound: AudioBuffer, channels: number, from: number, length: number): Float32Array<ArrayBuffer> {
  const samples = new Float32Array(channels * length);
  for (let channel = 0; channel < channels; channel++) {
    samples.set(sound.getChannelData(channel).subarray(from, from + length), channel * length);
  }
  return samples;
}

async function encode(sound: AudioBuffer, segments: readonly ClipSegment[]): Promise<SoundTrack> {
  const channels = Math.min(2, sound.numberOfChannels);
  const parts: EncodedPart[] = [];
  let header: Uint8Array<ArrayBuffer> = new Uint8Array();
  let failure: Error | null = null;
  const encoder = new AudioEncoder({
    output(chunk, metadata) {
      const data = new Uint8Array(chunk.byteLength);
      chunk.copyTo(data);
      parts.push({ data, time: Math.round(chunk.timestamp / 1000), isKey: true });
      const { description } = metadata?.decoderConfig ?? {};
      if (description) header = copyOf(description);
    },
    error(error) {
      failure = error;
    },
  });
  encoder.configure({
    codec: 'opus',
    sampleRate: SAMPLE_RATE,
    numberOfChannels: channels,
    bitrate: BITS_PER_SECOND,
  });
  let written = 0;
  for (const { start, end } of segments) {
    const last = Math.min(sound.length, Math.round(end * SAMPLE_RATE));
    for (let from = Math.round(start * SAMPLE_RATE); from < last; from += CHUNK) {
      const numberOfFrames = Math.min(CHUNK, last - from);
      const data = new AudioData({
        format: 'f32-planar',
        sampleRate: SAMPLE_RATE,
        numberOfFrames,
        numberOfChannels: channels,
        timestamp: (written * 1e6) / SAMPLE_RATE,
        data: samplesOf(sound, channels, from, numberOfFrames),
      });
      encoder.encode(data);
      data.close();
      written += numberOfFrames;
    }
  }
  await encoder.flush();
  encoder.close();
  if (failure) throw failure;
  return { channels, sampleRate: SAMPLE_RATE, header, parts };
}

/**
 * The sound of what is kept; null for a silent clip. Recordings of our own keep theirs as it is. Only a film of another kind
 * is decoded, which fails as well when it has no sound.
 */
export async function encodeSound(film: Blob, segments: readonly ClipSegment[]): Promise<SoundTrack | null> {
  if (keptDuration(segments) <= 0) return null;
  const copied = await copySound(film, segments).catch(() => undefined);
  if (copied !== undefined) return copied;
  const sound = await decode(film);
  return sound && encode(sound, segments);
}
