import { appendFile, mkdir, open, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { app } from 'electron';
import type { ReadVideoPart, StageVideoPart } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';

/**
 * Holds what exists only in open editors. Not in the system's temporary folder: that may lie in memory and is emptied when
 * the computer starts, and what is left here after a quit or a crash opens again.
 */
export function unsavedFolder(): string {
  return join(app.getPath('userData'), 'zedav-clips-editor');
}

const STAGED = 'staged';

export const unsavedName = (kind: string): string => `${kind}-${Date.now()}-${Math.floor(Math.random() * 1e9)}`;

/** Whether the file holds a recording that nobody has saved yet. */
export const isStaged = (path: string): boolean =>
  dirname(path) === unsavedFolder() && basename(path).startsWith(`${STAGED}-`);

/** Puts a recording that came as bytes into a file, until it is saved or thrown away. */
export async function stageRecording(bytes: Uint8Array, contentType: string): Promise<string> {
  const { path: filePath } = await stagePart({ part: bytes, mimeType: contentType });
  hostLog.info('[screencapture:editor] staged recording', { filePath, bytes: bytes.byteLength });
  return filePath;
}

/** The same for one that comes in parts, each after the one before. */
export async function stagePart({ part, mimeType, path }: StageVideoPart): Promise<{ path: string }> {
  if (path !== undefined && !isStaged(path)) throw new Error('Only a staged recording can grow');
  const extension = mimeType.includes('mp4') ? 'mp4' : 'webm';
  const file = path ?? join(unsavedFolder(), `${unsavedName(STAGED)}.${extension}`);
  await mkdir(unsavedFolder(), { recursive: true });
  try {
    await appendFile(file, part);
    return { path: file };
  } catch (error) {
    // Whoever holds the recording learns of it; part of one would only fill the disk further.
    await rm(file, { force: true }).catch(() => {});
    throw error;
  }
}

const LARGEST_PART = 64 * 1024 * 1024;

export async function readVideoPart({ path, start, length }: ReadVideoPart): Promise<Uint8Array> {
  const file = await open(path);
  try {
    const part = new Uint8Array(Math.min(length, LARGEST_PART));
    const { bytesRead } = await file.read(part, 0, part.length, start);
    return part.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}
