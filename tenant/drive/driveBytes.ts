import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import type { Company } from '../company/Company';
import { readDocument } from '../notepad/readDocument';
import { type Blob, blobAddress, makeBlob } from '../recorder/blobs';
import { kindOf } from './contents/fileKinds';
import { textOfContents, writeContents } from './contents/writeContents';
import type { DriveItem, DriveVersion } from './driveRecords';

/** Returns the stored file of a version. If the content is generated, the file is written when it is first read. */
function blobOf(company: Company, version: DriveVersion, name: string): Blob {
  if (version.blob) return version.blob;
  const { contents } = version;
  if (!contents) throw new Error(`Nothing is known of the contents of ${name}.`);
  const blob = makeBlob(company, name, kindOf(name).type);
  let made: Promise<void> | null = null;
  blob.make = () => {
    made ??= writeContents(blob.path, contents);
    return made;
  };
  blob.hasArrived = true;
  version.blob = blob;
  return blob;
}

/**
 * Returns a signed URL whose path ends with the file's current name. Names like ".." are replaced, because they would
 * change the path.
 */
export const addressOf = (company: Company, item: DriveItem, version: DriveVersion): string =>
  blobAddress(company, { ...blobOf(company, version, item.name), name: /^\.+$/.test(item.name) ? 'file' : item.name });

/** Returns the path on the disk of the file with this version's content. Creates the file if necessary. */
export async function pathOfBytes(company: Company, version: DriveVersion, name: string): Promise<string> {
  const blob = blobOf(company, version, name);
  await blob.make?.();
  return blob.path;
}

export async function digestOfFile(path: string): Promise<string> {
  const hash = createHash('sha256');
  for await (const chunk of createReadStream(path, { highWaterMark: 4_194_304 })) hash.update(chunk as Buffer);
  return hash.digest('hex');
}

const digests = new WeakMap<DriveVersion, Promise<string>>();
export function digestOf(company: Company, version: DriveVersion, name: string): Promise<string> {
  const known = digests.get(version) ?? pathOfBytes(company, version, name).then(digestOfFile);
  digests.set(version, known);
  return known;
}

export function rememberDigest(version: DriveVersion, digest: string): void {
  digests.set(version, Promise.resolve(digest));
}

const MOST_READ = 50_000_000;
const texts = new WeakMap<DriveVersion, string | Promise<string>>();

/**
 * Returns the text in a version of a file, for the search. Empty for files without text and for large uploaded files.
 */
export function textOf(version: DriveVersion, name: string): string | Promise<string> {
  const known = texts.get(version);
  if (known !== undefined) return known;
  const { contents, blob, size } = version;
  const text = contents
    ? textOfContents(contents)
    : blob && size < MOST_READ
      ? readDocument({ ...blob, name }).catch(() => '')
      : '';
  texts.set(version, text);
  return text;
}
