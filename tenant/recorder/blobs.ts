import { createHash, randomUUID } from 'node:crypto';
import { createWriteStream, mkdtempSync, rmSync, statSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { rangeReply } from '../files/rangeReply';
import { signAddress } from '../files/signedAddress';
import { FilePart, type Reply } from '../http/Reply';
import { refuse } from '../http/refuse';

/** A stored file, for example a recording or a file in the drive. Kept on the disk, because videos can be large. */
export interface Blob {
  /** Unique, even after a restart, because clients cache images by URL. */
  id: string;
  name: string;
  type: string;
  path: string;
  /** Size and checksum that the client announced before the upload. Not set for generated files. */
  expected?: { size: number; checksum: string };
  hasArrived: boolean;
  /** Creates the file when it is first needed. Only set for generated files. */
  make?: () => Promise<void>;
}

const storageOf = perCompany(() => {
  const folder = mkdtempSync(join(tmpdir(), 'stand-in-recorder-'));
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
  return { folder, blobs: new Map<string, Blob>() };
});

export function makeBlob(company: Company, name: string, type: string, expected?: Blob['expected']): Blob {
  const { folder, blobs } = storageOf(company);
  const id = randomUUID();
  const blob: Blob = { id, name, type, path: join(folder, id), expected, hasArrived: false };
  blobs.set(id, blob);
  return blob;
}

export async function storeBlob(company: Company, name: string, type: string, bytes: Uint8Array): Promise<Blob> {
  const blob = makeBlob(company, name, type);
  await writeFile(blob.path, bytes);
  blob.hasArrived = true;
  return blob;
}

export const findBlob = (company: Company, id: string | undefined): Blob =>
  storageOf(company).blobs.get(id ?? '') ?? refuse(404, 'NoSuchKey', 'This file is gone.');

export const sizeOf = (blob: Blob | null): number | null =>
  blob?.hasArrived ? (statSync(blob.path, { throwIfNoEntry: false })?.size ?? null) : null;

export const blobAddress = (company: Company, blob: Blob, method: 'GET' | 'PUT' = 'GET', until?: number): string =>
  signAddress(company, `/recorder_storage/${blob.id}/${encodeURIComponent(blob.name)}`, method, until);

/**
 * Saves an upload to the disk. Rejects an incomplete file, or one that differs from the announced size and checksum.
 */
export async function receiveBlob(blob: Blob, request: IncomingMessage): Promise<void> {
  const hash = createHash('md5');
  let size = 0;
  const count = new Transform({
    transform(chunk: Buffer, _encoding, next) {
      hash.update(chunk);
      size += chunk.length;
      next(null, chunk);
    },
  });
  blob.hasArrived = false;
  await pipeline(request, count, createWriteStream(blob.path));
  const { expected } = blob;
  if (expected && (expected.size !== size || expected.checksum !== hash.digest('base64'))) {
    refuse(400, 'BadDigest', 'The file that came is not the one that was announced.');
  }
  blob.hasArrived = true;
}

export async function sendBlob(blob: Blob, request: IncomingMessage): Promise<Reply> {
  await blob.make?.();
  const size = sizeOf(blob) ?? refuse(404, 'NoSuchKey', 'This file has not arrived.');
  return rangeReply(request, size, blob.type, (start, end) => new FilePart(blob.path, start, end));
}
