import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { runFfmpeg } from './runFfmpeg';
import { SAME_INSTANT } from './trimPlan';

export interface MediaFacts {
  /** In lower case, for example vp9. */
  videoCodec: string | null;
  audioCodec: string | null;
  durationSec: number | null;
  containerBitrateBps: number | null;
  /** Time at which the first packet of the file begins, in seconds. */
  startSec: number | null;
}

/** Formats a number of seconds for ffmpeg's command line. */
export const seconds = (time: number): string => time.toFixed(6);

/** These arguments make ffmpeg overwrite existing files, and print nothing but errors. */
export const quiet = ['-hide_banner', '-loglevel', 'error', '-y'];

const codecOf = (report: string, kind: 'Video' | 'Audio'): string | null =>
  new RegExp(`Stream #\\d+:\\d+.*?: ${kind}: (\\w+)`).exec(report)?.[1]?.toLowerCase() ?? null;

export function readReport(report: string): MediaFacts {
  const [, hours, minutes, rest] = /Duration: (\d+):(\d+):(\d+(?:\.\d+)?)/.exec(report) ?? [];
  const [, kilobits] = /bitrate: (\d+)/.exec(report) ?? [];
  const [, start] = /start: (-?\d+(?:\.\d+)?)/.exec(report) ?? [];
  return {
    videoCodec: codecOf(report, 'Video'),
    audioCodec: codecOf(report, 'Audio'),
    durationSec: rest ? Number(hours) * 3600 + Number(minutes) * 60 + Number(rest) : null,
    containerBitrateBps: kilobits ? Number(kilobits) * 1000 : null,
    startSec: start === undefined ? null : Number(start),
  };
}

/**
 * Returns the properties of a media file. ffmpeg fails because there is no output file, but it describes the input
 * before that.
 */
export async function probeMedia(file: string): Promise<MediaFacts> {
  return readReport((await runFfmpeg(['-hide_banner', '-i', file], { acceptFailure: true })).errorOutput);
}

/** A recording, and a folder for the temporary files that are needed to examine and trim it. */
export interface Source {
  path: string;
  folder: string;
  /**
   * Timestamp at which the recording begins, in seconds. All other times are relative to it. The first frame may come
   * slightly later.
   */
  startSec: number;
}

const milliseconds = (time: number): number => Math.round(time * 1000);

/**
 * Returns the time of the last key frame at or before `time`. A part that is copied without re-encoding can only begin
 * there.
 */
export async function keyframeAt({ path, folder, startSec }: Source, time: number): Promise<number | null> {
  const piece = join(folder, `kf-${milliseconds(time)}.mkv`);
  const cut = ['-copyts', '-ss', seconds(time), '-t', '0.05', '-i', path];
  // Leaves out the sound (-an). It may begin before the key frame, and ffmpeg would then report the wrong time.
  await runFfmpeg([...quiet, ...cut, '-an', '-c', 'copy', '-f', 'matroska', piece]);
  const keyframe = (await probeMedia(piece)).startSec;
  return keyframe === null ? null : keyframe - startSec;
}

/**
 * True when the frames near this time are stored in a different order than they are shown. A copied part that ends
 * there would contain later frames.
 */
export async function isReorderedAt({ path }: Source, time: number): Promise<boolean> {
  const around = ['-ss', seconds(Math.max(0, time - 1)), '-i', path, '-t', '2'];
  const { output } = await runFfmpeg([...quiet, ...around, '-an', '-c:v', 'copy', '-f', 'framecrc', '-']);
  const shown = [...output.matchAll(/^0, +-?\d+, +(-?\d+),/gm)].map(([, at]) => Number(at));
  return shown.some((at, index) => at < (shown[index - 1] ?? at));
}

/**
 * Returns how long after the key frame `from` the frame begins that is visible `after` seconds later. That can be much
 * earlier, because recordings contain no new frames while the screen doesn't change.
 */
export async function visibleFrameAt({ path }: Source, from: number, after: number): Promise<number> {
  // A frame that begins exactly at the cut counts as visible. Otherwise, the frame before it would flash up, and be the
  // video's thumbnail.
  const latest = after + SAME_INSTANT;
  const part = ['-ss', seconds(from), '-i', path, '-t', seconds(latest)];
  const { output } = await runFfmpeg([...quiet, ...part, '-an', '-c:v', 'copy', '-f', 'framecrc', '-']);
  const unit = Number(/^#tb 0: 1\/(\d+)/m.exec(output)?.[1] ?? 1000);
  const begins = [...output.matchAll(/^0, +-?\d+, +(-?\d+),/gm)].map(([, at]) => Number(at) / unit);
  return Math.max(0, ...begins.filter((at) => at < latest));
}

/**
 * ffmpeg arguments that copy the sound from `time` on. A single seek would miss the exact packet, so ffmpeg first seeks
 * to one second earlier.
 */
export function soundCopyArguments(path: string, time: number, duration: string): string[] {
  const ahead = Math.max(0, time - 1);
  const seek = ['-ss', seconds(ahead), '-i', path, '-ss', seconds(time - ahead)];
  return [...quiet, ...seek, '-t', duration, '-vn', '-c:a', 'copy'];
}

/** Returns the time of the first sound packet at or after `time`. Null when there is none within half a second. */
export async function audioPacketAt({ path, folder }: Source, time: number): Promise<number | null> {
  const piece = join(folder, `audio-${milliseconds(time)}.mkv`);
  const args = [...soundCopyArguments(path, time, '0.5'), '-avoid_negative_ts', 'disabled', '-f', 'matroska', piece];
  await runFfmpeg(args, { acceptFailure: true });
  const { startSec } = await probeMedia(piece);
  return startSec === null ? null : time + startSec;
}

/**
 * Returns the bitrate of a recording. ffmpeg must read the whole file for this, because recordings that were made in a
 * page don't state their duration.
 */
export async function measureBitrate({ path }: Source): Promise<number | null> {
  const through = ['-hide_banner', '-i', path, '-map', '0:v:0', '-c', 'copy', '-f', 'null', '-'];
  const { errorOutput } = await runFfmpeg(through, { acceptFailure: true });
  const [, hours, minutes, rest] = [...errorOutput.matchAll(/time=(\d+):(\d+):(\d+\.\d+)/g)].at(-1) ?? [];
  const length = Number(hours) * 3600 + Number(minutes) * 60 + Number(rest);
  return length > 0 ? Math.round(((await stat(path)).size * 8) / length) : null;
}
