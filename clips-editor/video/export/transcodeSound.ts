import { clamp } from '../../../common/clamp';
import type { ClipSegment } from '../segments/clipSegments';
import { decodePackets } from './decodePackets';
import type { RecordedSound } from './readRecordedSound';
import { SoundEncoder } from './SoundEncoder';
import type { SoundTrack } from './writeWebm';

/** Seconds of audio that a decoder must read before its output is correct. */
const PREROLL = 0.1;
/** In seconds. Gaps in the original audio are filled with silence as soon as they add up to more than this. */
const LONGEST_GAP = 0.02;

/** Re-encodes the audio of the kept segments, because a WebM file can't contain the original format. */
export async function transcodeSound(
  { track, packets }: RecordedSound,
  segments: readonly ClipSegment[],
): Promise<SoundTrack | null> {
  const encoders: SoundEncoder[] = [];
  let begin = 0;
  for (const segment of segments) {
    const shift = begin - segment.start;
    const take = (sound: AudioData) => {
      const { sampleRate, numberOfFrames, numberOfChannels } = sound;
      const encoder = encoders[0] ?? new SoundEncoder(Math.min(2, numberOfChannels), sampleRate);
      encoders[0] = encoder;
      const start = sound.timestamp / 1e6;
      const frameAt = (time: number) => clamp(Math.round((time - start) * sampleRate), 0, numberOfFrames);
      const frameOffset = frameAt(segment.start);
      const frameCount = frameAt(segment.end) - frameOffset;
      if (frameCount <= 0) return;
      const missing = start + frameOffset / sampleRate + shift - encoder.seconds;
      if (missing > LONGEST_GAP) encoder.add(new Float32Array(encoder.channels * Math.round(missing * sampleRate)));
      const samples = new Float32Array(encoder.channels * frameCount);
      for (let planeIndex = 0; planeIndex < encoder.channels; planeIndex++) {
        const plane = samples.subarray(planeIndex * frameCount, (planeIndex + 1) * frameCount);
        sound.copyTo(plane, { planeIndex, frameOffset, frameCount, format: 'f32-planar' });
      }
      encoder.add(samples);
    };
    // Each segment needs its own decoder. A shared decoder would count times from its first packet and ignore the cuts.
    const isKept = ({ time }: { time: number }) =>
      time >= 1000 * (segment.start - PREROLL) && time < 1000 * segment.end;
    await decodePackets(track, packets.filter(isKept), take);
    begin += segment.end - segment.start;
  }
  return encoders[0]?.finish() ?? null;
}
