import { SAME_INSTANT, type Segment } from './trimPlan';

export interface AudioPiece {
  /** Seconds in the source. */
  start: number;
  duration: number;
  /** Seconds in the output. */
  at: number;
}

/** Seconds. The tolerance of half a packet is not used for longer packets. */
const LONGEST_PACKET = 0.13;

/**
 * Sound is copied in whole packets, so it can't be cut exactly where the video is. The pieces are chosen so that the
 * error stays below half a packet and never adds up.
 */
export async function planAudio(
  segments: readonly Segment[],
  packetAt: (time: number) => Promise<number | null>,
): Promise<AudioPiece[]> {
  const slack = await halfPacket(segments[0]?.start ?? 0, packetAt);
  const packetNear = (time: number) => packetAt(Math.max(0, time - slack));
  const pieces: AudioPiece[] = [];
  /** Length of the output's video and sound so far. */
  let pictureEnd = 0;
  let soundEnd = 0;
  for (const { start, end } of segments) {
    const wanted = start + (soundEnd - pictureEnd);
    pictureEnd += end - start;
    const missing = pictureEnd - soundEnd;
    if (missing <= slack) continue;
    const first = await packetNear(wanted);
    const offset = first === null ? missing : first - wanted;
    if (first === null || offset >= missing) {
      soundEnd = pictureEnd;
      continue;
    }
    if (offset > slack + SAME_INSTANT) soundEnd += offset;
    const wantedEnd = first + (pictureEnd - soundEnd);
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
