import { withoutStackedMarks } from '../../foundation/text/withoutStackedMarks';
import { sendForm } from './sendForm';

/** An answer of any status, with its body parsed where it is JSON. */
export interface HttpAnswer {
  status: number;
  headers?: Headers;
  data: unknown;
}

/** An answer outside 2xx. */
export class HttpFailure extends Error {
  constructor(readonly response: HttpAnswer) {
    super(`Request failed with status code ${response.status}`);
  }
}

/** Callers hand over whichever half of an abort controller they hold. */
export type Cancellation = AbortSignal | { signal: AbortSignal } | null | undefined;

interface HttpRequest {
  method: string;
  address: string;
  headers: Record<string, string>;
  body?: unknown;
  /** Of the whole request; for a form, of any silence in it. */
  timeoutMs: number;
  cancel?: Cancellation;
}

/** A note is saved as it was read, so that its text comes in whole. */
const isNote = (address: string) => address.includes('/ai_notepad/');

/** Some servers write their accents in this way: they are seen as such only once they have been read. */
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

/** A short change that the person makes right before the window closes still goes out. The engine allows few bytes of that. */
const outlivesPage = (method: string, body = '') => method !== 'GET' && body.length < 1000;

export async function sendHttp({
  method,
  address,
  headers,
  body,
  timeoutMs,
  cancel,
}: HttpRequest): Promise<HttpAnswer> {
  const cancelled = cancel && ('signal' in cancel ? cancel.signal : cancel);
  const read = async (answer: Response): Promise<HttpAnswer> => {
    const response = { status: answer.status, headers: answer.headers, data: parseBody(await answer.text(), address) };
    if (!answer.ok) throw new HttpFailure(response);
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
