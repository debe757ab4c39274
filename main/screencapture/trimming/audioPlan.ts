import { SAME_INSTANT, type Segment } from './trimPlan';

export interface AudioPiece {
  /** Time in the original recording at which this piece of sound begins, in seconds. */
  start: number;
  duration: number;
  /** Time in the trimmed video at which this piece of sound begins, in seconds. */
  at: number;
}

/** Longest possible duration of a sound packet, in seconds. A longer time between two packets is a gap in the sound. */
const LONGEST_PACKET = 0.13;

/**
 * Returns the pieces of sound for a trimmed video. Sound can only be cut between two packets, so it can be up to half a
 * packet too early or too late.
 */
export async function planAudio(
  segments: readonly Segment[],
  packetAt: (time: number) => Promise<number | null>,
): Promise<AudioPiece[]> {
  const slack = await halfPacket(segments[0]?.start ?? 0, packetAt);
  const packetNear = (time: number) => packetAt(Math.max(0, time - slack));
  const pieces: AudioPiece[] = [];
  /** Seconds of video in the result so far. `soundEnd` is the same for the sound. */
  let videoEnd = 0;
  let soundEnd = 0;
  for (const { start, end } of segments) {
    const wanted = start + (soundEnd - videoEnd);
    videoEnd += end - start;
    const missing = videoEnd - soundEnd;
    if (missing <= slack) continue;
    const first = await packetNear(wanted);
    const offset = first === null ? missing : first - wanted;
    if (first === null || offset >= missing) {
      soundEnd = videoEnd;
      continue;
    }
    if (offset > slack + SAME_INSTANT) soundEnd += offset;
    const wantedEnd = first + (videoEnd - soundEnd);
    const last = await packetNear(wantedEnd);
    const pieceEnd = last !== null && last <= wantedEnd + slack + SAME_INSTANT ? last : wantedEnd;
    if (pieceEnd <= first) continue;
    pieces.push({ start: first, duration: pieceEnd - first, at: soundEnd });
    soundEnd += pieceEnd - first;
  }
  return pieces;
}

async function halfPacket(start: number, packetAt: (time: number) => Promise<number | null>): Promise<number> {
  const first = await packetAt(start);
  const next = first === null ? null : await packetAt(first + 0.001);
  const length = first === null || next === null ? 0 : next - first;
  return length <= LONGEST_PACKET ? length / 2 : 0;
}
