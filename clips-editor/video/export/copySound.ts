import type { ClipSegment } from '../segments/clipSegments';
import type { Packet, RecordedSound } from './readRecordedSound';
import type { EncodedPart, SoundTrack } from './writeWebm';

/**
 * Returns the audio packets of the segments, with their times in the new video. Audio can only be cut between packets,
 * so each cut is slightly off, but these errors don't add up.
 */
export function packetsInSegments(packets: readonly Packet[], segments: readonly ClipSegment[]): EncodedPart[] {
  const parts: EncodedPart[] = [];
  /** Current end of the new video's frames and of its audio, in milliseconds. */
  let [videoEnd, soundEnd] = [0, 0];
  for (const { start, end } of segments) {
    const begin = videoEnd;
    let shift = begin - 1000 * start;
    videoEnd += 1000 * (end - start);
    let isFirst = true;
    for (const { data, time, length } of packets) {
      if (isFirst) {
        if (time + shift < Math.max(begin, soundEnd) - length / 2) continue;
        // Players ignore gaps that are shorter than a packet. If such gaps stayed in the file, they would add up over
        // many cuts, and the audio would be out of sync.
        const gap = time + shift - soundEnd;
        if (gap <= length) shift -= gap;
        isFirst = false;
      }
      const place = time + shift;
      if (place + length / 2 > videoEnd) break;
      parts.push({ data, time: Math.round(place), isKey: true });
      soundEnd = place + length;
    }
  }
  return parts;
}

/** Copies the audio of the kept parts without decoding it, which is fast even for long videos. */
export function copySound({ track, packets }: RecordedSound, segments: readonly ClipSegment[]): SoundTrack {
  const { channels, sampleRate, header } = track;
  return { channels, sampleRate, header, parts: packetsInSegments(packets, segments) };
}
