/*
 * Returns a path to ffmpeg, or null so that callers can decline instead of failing. The folders in
 * PATH are tried in their order, and the first match that may be executed wins.
 */
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { getSidecarPaths } from '../../../packages/zozuri-lib/main/getSidecarPaths';
import { hostLog } from '../../hostLog';

/** Finds ffmpeg: the one installed with the app, otherwise the system's. */
export function findFfmpeg(): string | null {
  try {
    return getSidecarPaths().ffmpegTrim ?? onPath(process.platform === 'win32' ? 'ffmpeg.exe' : 'ffmpeg');
  } catch (error) {
    hostLog.warn('[trimService] could not resolve the ffmpeg-trim sidecar', error);
    return null;
  }
}

function onPath(name: string): string | null {
  // Empty entries are dropped, because joined with the name they would point into the current
  // folder.
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return folders.map((folder) => join(folder, name)).find(isProgram) ?? null;
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
