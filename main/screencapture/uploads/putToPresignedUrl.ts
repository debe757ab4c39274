import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type http from 'node:http';
import { hostLog } from '../../hostLog';
import { hostNetwork } from '../../network/hostNetwork';
import { watchTiming } from './watchTiming';

class UploadHttpError extends Error {
  constructor(readonly status: number) {
    super(`presigned PUT failed: ${status}`);
  }
}

class UploadAbortedError extends Error {
  constructor() {
    super('presigned PUT aborted');
  }
}

interface PresignedUpload {
  uploadId: string;
  savedPath: string;
  url: string;
  headers?: Record<string, unknown>;
  signal: AbortSignal;
  onProgress: (loaded: number, total: number) => void;
}

/**
 * Headers that are ignored when a page sets them. The signed URL already permits the upload, and the host sets the
 * connection's headers itself.
 */
const ownHeaders = new Set(['authorization', 'cookie', 'proxy-authorization', 'host', 'content-length']);
/** If one of the server's IP addresses doesn't respond within two seconds, the next one is tried. */
const addressAttempts = { autoSelectFamily: true, autoSelectFamilyAttemptTimeout: 2000 };
/**
 * Milliseconds without any data after which an upload fails, so that it can be retried. A lost connection doesn't
 * always cause an error.
 */
const LONGEST_SILENCE_MS = 120_000;
/** Bytes of a file that are read at once. The progress is reported after each such part. */
const CHUNK_BYTES = 256 * 1024;

function headersOf(given: Record<string, unknown>, size: number): http.OutgoingHttpHeaders {
  const passed = Object.entries(given).filter(
    ([name, value]) => typeof value === 'string' && !ownHeaders.has(name.toLowerCase()),
  );
  return { ...(Object.fromEntries(passed) as Record<string, string>), 'Content-Length': size };
}

/** Uploads a file as a stream, without reading it into memory. */
export async function putToPresignedUrl(upload: PresignedUpload): Promise<{ status: number }> {
  const { uploadId, savedPath, url, headers = {}, signal } = upload;
  if (signal.aborted) throw new UploadAbortedError();
  const { size } = await stat(savedPath);
  if (signal.aborted) throw new UploadAbortedError();
  const wanted = { method: 'PUT', headers: headersOf(headers, size), timeout: LONGEST_SILENCE_MS };
  const request = await hostNetwork
    .request(new URL(url), { ...wanted, ...addressAttempts, searchSignal: signal })
    .catch((error) => {
      throw signal.aborted ? new UploadAbortedError() : error;
    });
  const timing = watchTiming(request);
  try {
    const status = await send(request, upload, size);
    if (status < 200 || status > 299) throw new UploadHttpError(status);
    return { status };
  } finally {
    hostLog.info('[recorder] upload timing', { uploadId, ...timing(size) });
  }
}

function send(request: http.ClientRequest, { savedPath, signal, onProgress }: PresignedUpload, size: number) {
  return new Promise<number>((resolve, reject) => {
    // If the file grows during the upload, only its first `size` bytes are sent.
    const file = size > 0 ? createReadStream(savedPath, { end: size - 1, highWaterMark: CHUNK_BYTES }) : null;
    let status = 0;
    let loaded = 0;
    const end = () => {
      signal.removeEventListener('abort', abort);
      file?.destroy();
    };
    const settle = () => {
      end();
      // If the server responds before the whole file is sent, the rest of it isn't needed.
      if (!request.writableFinished) request.destroy();
      resolve(status);
    };
    const fail = (error: Error) => {
      end();
      request.destroy();
      if (signal.aborted) reject(new UploadAbortedError());
      // A server that rejects an upload may also close the connection. Its error response is more useful than the
      // connection error.
      else if (status >= 300) resolve(status);
      else reject(error);
    };
    const abort = () => fail(new UploadAbortedError());
    signal.addEventListener('abort', abort);
    request.on('error', fail);
    request.on('timeout', () => fail(new Error('presigned PUT timed out')));
    request.on('response', (response) => {
      status = response.statusCode ?? 0;
      response.on('error', fail);
      response.on('end', settle);
      response.resume();
    });
    if (!file) {
      request.end();
      return;
    }
    file.on('error', fail);
    file.on('data', (chunk) => {
      loaded += chunk.length;
      onProgress(loaded, size);
    });
    file.on('end', () => {
      // If the file has become shorter, the server would wait forever for the missing bytes, so the upload fails.
      if (loaded < size) fail(new Error('the file became shorter during its upload'));
    });
    file.pipe(request);
  });
}
