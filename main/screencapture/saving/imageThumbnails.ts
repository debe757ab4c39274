import { mkdir, readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { replaceFile } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';
import { captureMainWindow } from '../captureHost';
import { deleteOtherThumbnails, THUMBNAIL_WIDTH, thumbnailFolder, thumbnailPath } from '../trimming/clipThumbnails';
import { shrinkImage } from './shrinkImage';

/**
 * Milliseconds for which a list of captures may wait for new thumbnails. The remaining thumbnails are made in the
 * background.
 */
const LISTING_BUDGET_MS = 300;
const PAUSE_MS = 100;

interface ImageFile {
  path: string;
  modifiedMs: number;
}

const thumbnailFileOf = ({ path, modifiedMs }: ImageFile): string => thumbnailPath(path, modifiedMs, 'png');
const toUrl = (png: Buffer): string | null =>
  png.length > 0 ? `data:image/png;base64,${png.toString('base64')}` : null;

/** Images that still need a thumbnail, keyed by path. */
const waiting = new Map<string, ImageFile>();
/**
 * Images whose thumbnails were already made. Without this list, thumbnails that can't be saved would be made again and
 * again.
 */
const made = new Set<string>();
/**
 * Images whose thumbnails could not be made, perhaps because the disk was full. The app tries again after a restart.
 */
const failed = new Set<string>();
let isMaking = false;

/** Returns the thumbnails as data URLs, in the order of `images`. Null for those that don't exist yet. */
export async function imageThumbnails(images: readonly ImageFile[]): Promise<(string | null)[]> {
  const kept = await Promise.all(images.map((image) => readFile(thumbnailFileOf(image)).catch(() => null)));
  const end = Date.now() + LISTING_BUDGET_MS;
  const urls: (string | null)[] = [];
  for (const [index, image] of images.entries()) {
    const mayMake = Date.now() < end && !failed.has(thumbnailFileOf(image));
    const png = kept[index] ?? (mayMake ? await makeThumbnail(image) : null);
    if (!png && !made.has(thumbnailFileOf(image))) waiting.set(image.path, image);
    urls.push(png && toUrl(png));
  }
  if (waiting.size > 0) void makeWaiting();
  return urls;
}

/**
 * Makes a thumbnail and saves it. If the file isn't an image, saves an empty thumbnail, so that the app doesn't try
 * again each time.
 */
async function makeThumbnail(image: ImageFile): Promise<Buffer> {
  const path = thumbnailFileOf(image);
  made.add(path);
  let png: Buffer;
  try {
    png = await shrinkImage(image.path, THUMBNAIL_WIDTH);
  } catch (error) {
    failed.add(path);
    hostLog.warn('[screencapture] thumbnail could not be made', error);
    return Buffer.alloc(0);
  }
  try {
    await mkdir(thumbnailFolder(), { recursive: true });
    await replaceFile(path, png);
    await deleteOtherThumbnails(path, basename(image.path), /^\.\d+\.png$/);
  } catch (error) {
    hostLog.warn('[screencapture] thumbnail could not be kept', error);
  }
  return png;
}

async function makeWaiting(): Promise<void> {
  if (isMaking) return;
  isMaking = true;
  for (const [path, image] of waiting) {
    // Making a thumbnail can block the host for almost a second. The pause lets other work run in between.
    await pause(PAUSE_MS);
    await makeThumbnail(image);
    waiting.delete(path);
  }
  isMaking = false;
  captureMainWindow()?.webContents.send(channels.libraryChanged);
}
