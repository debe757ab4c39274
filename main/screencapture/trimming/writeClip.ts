import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { AudioPiece } from './audioPlan';
import { quiet, type Source, seconds, soundCopyArguments, visibleFrameAt } from './probeMedia';
import { runFfmpeg } from './runFfmpeg';
import type { PlanStep } from './trimPlan';

export interface Clip {
  source: Source;
  container: 'mp4' | 'webm';
  steps: readonly PlanStep[];
  /** Bits per second of the parts that are encoded again. */
  bitrate: number;
  sound: readonly AudioPiece[];
}

/** A temporary file with a part of the video or sound. ffmpeg joins these files in the order of a list. */
interface Piece {
  path: string;
  duration: number;
}

/**
 * Seconds by which each piece of sound begins earlier than planned. Otherwise, rounding could cut off its first packet.
 */
const SOUND_LEAD = 0.002;

/**
 * True when the trimmed video is simply the beginning of the recording, so that ffmpeg can copy video and sound
 * together.
 */
export const isWholeCopy = (steps: readonly PlanStep[]): boolean =>
  steps.length === 1 && steps[0]?.kind === 'copy' && steps[0].inputSeek === 0;

export async function writeClip(clip: Clip, path: string): Promise<void> {
  // The name of the temporary file ends in .tmp, so ffmpeg must be told the format.
  const out = ['-f', clip.container, path];
  if (isWholeCopy(clip.steps)) {
    const duration = seconds(clip.steps[0]?.duration ?? 0);
    const copy = ['-t', duration, '-c', 'copy', '-avoid_negative_ts', 'make_zero'];
    await runFfmpeg([...quiet, '-i', clip.source.path, ...copy, ...out]);
    return;
  }
  const videoPieces = await cutVideoPieces(clip);
  const soundPieces = await cutSoundPieces(clip);
  const inputs = ['-f', 'concat', '-safe', '0', '-i', await writeList(clip, 'video', videoPieces)];
  const maps = ['-map', '0:v'];
  if (soundPieces.length > 0) {
    inputs.push('-itsoffset', seconds(clip.sound[0]?.at ?? 0));
    inputs.push('-f', 'concat', '-safe', '0', '-i', await writeList(clip, 'sound', soundPieces));
    maps.push('-map', '1:a');
  }
  await runFfmpeg([...quiet, ...inputs, ...maps, '-c', 'copy', ...out]);
}

const pieceFile = ({ source, container }: Clip, kind: 'video' | 'sound', index: number): string =>
  join(source.folder, `${kind}-${String(index).padStart(3, '0')}.${container}`);

async function cutVideoPieces(clip: Clip): Promise<Piece[]> {
  const pieces: Piece[] = [];
  for (const [index, step] of clip.steps.entries()) {
    const path = pieceFile(clip, 'video', index);
    const input = ['-ss', seconds(step.inputSeek), '-i', clip.source.path];
    const duration = ['-t', seconds(step.duration)];
    const work =
      step.kind === 'copy'
        ? [...duration, '-an', '-c:v', 'copy']
        : ['-vf', await cutFilter(clip.source, step), ...duration, ...encoderFor(clip), '-an'];
    await runFfmpeg([...quiet, ...input, ...work, '-avoid_negative_ts', 'make_non_negative', path]);
    pieces.push({ path, duration: step.duration });
  }
  return pieces;
}

/**
 * Returns an ffmpeg filter that begins with the frame that is visible at the cut. With -ss, the part would begin with
 * the next frame. If the screen didn't change for some time, this frame would be shown much too early.
 */
async function cutFilter(source: Source, { inputSeek, outputSeek }: PlanStep & { kind: 'reencode' }): Promise<string> {
  const first = await visibleFrameAt(source, inputSeek, outputSeek);
  return `trim=start=${seconds(first)},setpts='max(PTS-${seconds(outputSeek)}/TB,0)'`;
}

/**
 * Recordings have no fixed frame rate, so the encoder expects 1000 frames per second and gives each frame too few bits.
 * Without -qmax, the first frames would be blurred.
 */
const encoderFor = ({ bitrate }: Clip): string[] =>
  `-c:v libvpx-vp9 -b:v ${bitrate} -qmax 40 -deadline realtime -cpu-used 4 -row-mt 1 -pix_fmt yuv420p`.split(' ');

async function cutSoundPieces(clip: Clip): Promise<Piece[]> {
  const pieces: Piece[] = [];
  for (const [index, { start, duration, at }] of clip.sound.entries()) {
    const path = pieceFile(clip, 'sound', index);
    const args = soundCopyArguments(clip.source.path, Math.max(0, start - SOUND_LEAD), seconds(duration));
    await runFfmpeg([...args, '-avoid_negative_ts', 'make_zero', path]);
    const next = clip.sound[index + 1];
    pieces.push({ path, duration: next ? next.at - at : duration });
  }
  return pieces;
}

async function writeList({ source }: Clip, kind: 'video' | 'sound', pieces: readonly Piece[]): Promise<string> {
  const path = join(source.folder, `${kind}.txt`);
  await writeFile(path, toConcatList(pieces));
  return path;
}

/** Returns the list of files that ffmpeg joins. ffmpeg expects a quote in a path as '\''. */
export const toConcatList = (pieces: readonly Piece[]): string =>
  pieces
    .map(({ path, duration }) => `file '${path.replaceAll("'", "'\\''")}'\nduration ${seconds(duration)}\n`)
    .join('');
