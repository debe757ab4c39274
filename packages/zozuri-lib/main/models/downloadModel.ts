import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { rm, stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import type { HostNetwork } from '../../../../common/host/network/HostNetwork';
import type { ModelProgress } from '../../../../common/zozuri/zozuriRecords';

const SILENCE_MS = 30_000;

/** Returns the size of a file in bytes. 0 for a missing file. */
export const sizeOf = (file: string) =>
  stat(file).then(
    ({ size }) => size,
    () => 0,
  );

/** Returns the checksum of a file, in lower-case hex digits. */
export async function sha256File(path: string): Promise<string> {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  return hash.digest('hex');
}

interface Download {
  fetch: HostNetwork['fetch'];
  url: string;
  /** If this file already contains a part of the download, only the rest is downloaded. */
  file: string;
  /** Expected size of the file. Used only when the server doesn't send a size. */
  sizeBytes: number;
  onProgress: (progress: ModelProgress) => void;
}

/** Makes one attempt to download a file. If it fails, the next attempt continues where this one stopped. */
export async function downloadModel(download: Download): Promise<void> {
  const { fetch, url, file, sizeBytes, onProgress } = download;
  const silence = new AbortController();
  const giveUp = () => silence.abort(new Error(`download timed out: ${url}`));
  let timer = setTimeout(giveUp, SILENCE_MS);
  try {
    const kept = await sizeOf(file);
    const response = await fetch(url, { headers: kept ? { range: `bytes=${kept}-` } : {}, signal: silence.signal });
    if (response.status === 416 && kept > 0) {
      await response.body?.cancel();
      await rm(file, { force: true });
      await downloadModel(download);
      return;
    }
    if ((response.status !== 200 && response.status !== 206) || !response.body) {
      await response.body?.cancel();
      throw new Error(`HTTP ${response.status} for ${url}`);
    }
    // Some servers send the whole file again, although only the rest was requested. The download then starts from the
    // beginning.
    const begin = response.status === 206 ? kept : 0;
    const left = Number(response.headers.get('content-length')) || 0;
    const totalBytes = left ? begin + left : sizeBytes;
    let receivedBytes = begin;
    async function* counted(pieces: AsyncIterable<Uint8Array>) {
      for await (const piece of pieces) {
        clearTimeout(timer);
        timer = setTimeout(giveUp, SILENCE_MS);
        yield piece;
        receivedBytes += piece.length;
        const percent = Math.min(100, Math.round((receivedBytes / totalBytes) * 100));
        onProgress({ receivedBytes, totalBytes, percent });
      }
    }
    await pipeline(response.body, counted, createWriteStream(file, { flags: begin ? 'a' : 'w' }));
  } finally {
    clearTimeout(timer);
  }
}
