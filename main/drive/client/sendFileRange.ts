import { constants } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import type { ClientRequest } from 'node:http';
import { NativeDriveError } from './NativeDriveError';

/** Bytes of a file; `end` belongs to them. */
export interface FileRange {
  filePath: string;
  start: number;
  end: number;
  /** Hears after every chunk how many bytes of the range have been read. */
  progress?: (sent: number) => void;
}

const CHUNK = 256 * 1024;
/** A line that takes a chunk at once gets larger ones: each costs a turn of the host. */
const FAST_CHUNK = 1024 * 1024;
const FAST_MS = 20;
/** What the last part has met, the next will. */
let chunk = CHUNK;

/** Never through a link: the file that was chosen is the one that is sent. */
export async function openForSending(path: string): Promise<FileHandle> {
  try {
    return await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  } catch {
    throw new NativeDriveError('Could not read this file. Choose it again.', { code: 'invalid_file' });
  }
}

const unavailable = () => new NativeDriveError('The file can no longer be read.', { code: 'file_unavailable' });

const write = (request: ClientRequest, chunk: Buffer) =>
  new Promise<void>((resolve, reject) => {
    request.write(chunk, (error) => (error ? reject(error) : resolve()));
  });

/** Reads one chunk while the other is on its way, in the same two buffers from the first to the last. */
export async function sendFileRange(request: ClientRequest, file: FileHandle, range: FileRange): Promise<void> {
  const { start, end, progress } = range;
  const buffers = [Buffer.allocUnsafeSlow(FAST_CHUNK), Buffer.allocUnsafeSlow(FAST_CHUNK)] as const;
  const sent: [Promise<void>, Promise<void>] = [Promise.resolve(), Promise.resolve()];
  let turn: 0 | 1 = 0;
  for (let at = start, count = 0; at <= end; count++, turn = turn ? 0 : 1) {
    const waitsSince = performance.now();
    await sent[turn];
    if (count >= sent.length) chunk = performance.now() - waitsSince < FAST_MS ? FAST_CHUNK : CHUNK;
    const length = Math.min(chunk, end + 1 - at);
    const { bytesRead } = await file.read(buffers[turn], 0, length, at).catch(() => Promise.reject(unavailable()));
    // It became shorter; the server would wait for the rest.
    if (bytesRead === 0) throw unavailable();
    if (request.destroyed) return;
    at += bytesRead;
    sent[turn] = write(request, buffers[turn].subarray(0, bytesRead));
    // Whoever waits for it hears of a failure; until then nobody does.
    sent[turn].catch(() => {});
    progress?.(at - start);
  }
  await Promise.all(sent);
}
