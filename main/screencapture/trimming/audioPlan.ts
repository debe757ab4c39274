import { SAME_INSTANT, type Segment } from './trimPlan';

export interface AudioPiece {
  /** Start in the source, in seconds. */
  start: number;
  duration: number;
  /** Start in the output, in seconds. */
  at: number;
}

/**
 * Longest duration of a sound packet, in seconds. If the next packet begins later than that, there is a gap in the
 * sound, and the duration of the packet isn't known.
 */
const LONGEST_PACKET = 0.13;

/**
 * Returns the pieces of sound for a trimmed recording. Sound can only be cut between packets, so it doesn't fit the
 * video exactly. The pieces are chosen so that the difference stays below half a packet and never adds up.
 */
export async function planAudio(
  segments: readonly Segment[],
  packetAt: (time: number) => Promise<number | null>,
): Promise<AudioPiece[]> {
  const slack = await halfPacket(segments[0]?.start ?? 0, packetAt);
  const packetNear = (time: number) => packetAt(Math.max(0, time - slack));
  const pieces: AudioPiece[] = [];
  /** Length of the output's video so far, in seconds. `soundEnd` is the same for the sound. */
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
