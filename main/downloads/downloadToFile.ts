import { createWriteStream } from 'node:fs';
import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { moveIntoPlace } from '../../common/host/moveIntoPlace';
import { fetchFile } from './fetchFile';
import { markAsDownloaded } from './markAsDownloaded';
import { addPartFile, removePartFile } from './partFiles';

interface FileDownloadRequest {
  url: string;
  /** Full path of the file to write. */
  destination: string;
  /** Called when the download is complete. Returns the path of the file if it isn't `destination`. */
  finalPath?: () => string;
  /** HTTP headers. They aren't sent to other servers after a redirect, because they may contain the session token. */
  headers?: Record<string, string>;
  /** Returns true when a redirect to this address is allowed. */
  mayFollow?: (address: string) => boolean;
  /** Bytes. A larger file is rejected. */
  mostBytes?: number;
  /** The expected size in bytes, if it is known. */
  size?: number;
  /** True when other users of this computer must not read the file. */
  isPrivate?: boolean;
  onProgress?: (percent: number) => void;
  onCleanupError?: (error: unknown) => void;
}

export interface FileDownload {
  /** True when the file was saved, false when the download was cancelled. */
  done: Promise<boolean>;
  cancel(): void;
}

/** Thrown when the file is incomplete or larger than allowed. */
export class WrongSize extends Error {
  constructor(readonly isTooLarge: boolean) {
    super(isTooLarge ? 'The download is larger than allowed' : 'The download is incomplete');
  }
}

const REPORT_STEP = 5;

/** Returns a stream that checks the size of the data and reports the progress in percent. */
function meter({ mostBytes = Number.POSITIVE_INFINITY, size, onProgress }: FileDownloadRequest, total: number) {
  let received = 0;
  let reported = 1;
  return new Transform({
    transform(chunk: Buffer, _encoding, done) {
      received += chunk.length;
      if (received > mostBytes) return done(new WrongSize(true));
      const percent = Math.min(Math.round((received / total) * 100), 99);
      if (percent >= reported + REPORT_STEP) {
        reported = percent;
        onProgress?.(percent);
      }
      done(null, chunk);
    },
    flush: (done) => done(size === undefined || received === size ? null : new WrongSize(false)),
  });
}

/** Downloads a file. It gets its final name only when it is complete. */
export function downloadToFile(request: FileDownloadRequest): FileDownload {
  const { url, destination, headers, mayFollow, isPrivate, onProgress, onCleanupError } = request;
  const abort = new AbortController();
  const { signal } = abort;
  const temporary = addPartFile(destination);

  async function run(): Promise<boolean> {
    onProgress?.(1);
    try {
      const response = await fetchFile(url, { headers, signal, mayFollow });
      const total = Number(response.headers.get('content-length') ?? Number.NaN);
      const body = response.body ? Readable.fromWeb(response.body as never) : Readable.from([]);
      const file = createWriteStream(temporary, { flags: 'wx', mode: isPrivate ? 0o600 : 0o666 });
      await pipeline(body, meter(request, total), file, { signal });
      await markAsDownloaded(temporary);
      if (signal.aborted) return false;
      await moveIntoPlace(temporary, request.finalPath?.() ?? destination, signal);
      return true;
    } catch (error) {
      if (signal.aborted) return false;
      throw error;
    } finally {
      try {
        removePartFile(temporary);
      } catch (error) {
        onCleanupError?.(error);
      }
    }
  }

  return { done: run(), cancel: () => abort.abort() };
}
