import { MINUTE_MS } from '../../../common/durations';
import { isDesktopBuild } from '../../foundation/identity/buildKind';

interface FormRequest {
  method: string;
  address: string;
  headers: Record<string, string>;
  form: FormData;
  /**
   * The request is cancelled if no data is transferred for this many milliseconds. The whole upload can take much
   * longer.
   */
  silenceMs: number;
  cancelled?: AbortSignal | null;
}

/** Time limit for uploads from a browser tab, where the app can't see whether data is still being transferred. */
const LONGEST_MS = 30 * MINUTE_MS;

/**
 * Sends a form from a browser tab. Uses `fetch`, because an `XMLHttpRequest` would send the website's cookie, which may
 * belong to another user.
 */
const sendFromTab = ({ method, address, headers, form, cancelled }: FormRequest): Promise<Response> => {
  const signals = [AbortSignal.timeout(LONGEST_MS), ...(cancelled ? [cancelled] : [])];
  return fetch(address, { method, headers, body: form, credentials: 'omit', signal: AbortSignal.any(signals) });
};

/** Works like `fetch`, but cancels an upload that no longer makes progress. `fetch` can't notice that. */
function sendWatched({ method, address, headers, form, silenceMs, cancelled }: FormRequest): Promise<Response> {
  const request = new XMLHttpRequest();
  const abort = () => request.abort();
  let silence: ReturnType<typeof setTimeout> | undefined;
  const moved = () => {
    clearTimeout(silence);
    silence = setTimeout(abort, silenceMs);
  };
  const response = new Promise<Response>((resolve, reject) => {
    cancelled?.throwIfAborted();
    request.onload = () => {
      const received = request.getAllResponseHeaders().trim().split(/\r?\n/).filter(Boolean);
      const named = received.map((line): [string, string] => {
        const end = line.indexOf(':');
        return [line.slice(0, end), line.slice(end + 1).trim()];
      });
      const body = request.response?.byteLength ? request.response : null;
      resolve(new Response(body, { status: request.status, headers: named }));
    };
    request.onerror = () => reject(new TypeError('Failed to fetch'));
    request.onabort = () => reject(cancelled?.reason ?? new Error(`timeout of ${silenceMs}ms exceeded`));
    request.upload.onprogress = moved;
    request.onprogress = moved;
    cancelled?.addEventListener('abort', abort);
    request.open(method, address);
    request.responseType = 'arraybuffer';
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    moved();
    request.send(form);
  });
  return response.finally(() => {
    clearTimeout(silence);
    cancelled?.removeEventListener('abort', abort);
  });
}

export const sendForm = (request: FormRequest): Promise<Response> =>
  isDesktopBuild ? sendWatched(request) : sendFromTab(request);
