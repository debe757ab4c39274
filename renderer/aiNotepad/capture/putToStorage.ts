/*
 * Sends a file to a storage URL with a PUT request and reports the progress. The caller gets a
 * promise for the outcome and a function that aborts the request, which rejects the promise if the
 * transfer is still running.
 */
import type { AudioUploadTicket } from '../records/transferRecords';

interface Transfer {
  done: Promise<void>;
  abort: () => void;
}

export function putToStorage(
  { url, headers }: Pick<AudioUploadTicket['upload'], 'url' | 'headers'>,
  file: Blob,
  onProgress: (progress: { loaded: number; total: number }) => void,
): Transfer {
  // Not `fetch`, because it can't report upload progress.
  const request = new XMLHttpRequest();
  const done = new Promise<void>((resolve, reject) => {
    const fail = (reason: string) => () => reject(new Error(reason));
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable) onProgress({ loaded, total });
    };
    // Also runs for error responses such as 403, so the status decides.
    request.onload = () => {
      const isStored = request.status >= 200 && request.status < 300;
      if (isStored) resolve();
      else fail(`presigned PUT failed: ${request.status}`)();
    };
    request.onerror = fail('presigned PUT network error');
    request.onabort = fail('presigned PUT aborted');
    request.open('PUT', url);
    // Headers can be set only between `open` and `send`.
    for (const [name, value] of Object.entries(headers ?? {})) request.setRequestHeader(name, value);
    request.send(file);
  });
  return { done, abort: () => request.abort() };
}
