/** Time without progress after which an upload fails. Otherwise, it could block the composer forever. */
const STALLED_AFTER_MS = 60_000;

interface PutOptions {
  address: string;
  file: File;
  contentType: string;
  /** Called with the request when the upload starts, so that the caller can abort the request. */
  onStart: (request: XMLHttpRequest) => void;
  onProgress: (percent: number) => void;
}

/**
 * Uploads a file to the storage. `fetch` can't be used, because it doesn't report the progress. Rejects with a
 * `TypeError` when the connection is lost, as `fetch` does.
 */
export function putFile({ address, file, contentType, onStart, onProgress }: PutOptions): Promise<void> {
  const request = new XMLHttpRequest();
  let stalled: ReturnType<typeof setTimeout> | undefined;
  const waitForProgress = () => {
    clearTimeout(stalled);
    stalled = setTimeout(() => request.abort(), STALLED_AFTER_MS);
  };
  const sent = new Promise<void>((resolve, reject) => {
    request.onload = () => {
      const isStored = request.status >= 200 && request.status < 300;
      if (isStored) resolve();
      else reject(new Error(`presigned PUT failed: ${request.status}`));
    };
    request.onerror = () => reject(new TypeError('presigned PUT network error'));
    request.onabort = () => reject(new Error('presigned PUT aborted'));
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      waitForProgress();
      if (lengthComputable) onProgress(total > 0 ? Math.floor((loaded / total) * 100) : 0);
    };
  });
  request.open('PUT', address);
  request.setRequestHeader('Content-Type', contentType);
  onStart(request);
  waitForProgress();
  request.send(file);
  return sent.finally(() => clearTimeout(stalled));
}
