/*
 * Packs selected drive files into one zip that can be downloaded for a day. Starting a download
 * fixes the list of files, their versions and their paths, checks the limits and returns a record,
 * while the packing goes on in the background. Packing streams one file after another and counts
 * the bytes in `done`, from which the payload derives the progress. Deleting a download changes
 * its status, which the packing checks after each chunk, and the packing then removes its own
 * partial file.
 */
import { once } from 'node:events';
import { createReadStream, createWriteStream, type WriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import { Zip, ZipPassThrough } from 'fflate';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import { type Blob, blobAddress, makeBlob } from '../recorder/blobs';
import { roleOn } from './driveAccess';
import { pathOfBytes } from './driveBytes';
import { driveSettings } from './driveConfig';
import { filesBelow, pathOf } from './driveItems';
import { nextDriveId } from './driveOf';
import type { DriveItem, DriveVersion } from './driveRecords';
import { scanStatus } from './scan';

const MEGABYTE = 1_048_576;
const LIFETIME = 86_400_000;
const MOST_NAMED = 100;

interface Packed {
  file: DriveItem;
  /**
   * Chosen when the zip is requested, so a version uploaded during the packing doesn't change the
   * contents.
   */
  version: DriveVersion;
  /** Path inside the zip. */
  path: string;
}

export interface ZipDownload {
  id: number;
  owner: Person;
  name: string;
  status: 'preparing' | 'ready' | 'failed' | 'cancelled';
  files: Packed[];
  size: number;
  /**
   * Bytes read so far, measured against `size`.
   */
  done: number;
  leftOut: { name: string; path: string; reason: string }[];
  error: string | null;
  createdAt: number;
  blob: Blob;
}

export const zipsOf = perCompany(() => new Map<number, ZipDownload>());

/** Removes "..", so that unpacking the zip can't write outside its folder. */
const safePath = (path: string) =>
  path
    .split('/')
    .map((part) => part.replace(/[\\\0]/g, '_').replace(/^\.{1,2}$/, '_'))
    .join('/');

/**
 * Adds a number to a path that already exists in the zip, because files from different folders can have the same name.
 */
function freePath(taken: Set<string>, path: string): string {
  // Splits off the last ending, so "a/tent.tar.gz" becomes "a/tent.tar" and ".gz". A name like
  // ".env" has no ending and stays whole.
  const [, stem = path, ending = ''] = /^(.+?)(\.[^./]+)?$/.exec(path) ?? [];
  let free = path;
  // Compares without case, because some file systems treat "Lake.png" and "lake.png" as one file.
  // The second becomes "lake (1).png".
  for (let count = 1; taken.has(free.toLowerCase()); count += 1) free = `${stem} (${count})${ending}`;
  taken.add(free.toLowerCase());
  return free;
}

export function startZip(company: Company, owner: Person, items: DriveItem[]): ZipDownload {
  const files: Packed[] = [];
  const leftOut: ZipDownload['leftOut'] = [];
  const taken = new Set<string>();
  for (const item of items) {
    if (!roleOn(item, owner)) {
      // The user may have lost access after selecting this file. Its name is in the response, so that the user knows
      // what is missing in the zip.
      leftOut.push({ name: item.name, path: '', reason: 'no_access' });
      continue;
    }
    const start = pathOf(item).length;
    for (const file of filesBelow(item)) {
      // Keeps only the part of the path after that of the selected item. If the item's path is "A"
      // and the file's is "A/B", this leaves "B".
      const folder = pathOf(file).slice(start).replace(/^\//, '');
      const [version] = file.versions;
      const status = version && scanStatus(company, version);
      // Cleaned before `freePath` looks for duplicates, because cleaning can make two names equal:
      // "a\b.txt" turns into "a_b.txt".
      const path = safePath(folder ? `${folder}/${file.name}` : file.name);
      if (version && status === 'clean') files.push({ file, version, path: freePath(taken, path) });
      else leftOut.push({ name: file.name, path: folder, reason: version ? `scan_${status}` : 'no_content' });
    }
  }
  const size = files.reduce((sum, { version }) => sum + version.size, 0);
  // Checked before the record and its blob are made, so a refused request leaves nothing behind.
  if (size > driveSettings.max_download_mb * MEGABYTE || files.length > driveSettings.max_download_files) {
    refuse(422, 'download_too_large', 'This is too much for one zip. Choose fewer files.');
  }
  // A single selected item gives the zip its name, as in "Plans.zip". Several items, or none, lead
  // to "Drive" and the current date.
  const [only] = items.length === 1 ? items : [];
  const name = `${only?.name ?? `Drive ${(isoTime(company.now()) as string).slice(0, 10)}`}.zip`;
  const zip: ZipDownload = {
    id: nextDriveId(company),
    owner,
    name,
    status: 'preparing',
    files,
    size,
    done: 0,
    leftOut,
    error: null,
    createdAt: company.now(),
    blob: makeBlob(company, name, 'application/zip'),
  };
  zipsOf(company).set(zip.id, zip);
  void prepare(company, zip);
  return zip;
}

async function packFile(company: Company, zip: ZipDownload, archive: Zip, output: WriteStream, packed: Packed) {
  const { file, version, path } = packed;
  // A file whose bytes can't be found is listed as left out, and the rest of the zip is still
  // made.
  const source = await pathOfBytes(company, version, file.name).catch(() => null);
  if (!source) {
    zip.leftOut.push({ name: file.name, path: pathOf(file), reason: 'unreadable' });
    return;
  }
  const entry = new ZipPassThrough(path);
  entry.mtime = version.at;
  archive.add(entry);
  for await (const chunk of createReadStream(source, { highWaterMark: MEGABYTE })) {
    entry.push(chunk as Buffer);
    zip.done += (chunk as Buffer).length;
    // Waits until the output has caught up. Otherwise the chunks of a large file would pile up in
    // memory when reading is faster than writing.
    if (output.writableNeedDrain) await once(output, 'drain');
    // Leaves the entry unfinished, which is fine because `prepare` then deletes the whole file.
    if (zip.status !== 'preparing') return;
  }
  // The empty last chunk closes the entry. It also makes empty files work, since the loop never
  // runs for them.
  entry.push(new Uint8Array(0), true);
}

async function prepare(company: Company, zip: ZipDownload): Promise<void> {
  const output = createWriteStream(zip.blob.path);
  try {
    const archive = new Zip((failure, bytes) => {
      if (failure) output.destroy(failure);
      else output.write(bytes);
    });
    for (const packed of zip.files) {
      await packFile(company, zip, archive, output, packed);
      if (zip.status !== 'preparing') return;
    }
    // Writes the directory at the end of the zip, without which it can't be opened. The output may
    // be closed only after that, and the zip is ready only once everything is written.
    archive.end();
    output.end();
    await once(output, 'finish');
    zip.blob.hasArrived = true;
    // The download may have been deleted during the last wait. It then stays cancelled, and the
    // block below removes the file.
    if (zip.status === 'preparing') zip.status = 'ready';
  } catch (failure) {
    console.error('mock server: a zip failed', failure);
    Object.assign(zip, { status: 'failed', error: 'The zip could not be prepared. Please try again.' });
  } finally {
    if (zip.status !== 'ready') {
      output.destroy();
      await rm(zip.blob.path, { force: true });
    }
  }
}

export async function deleteZip(company: Company, zip: ZipDownload): Promise<void> {
  // Read before the status changes. A zip still in preparation is removed by `prepare`, which may
  // be writing to it at this moment.
  const wasReady = zip.status === 'ready';
  zip.status = 'cancelled';
  zipsOf(company).delete(zip.id);
  if (wasReady) await rm(zip.blob.path, { force: true });
}

export function zipPayload(company: Company, zip: ZipDownload) {
  // Expiry is worked out on each request and never stored in `status`.
  const isOver = zip.createdAt + LIFETIME <= company.now();
  const isReady = zip.status === 'ready' && !isOver;
  // Progress stays at 99 or below until the zip can be downloaded: 50 of 200 bytes give 25, and
  // all 200 give 99 while the zip is being closed. The divisor is at least 1, so empty files don't
  // lead to a division by zero.
  return {
    id: zip.id,
    status: isOver ? 'expired' : zip.status,
    progress: isReady ? 100 : Math.min(99, Math.floor((zip.done / Math.max(zip.size, 1)) * 100)),
    file_name: zip.name,
    byte_size: zip.size,
    file_count: zip.files.length,
    left_out: zip.leftOut.slice(0, MOST_NAMED),
    left_out_count: zip.leftOut.length,
    error: zip.error,
    created_at: isoTime(zip.createdAt),
    expires_at: isoTime(zip.createdAt + LIFETIME),
    url: isReady ? blobAddress(company, zip.blob) : null,
  };
}
