import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import type { TrimVideoRequest } from '../../../common/captureRecords';
import { moveIntoPlace } from '../../../common/host/moveIntoPlace';
import { temporaryPathFor } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';
import { newCapture } from '../saving/newCapture';
import { ignorePath } from '../saving/saveCaptures';
import { planAudio } from './audioPlan';
import { findFfmpeg } from './findFfmpeg';
import { audioPacketAt, isReorderedAt, keyframeAt, measureBitrate, probeMedia, type Source } from './probeMedia';
import { findKeyframes, type PlanStep, planSegment, reencodeBitrate, type Segment } from './trimPlan';
import { type Clip, isWholeCopy, writeClip } from './writeClip';

export interface TrimResult {
  /**
   * Null when the host can't trim the recording. `fallbackReason` then says why, and the editor encodes the recording
   * instead.
   */
  savedPath: string | null;
  fallbackReason?: string;
}

const declined = (fallbackReason: string): TrimResult => ({ savedPath: null, fallbackReason });

/**
 * Saves parts of a recording as a new capture, if possible without encoding them again. If the host can't do this
 * correctly, it saves nothing, and the editor encodes the video instead.
 */
export async function trimService(request: TrimVideoRequest, onPlace = ignorePath): Promise<TrimResult> {
  const segments = request.segments.filter(({ start, end }) => end > start);
  if (segments.length === 0) return declined('no-segments');
  if (!findFfmpeg()) return declined('sidecar-missing');
  const folder = await mkdtemp(join(tmpdir(), 'kv-clip-trim-'));
  try {
    const clip = await planClip(request.sourcePath, folder, segments);
    if (typeof clip === 'string') return declined(clip);
    return await newCapture(clip.container, async (savedPath) => {
      // The file gets its final name only when it is complete. So even a crash leaves no incomplete video among the
      // captures.
      const out = temporaryPathFor(savedPath);
      if (!(await isWritten(clip, out))) return declined('output-incomplete');
      await onPlace(savedPath);
      await moveIntoPlace(out, savedPath);
      return { savedPath };
    });
  } finally {
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

const lengthOf = (steps: readonly PlanStep[]): number => steps.reduce((sum, { duration }) => sum + duration, 0);

async function isAnyReordered(source: Source, segments: readonly Segment[]): Promise<boolean> {
  for (const { end } of segments) if (await isReorderedAt(source, end)) return true;
  return false;
}

/**
 * Decides which parts of the recording are copied and which are encoded again. If the host can't trim the recording,
 * returns the reason as a text.
 */
async function planClip(path: string, folder: string, segments: readonly Segment[]): Promise<Clip | string> {
  const facts = await probeMedia(path);
  const source: Source = { path, folder, startSec: facts.startSec ?? 0 };
  const steps: PlanStep[] = [];
  for (const segment of segments) {
    steps.push(...planSegment(segment, await findKeyframes(segment, (time) => keyframeAt(source, time))));
  }
  if (steps.length === 0) return 'empty-plan';
  const isEncoded = steps.some(({ kind }) => kind === 'reencode');
  const canCopy = facts.videoCodec === 'vp9' || (!isEncoded && !(await isAnyReordered(source, segments)));
  if (!canCopy) return `no-encoder-for-${facts.videoCodec ?? 'unknown'}`;
  hostLog.info('[trimService] trimming', {
    segments: segments.length,
    steps: steps.map(({ kind }) => kind),
    planned: lengthOf(steps).toFixed(3),
    videoCodec: facts.videoCodec,
  });
  if (isEncoded) facts.containerBitrateBps ??= await measureBitrate(source);
  const hasOwnSound = facts.audioCodec !== null && !isWholeCopy(steps);
  return {
    source,
    container: extname(path).toLowerCase() === '.mp4' ? 'mp4' : 'webm',
    steps,
    bitrate: reencodeBitrate(facts),
    sound: hasOwnSound ? await planAudio(segments, (time) => audioPacketAt(source, time)) : [],
  };
}

/** Writes the new video. If its length is wrong, deletes it and returns false. */
async function isWritten(clip: Clip, out: string): Promise<boolean> {
  let isRight = false;
  try {
    await writeClip(clip, out);
    const planned = lengthOf(clip.steps);
    const { durationSec } = await probeMedia(out);
    isRight = durationSec !== null && Math.abs(durationSec - planned) <= toleranceFor(planned);
    if (!isRight) hostLog.warn('[trimService] the written clip is not the planned length', { planned, durationSec });
    return isRight;
  } finally {
    if (!isRight) await rm(out, { force: true }).catch(() => {});
  }
}

export const toleranceFor = (planned: number): number => Math.max(Math.min(2, planned / 2), planned * 0.02);
