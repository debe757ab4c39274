/** Without a sign of progress for so long, an upload has failed: it would keep the composer busy for ever. */
const STALLED_AFTER_MS = 60_000;

interface PutOptions {
  address: string;
  file: File;
  contentType: string;
  /** Gets the request, which can be aborted. */
  onStart: (request: XMLHttpRequest) => void;
  onProgress: (percent: number) => void;
}

/** Puts a file where the storage wants it. `fetch` tells nothing of how far an upload is. */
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
    request.onerror = () => reject(new Error('presigned PUT network error'));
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
