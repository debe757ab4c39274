import { MINUTE_MS } from '../../../common/durations';
import { isDesktopBuild } from '../../foundation/identity/buildKind';

interface FormRequest {
  method: string;
  address: string;
  headers: Record<string, string>;
  form: FormData;
  /** How long nothing may go out or come in: a film on a slow line takes as long as it takes. */
  silenceMs: number;
  cancelled?: AbortSignal | null;
}

/** Where nobody can tell whether anything still moves. */
const LONGEST_MS = 30 * MINUTE_MS;

/** In a tab the request below would take the site's cookie along, and that may be somebody else's. */
const sendFromTab = ({ method, address, headers, form, cancelled }: FormRequest): Promise<Response> => {
  const signals = [AbortSignal.timeout(LONGEST_MS), ...(cancelled ? [cancelled] : [])];
  return fetch(address, { method, headers, body: form, credentials: 'omit', signal: AbortSignal.any(signals) });
};

/** As `fetch`, which tells nothing of how far a body has gone out. */
function sendWatched({ method, address, headers, form, silenceMs, cancelled }: FormRequest): Promise<Response> {
  const request = new XMLHttpRequest();
  const abort = () => request.abort();
  let silence: ReturnType<typeof setTimeout> | undefined;
  const moved = () => {
    clearTimeout(silence);
    silence = setTimeout(abort, silenceMs);
  };
  const answered = new Promise<Response>((resolve, reject) => {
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
  return answered.finally(() => {
    clearTimeout(silence);
    cancelled?.removeEventListener('abort', abort);
  });
}

export const sendForm = (request: FormRequest): Promise<Response> =>
  isDesktopBuild ? sendWatched(request) : sendFromTab(request);
