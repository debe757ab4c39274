import { constants } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { hostTranslator } from '../../hostTranslator';
import { NativeDriveError } from '../client/NativeDriveError';
import type { Chunk } from '../client/nativeDriveClient';

/** A range of bytes that includes `end`. */
export interface FileRange {
  start: number;
  end: number;
}

const CHUNK = 512 * 1024;
/** Number of chunks to read in advance, so that the upload needn't wait for a slow disk. */
const BUFFERS = 6;

/**
 * Opens a file for an upload. Except on Windows, refuses a symbolic link, because it could point to a file that the
 * user hasn't chosen.
 */
export async function openForSending(path: string): Promise<FileHandle> {
  try {
    return await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  } catch {
    throw new NativeDriveError(hostTranslator.__('drive_host_file_unreadable'), { code: 'invalid_file' });
  }
}

function* chunksOf(ranges: readonly FileRange[]) {
  for (const { start, end } of ranges)
    for (let at = start; at <= end; at += CHUNK) yield { at, length: Math.min(CHUNK, end + 1 - at) };
}

interface Reading {
  buffer: Buffer;
  length: number;
}

/**
 * Reads ranges of a file in advance, so that the upload needn't wait for the disk between two ranges. The buffers are
 * reused.
 */
export class ReadAhead {
  private readonly chunks: Iterator<{ at: number; length: number }, void>;
  private readonly coming: Promise<Reading>[] = [];

  constructor(
    private readonly file: FileHandle,
    ranges: readonly FileRange[],
  ) {
    this.chunks = chunksOf(ranges);
    for (let count = 0; count < BUFFERS; count++) this.expect(this.read(Buffer.allocUnsafeSlow(CHUNK)));
  }

  private expect(reading: Promise<Reading>): void {
    // If reading fails, `next` reports the error when the chunk is needed. Until then, Node must not treat it as an
    // unhandled rejection.
    reading.catch(() => {});
    this.coming.push(reading);
  }

  private async read(buffer: Buffer): Promise<Reading> {
    const { value } = this.chunks.next();
    if (!value) return { buffer, length: 0 };
    const { at, length } = value;
    for (let filled = 0; filled < length; ) {
      const { bytesRead } = await this.file.read(buffer, filled, length - filled, at + filled);
      // The file has become shorter since the upload began. The upload must fail, because the server would wait for the
      // missing bytes.
      if (bytesRead === 0) throw new Error('the file has ended');
      filled += bytesRead;
    }
    return { buffer, length };
  }

  /** Returns the next chunk. Its buffer is reused as soon as the chunk is released. */
  next = async (): Promise<Chunk> => {
    const reading = this.coming.shift();
    let release = () => {};
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    try {
      const { buffer, length } = (await reading) as Reading;
      this.expect(released.then(() => this.read(buffer)));
      return { bytes: buffer.subarray(0, length), release };
    } catch {
      throw new NativeDriveError(hostTranslator.__('drive_host_file_gone'), { code: 'file_unavailable' });
    }
  };
}
