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

/** Callers may pass an abort controller or its signal. */
export type Cancellation = AbortSignal | { signal: AbortSignal } | null | undefined;

interface HttpRequest {
  method: string;
  address: string;
  headers: Record<string, string>;
  body?: unknown;
  /** Milliseconds. Limits the whole request or, for a form, only a pause in the transfer. */
  timeoutMs: number;
  cancel?: Cancellation;
}

/** True for notes. They are saved again after reading, so their text must not be changed here. */
const isNote = (address: string) => address.includes('/ai_notepad/');

/**
 * Finds nine or more letters in a row that the server has written as `\u` escapes. They may be stacked accents. Such a
 * response is parsed first, because `withoutStackedMarks` doesn't recognise escaped letters.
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
 * True for small requests that change something. The browser completes them even if the user closes the window right
 * afterwards. It allows this only for small requests.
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
