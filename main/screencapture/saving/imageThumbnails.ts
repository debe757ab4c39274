import { mkdir, readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { replaceFile } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';
import { captureMainWindow } from '../captureHost';
import { dropOthers, THUMBNAIL_WIDTH, thumbnailFolder, thumbnailPath } from '../trimming/clipThumbnails';
import { shrinkPicture } from './shrinkPicture';

/** A listing answers at once: it makes small pictures for this long, and the others come after it. */
const LISTING_BUDGET_MS = 300;
const PAUSE_MS = 100;

interface Picture {
  path: string;
  modifiedMs: number;
}

const keptAt = ({ path, modifiedMs }: Picture): string => thumbnailPath(path, modifiedMs, 'png');
const toUrl = (png: Buffer): string | null =>
  png.length > 0 ? `data:image/png;base64,${png.toString('base64')}` : null;

/** Pictures to make once the listing is answered. */
const waiting = new Map<string, Picture>();
/** The thumbnails made in this run: what could not be kept on the disk must not be made again and again. */
const made = new Set<string>();
/** Files without a thumbnail, perhaps only for want of disk space or time: the next run tries them again. */
const failed = new Set<string>();
let isMaking = false;

/** A small picture of each capture that has one yet, in their order. */
export async function imageThumbnails(pictures: readonly Picture[]): Promise<(string | null)[]> {
  const kept = await Promise.all(pictures.map((picture) => readFile(keptAt(picture)).catch(() => null)));
  const end = Date.now() + LISTING_BUDGET_MS;
  const urls: (string | null)[] = [];
  for (const [index, picture] of pictures.entries()) {
    const mayMake = Date.now() < end && !failed.has(keptAt(picture));
    const png = kept[index] ?? (mayMake ? await makeThumbnail(picture) : null);
    if (!png && !made.has(keptAt(picture))) waiting.set(picture.path, picture);
    urls.push(png && toUrl(png));
  }
  if (waiting.size > 0) void makeWaiting();
  return urls;
}

/** A file that is no picture leaves an empty one, and isn't looked at again. */
async function makeThumbnail(picture: Picture): Promise<Buffer> {
  const path = keptAt(picture);
  made.add(path);
  let png: Buffer;
  try {
    png = await shrinkPicture(picture.path, THUMBNAIL_WIDTH);
  } catch (error) {
    failed.add(path);
    hostLog.warn('[screencapture] thumbnail could not be made', error);
    return Buffer.alloc(0);
  }
  try {
    await mkdir(thumbnailFolder(), { recursive: true });
    await replaceFile(path, png);
    await dropOthers(path, basename(picture.path), /^\.\d+\.png$/);
  } catch (error) {
    hostLog.warn('[screencapture] thumbnail could not be kept', error);
  }
  return png;
}

async function makeWaiting(): Promise<void> {
  if (isMaking) return;
  isMaking = true;
  for (const [path, picture] of waiting) {
    // A picture takes the host a good part of a second, in which it answers nobody.
    await pause(PAUSE_MS);
    await makeThumbnail(picture);
    waiting.delete(path);
  }
  isMaking = false;
  captureMainWindow()?.webContents.send(channels.libraryChanged);
}
