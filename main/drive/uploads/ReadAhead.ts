import { constants } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { hostTranslator } from '../../hostTranslator';
import { NativeDriveError } from '../client/NativeDriveError';
import type { Chunk } from '../client/nativeDriveClient';

/** Bytes of a file; `end` belongs to them. */
export interface FileRange {
  start: number;
  end: number;
}

const CHUNK = 512 * 1024;
/** A busy machine takes long to read: the line must not wait for it. */
const BUFFERS = 6;

/** Never through a link: the file that was chosen is the one that is sent. */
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
 * Reads the ranges of a file one after the other, some chunks ahead of whoever sends them, and over the end of each range.
 * The same buffers serve from the first chunk to the last.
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
    // A failure is told to whoever takes the part; until then nobody needs to hear of it.
    reading.catch(() => {});
    this.coming.push(reading);
  }

  private async read(buffer: Buffer): Promise<Reading> {
    const { value } = this.chunks.next();
    if (!value) return { buffer, length: 0 };
    const { at, length } = value;
    for (let filled = 0; filled < length; ) {
      const { bytesRead } = await this.file.read(buffer, filled, length - filled, at + filled);
      // The file became shorter; the server would wait for the rest.
      if (bytesRead === 0) throw new Error('the file has ended');
      filled += bytesRead;
    }
    return { buffer, length };
  }

  /** The next chunk. Its buffer takes another one as soon as it is released. */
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
