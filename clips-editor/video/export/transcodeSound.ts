import type { ClipSegment } from '../segments/clipSegments';
import { decodePackets } from './decodePackets';
import type { RecordedSound } from './readRecordedSound';
import { SoundEncoder } from './SoundEncoder';
import type { SoundTrack } from './writeWebm';

/** What a decoder must hear before a place to start at, in seconds. */
const PREROLL = 0.1;
/** A film whose sound pauses for longer has silence there, in seconds. */
const LONGEST_GAP = 0.02;

/** The sound of what is kept, written anew a moment at a time: a WebM film can't hold it as it is. */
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
      const frameAt = (time: number) => Math.min(numberOfFrames, Math.max(0, Math.round((time - start) * sampleRate)));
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
    // A decoder counts on from its first packet, so that each segment needs one of its own.
    const isKept = ({ time }: { time: number }) =>
      time >= 1000 * (segment.start - PREROLL) && time < 1000 * segment.end;
    await decodePackets(track, packets.filter(isKept), take);
    begin += segment.end - segment.start;
  }
  return encoders[0]?.finish() ?? null;
}
