interface FormRequest {
  method: string;
  address: string;
  headers: Record<string, string>;
  form: FormData;
  /** How long nothing may go out or come in: a film on a slow line takes as long as it takes. */
  silenceMs: number;
  cancelled?: AbortSignal | null;
}

/** As `fetch`, which tells nothing of how far a body has gone out. */
export function sendForm({ method, address, headers, form, silenceMs, cancelled }: FormRequest): Promise<Response> {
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
