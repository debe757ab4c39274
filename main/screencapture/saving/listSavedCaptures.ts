/*
 * Builds the list of captures from the files on disk. Each folder is read and filtered by name,
 * and each remaining file is described together with its index entry. The results are merged and
 * sorted, and image thumbnails are added last, in one batch. Video thumbnails are read earlier,
 * with each file's other facts.
 */
import { access, readdir, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { annotationsPathFor } from '../../../common/annotationsFile';
import type { CaptureKind, SavedCapture } from '../../../common/captureRecords';
import { readVideoThumbnail } from '../trimming/clipThumbnails';
import { entryInCurrentCompany, type RecorderIndexEntry, readRecorderIndex } from '../uploads/recorderIndex';
import { type CaptureFolder, captureSaveRoots } from './captureFolders';
import { isOwnCaptureName } from './captureNames';
import { imageThumbnails } from './imageThumbnails';

/**
 * Keys are lower case and include the dot. A file with another extension finds no kind and is left
 * out.
 */
const kinds: Readonly<Record<string, CaptureKind>> = {
  ...Object.fromEntries(['.png', '.jpg', '.jpeg', '.gif', '.webp'].map((extension) => [extension, 'image'])),
  ...Object.fromEntries(['.mp4', '.webm', '.mov', '.m4v', '.mkv'].map((extension) => [extension, 'video'])),
};

/**
 * Keeps the modification time as a number beside the capture, for sorting and for finding
 * thumbnails.
 */
interface Found {
  modifiedMs: number;
  capture: SavedCapture;
}

/** Lists the captures of all capture folders, newest first. */
export async function listSavedCaptures(): Promise<SavedCapture[]> {
  const found: Found[] = [];
  for (const root of captureSaveRoots()) found.push(...(await listFolder(root)));
  found.sort((a, b) => b.modifiedMs - a.modifiedMs);
  const images = found.filter(({ capture }) => capture.kind === 'image');
  const imageFiles = images.map(({ capture, modifiedMs }) => ({ path: capture.savedPath, modifiedMs }));
  // The URLs come in the order of `images`, whose entries are the same objects as in `found`, so
  // assigning here also changes the returned list. An image without a URL is listed without a
  // thumbnail.
  for (const [index, url] of (await imageThumbnails(imageFiles)).entries()) {
    if (url) Object.assign(images[index]?.capture ?? {}, { thumbnailDataUrl: url });
  }
  return found.map(({ capture }) => capture);
}

async function listFolder({ folder, ownNamesOnly }: CaptureFolder): Promise<Found[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch((error: NodeJS.ErrnoException) => {
    // A folder that doesn't exist yet simply has no captures. Other errors reject the whole
    // listing.
    if (error.code === 'ENOENT') return [];
    throw error;
  });
  const index = await readRecorderIndex(folder);
  const listed = entries.flatMap((entry) => {
    const kind = kinds[extname(entry.name).toLowerCase()];
    // In a shared folder, cat.png is skipped while Image-2025-03-04-09-05-07.png is listed. In the
    // app's own folder, both are.
    const counts = entry.isFile() && (!ownNamesOnly || isOwnCaptureName(entry.name));
    return kind && counts ? [{ name: entry.name, kind }] : [];
  });
  return Promise.all(
    listed.map(({ name, kind }) => {
      const path = join(folder, name);
      return describe(name, path, kind, entryInCurrentCompany(index, path));
    }),
  );
}

async function describe(name: string, path: string, kind: CaptureKind, cloud?: RecorderIndexEntry): Promise<Found> {
  const { size, mtime, mtimeMs } = await stat(path);
  // Only checks that the annotations file exists. Whether it can be read is found out when the
  // image is opened.
  const isEditable = kind === 'image' && (await exists(annotationsPathFor(path)));
  const poster = kind === 'video' ? await readVideoThumbnail(path, mtimeMs) : null;
  // A capture that has changed since its upload, or whose `uploadedAt` is invalid, counts as not uploaded.
  const isUnchanged = cloud !== undefined && mtimeMs <= Date.parse(cloud.uploadedAt);
  // Spreading false or null adds nothing, so optional fields are absent rather than false. The id
  // contains the modification time, so it changes when the file is overwritten.
  return {
    modifiedMs: mtimeMs,
    capture: {
      id: `${mtimeMs}-${name}`,
      savedAt: mtime.toISOString(),
      savedPath: path,
      kind,
      sizeBytes: size,
      ...(isEditable && { editable: true }),
      ...(poster && { thumbnailDataUrl: poster }),
      ...(isUnchanged && { cloud }),
    },
  };
}

/**
 * An access error of whatever kind counts as a missing file.
 */
const exists = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );
