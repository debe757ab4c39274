import { withoutStackedMarks } from '../../foundation/text/withoutStackedMarks';
import { sendForm } from './sendForm';

/** A response of any status. Its body is parsed if it is JSON. */
export interface HttpResponse {
  status: number;
  headers?: Headers;
  data: unknown;
}

/** Thrown for a response with a status outside 2xx. */
export class HttpFailure extends Error {
  constructor(readonly response: HttpResponse) {
    super(`Request failed with status code ${response.status}`);
  }
}

export type Cancellation = AbortSignal | { signal: AbortSignal } | null | undefined;

interface HttpRequest {
  method: string;
  address: string;
  headers: Record<string, string>;
  body?: unknown;
  /**
   * Milliseconds for the whole request. For a form, limits only each pause in the transfer, and is ignored in the
   * browser build.
   */
  timeoutMs: number;
  cancel?: Cancellation;
}

/**
 * True for requests about notes. `withoutStackedMarks` must not change a note, because the changed text would later be
 * saved on the server.
 */
const isNote = (address: string) => address.includes('/ai_notepad/');

/**
 * Matches nine `\u` escapes in a row, which may be accents stacked on a letter. `withoutStackedMarks` doesn't recognise
 * escaped accents, so they are decoded first.
 */
const ESCAPED_LETTERS = /(?:\\u[\da-f]{4}){9}/i;

function parseBody(text: string, address: string): unknown {
  try {
    if (!text || isNote(address)) return text && JSON.parse(text);
    const written = ESCAPED_LETTERS.test(text) ? JSON.stringify(JSON.parse(text)) : text;
    return JSON.parse(withoutStackedMarks(written));
  } catch {
    return text;
  }
}

/**
 * True for requests that the browser completes even if the user closes the window. Only requests that change something
 * need this, and the browser allows it only for small ones.
 */
const outlivesPage = (method: string, body = '') => method !== 'GET' && body.length < 1000;

export async function sendHttp({
  method,
  address,
  headers,
  body,
  timeoutMs,
  cancel,
}: HttpRequest): Promise<HttpResponse> {
  const cancelled = cancel && ('signal' in cancel ? cancel.signal : cancel);
  const read = async (received: Response): Promise<HttpResponse> => {
    const response = {
      status: received.status,
      headers: received.headers,
      data: parseBody(await received.text(), address),
    };
    if (!received.ok) throw new HttpFailure(response);
    return response;
  };
  if (body instanceof FormData) {
    return read(await sendForm({ method, address, headers, form: body, silenceMs: timeoutMs, cancelled }));
  }
  const timeout = AbortSignal.timeout(timeoutMs);
  const content = body === undefined ? undefined : JSON.stringify(body);
  try {
    return await read(
      await fetch(address, {
        method,
        headers,
        credentials: 'omit',
        signal: cancelled ? AbortSignal.any([timeout, cancelled]) : timeout,
        ...(content !== undefined && { body: content }),
        ...(outlivesPage(method, content) && { keepalive: true }),
      }),
    );
  } catch (failure) {
    if (timeout.aborted && !cancelled?.aborted)
      throw new Error(`timeout of ${timeoutMs}ms exceeded`, { cause: failure });
    throw failure;
  }
}
