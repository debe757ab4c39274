import { createWriteStream } from 'node:fs';
import { rename } from 'node:fs/promises';
import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { addPartFile, removePartFile } from './partFiles';

export interface FileDownloadRequest {
  url: string;
  /** Full path of the file to write. */
  destination: string;
  headers?: Record<string, string>;
  onProgress?: (percent: number) => void;
  onCleanupError?: (error: unknown) => void;
}

export interface FileDownload {
  /** True when the file was saved, false when the download was cancelled. */
  done: Promise<boolean>;
  cancel(): void;
}

/** An answer that is no file; carries the server's status. */
export class DownloadRefused extends Error {
  constructor(readonly status: number) {
    super(`Download returned status ${status}`);
  }
}

const REPORT_STEP = 5;

/** Passes the file on and reports whole percents, as far as its size is known. */
function progressMeter(total: number, report: (percent: number) => void): Transform {
  let received = 0;
  let reported = 1;
  return new Transform({
    transform(chunk: Buffer, _encoding, done) {
      received += chunk.length;
      const percent = Math.min(Math.round((received / total) * 100), 99);
      if (percent >= reported + REPORT_STEP) {
        reported = percent;
        report(percent);
      }
      done(null, chunk);
    },
  });
}

/** Streams an address into a file. The file appears under its name only when it is complete. */
export function downloadToFile(request: FileDownloadRequest): FileDownload {
  const { url, destination, headers, onProgress = () => {}, onCleanupError } = request;
  const abort = new AbortController();
  const temporary = addPartFile(destination);

  async function run(): Promise<boolean> {
    onProgress(1);
    try {
      const answer = await fetch(url, { headers, signal: abort.signal });
      if (answer.status !== 200) {
        await answer.body?.cancel();
        throw new DownloadRefused(answer.status);
      }
      const total = Number(answer.headers.get('content-length') ?? Number.NaN);
      const body = answer.body ? Readable.fromWeb(answer.body as never) : Readable.from([]);
      const file = createWriteStream(temporary, { flags: 'wx' });
      await pipeline(body, progressMeter(total, onProgress), file, { signal: abort.signal });
      if (abort.signal.aborted) return false;
      await rename(temporary, destination);
      return true;
    } catch (error) {
      if (abort.signal.aborted) return false;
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
