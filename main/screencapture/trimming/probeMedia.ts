import { join } from 'node:path';
import { runTrimmer } from './runTrimmer';

export interface MediaFacts {
  /** In lower case. */
  videoCodec: string | null;
  audioCodec: string | null;
  durationSec: number | null;
  containerBitrateBps: number | null;
}

/** Times on the trimmer's command line. */
export const seconds = (time: number): string => time.toFixed(6);

/** What every run begins with, but for those that want the report. */
export const quiet = ['-hide_banner', '-loglevel', 'error', '-y'];

const codecOf = (report: string, kind: 'Video' | 'Audio'): string | null =>
  new RegExp(`Stream #\\d+:\\d+.*?: ${kind}: (\\w+)`).exec(report)?.[1]?.toLowerCase() ?? null;

export function readReport(report: string): MediaFacts {
  const [, hours, minutes, rest] = /Duration: (\d+):(\d+):(\d+(?:\.\d+)?)/.exec(report) ?? [];
  const [, kilobits] = /bitrate: (\d+)/.exec(report) ?? [];
  return {
    videoCodec: codecOf(report, 'Video'),
    audioCodec: codecOf(report, 'Audio'),
    durationSec: rest ? Number(hours) * 3600 + Number(minutes) * 60 + Number(rest) : null,
    containerBitrateBps: kilobits ? Number(kilobits) * 1000 : null,
  };
}

/** Without an output file the program fails, once it has told what is in the input. */
async function reportOf(file: string): Promise<string> {
  return (await runTrimmer(['-hide_banner', '-i', file], { acceptFailure: true })).errorOutput;
}

export const probeMedia = async (file: string): Promise<MediaFacts> => readReport(await reportOf(file));

async function startOf(file: string): Promise<number | null> {
  const [, start] = /start: (-?\d+(?:\.\d+)?)/.exec(await reportOf(file)) ?? [];
  return start === undefined ? null : Number(start);
}

/** A recording that is looked into, and the folder for the small pieces that this takes. */
export interface Source {
  path: string;
  folder: string;
}

const milliseconds = (time: number): number => Math.round(time * 1000);

/** The keyframe at or before a time: a copied piece begins with it. */
export async function keyframeAt({ path, folder }: Source, time: number): Promise<number | null> {
  const piece = join(folder, `kf-${milliseconds(time)}.mkv`);
  const cut = ['-copyts', '-ss', seconds(time), '-t', '0.05', '-i', path];
  await runTrimmer([...quiet, ...cut, '-c', 'copy', '-f', 'matroska', piece]);
  return startOf(piece);
}

/** The arguments that copy the sound from a time on; seeking a second ahead of it finds the exact packet. */
export function soundFrom(path: string, time: number, duration: string): string[] {
  const ahead = Math.max(0, time - 1);
  const seek = ['-ss', seconds(ahead), '-i', path, '-ss', seconds(time - ahead)];
  return [...quiet, ...seek, '-t', duration, '-vn', '-c:a', 'copy'];
}

/** Where the first sound packet begins that a copy from this time on keeps. */
export async function audioPacketAt({ path, folder }: Source, time: number): Promise<number | null> {
  const piece = join(folder, `audio-${milliseconds(time)}.mkv`);
  const args = [...soundFrom(path, time, '0.5'), '-avoid_negative_ts', 'disabled', '-f', 'matroska', piece];
  await runTrimmer(args, { acceptFailure: true });
  const start = await startOf(piece);
  return start === null ? null : time + start;
}
