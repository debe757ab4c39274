import type { ClipSegment } from '../segments/clipSegments';
import type { Packet, RecordedSound } from './readRecordedSound';
import type { EncodedPart, SoundTrack } from './writeWebm';

/**
 * The packets that the segments keep, at their new times. A cut falls between two of them: what one begins too early or
 * too late is made good at the next cut, and never adds up.
 */
export function keepPackets(packets: readonly Packet[], segments: readonly ClipSegment[]): EncodedPart[] {
  const parts: EncodedPart[] = [];
  /** How far the new clip's pictures and its sound reach. */
  let [pictureEnd, soundEnd] = [0, 0];
  for (const { start, end } of segments) {
    const begin = pictureEnd;
    let shift = begin - 1000 * start;
    pictureEnd += 1000 * (end - start);
    let isFirst = true;
    for (const { data, time, length } of packets) {
      if (isFirst) {
        if (time + shift < Math.max(begin, soundEnd) - length / 2) continue;
        // Players don't wait for less than a packet, so that small gaps would add up.
        const gap = time + shift - soundEnd;
        if (gap <= length) shift -= gap;
        isFirst = false;
      }
      const place = time + shift;
      if (place + length / 2 > pictureEnd) break;
      parts.push({ data, time: Math.round(place), isKey: true });
      soundEnd = place + length;
    }
  }
  return parts;
}

/** The sound of what is kept, just as it was recorded: nothing is decoded, however long the film. */
export function copySound({ track, packets }: RecordedSound, segments: readonly ClipSegment[]): SoundTrack {
  const { channels, sampleRate, header } = track;
  return { channels, sampleRate, header, parts: keepPackets(packets, segments) };
}
