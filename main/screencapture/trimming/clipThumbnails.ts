/*
 * Stores a small JPEG for a recording and reads it back as a data URL. Saving and reading both
 * build the file name from the recording's name and modification time, so a reader must pass the
 * time the file had when its thumbnail was saved. The older thumbnails of a recording are deleted
 * only after the new one is written.
 */
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { app, nativeImage } from 'electron';
import { replaceFile } from '../../../common/host/replaceFile';

export const THUMBNAIL_WIDTH = 420;
const JPEG_QUALITY = 80;

/**
 * Folder for the thumbnails of captures. Each file name contains the capture's modification time, so that a changed
 * capture gets a new thumbnail.
 */
export const thumbnailFolder = (): string => join(app.getPath('userData'), 'clip-thumbnails');

/**
 * For example, clip.webm modified at 1700.6 ms gets clip.webm.1701.jpg. Rounding keeps a decimal
 * point out of the name, and the pattern that finds old thumbnails relies on that.
 */
export const thumbnailPath = (capturePath: string, modifiedMs: number, extension: 'jpg' | 'png'): string =>
  join(thumbnailFolder(), `${basename(capturePath)}.${Math.round(modifiedMs)}.${extension}`);

export async function saveVideoThumbnail(request: {
  videoPath: string;
  dataUrl: string;
}): Promise<{ thumbnailPath: string }> {
  const { videoPath, dataUrl } = request;
  const frame = nativeImage.createFromDataURL(dataUrl);
  if (frame.isEmpty()) throw new Error('Video thumbnail data is empty');
  const path = thumbnailPath(videoPath, (await stat(videoPath)).mtimeMs, 'jpg');
  await mkdir(thumbnailFolder(), { recursive: true });
  const small = frame.getSize().width > THUMBNAIL_WIDTH ? frame.resize({ width: THUMBNAIL_WIDTH }) : frame;
  await replaceFile(path, small.toJPEG(JPEG_QUALITY));
  await deleteOtherThumbnails(path, basename(videoPath), /^\.\d+\.jpg$/);
  return { thumbnailPath: path };
}

/** Deletes all thumbnails of a capture except `kept`. */
export async function deleteOtherThumbnails(kept: string, fileName: string, ending: RegExp): Promise<void> {
  const names = await readdir(thumbnailFolder()).catch(() => [] as string[]);
  // The rest of the name must match too. For a.webm, a.webm.12.jpg is deleted, but
  // a.webm.b.webm.12.jpg stays, because it belongs to another capture.
  const isOld = (name: string) =>
    name !== basename(kept) && name.startsWith(fileName) && ending.test(name.slice(fileName.length));
  const old = names.filter(isOld).map((name) => join(thumbnailFolder(), name));
  await Promise.all(old.map((path) => rm(path, { force: true }).catch(() => {})));
}

export async function readVideoThumbnail(videoPath: string, modifiedMs: number): Promise<string | null> {
  const frame = await readFile(thumbnailPath(videoPath, modifiedMs, 'jpg')).catch(() => null);
  return frame?.length ? `data:image/jpeg;base64,${frame.toString('base64')}` : null;
}
