import { currentDomain } from '../../foundation/addresses';
import { urlScheme } from '../../foundation/identity/appIdentity';
import { log } from '../../foundation/log/log';
import { nextRequestNumber, type RequestNumber } from '../../foundation/session/ChangeLog';
import { inOrder } from '../../foundation/session/inOrder';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Token } from '../../server/chatService/serviceAnswers';
import { aiNotepadV1 } from '../../server/endpoints/aiNotepadV1';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { type Method, sendRequest } from '../../server/sendRequest';
import { AiNotepadApiError } from './AiNotepadApiError';
import { isNotepadFixtureMode } from './fixtures/isNotepadFixtureMode';
import { newIdempotencyKey } from './newIdempotencyKey';
import { toNotepadApiError } from './toNotepadApiError';

export { buildQuery as queryText } from '../../server/chatService/serviceAnswers';
export type { Token };

/**
 * For changes that may be sent more than once. The server executes only the first request with the same idempotency
 * key.
 */
export interface Repeatable {
  idempotencyKey?: string;
}

export const usableKey = (key?: string): string => (key?.trim() ? key : newIdempotencyKey());

export const idempotencyHeaders = (key?: string): Record<string, string> => ({ 'Idempotency-Key': usableKey(key) });

/**
 * Returns the full URL, for requests that are sent without `sendRequest`. Undefined until the company's domain is
 * known.
 */
export function notepadAddress(path: string): string | undefined {
  const domain = currentDomain();
  return domain ? `${urlScheme}://${domain}${path}` : undefined;
}

/**
 * Sequence number that shows when this page's last request to change a note has ended. Keyed by note ID, `NOTEBOOKS`,
 * or `ANY_NOTE` for other URLs, such as those of action items.
 */
const writtenAt = new Map<string, RequestNumber>();
atSessionEnd(() => writtenAt.clear());
const ANY_NOTE = '';
const NOTEBOOKS = 'notebooks';
const noteOf = (path: string): string =>
  path.startsWith(aiNotepadV1.notebooks) ? NOTEBOOKS : (/\/meetings\/(\d+)/.exec(path)?.[1] ?? ANY_NOTE);

/**
 * Sends a GET request. If this page changes the note or a notebook meanwhile, sends the request again, because the
 * response may not contain the change yet. Rejects while the server is down.
 */
export async function read(token: Token, path: string, quiet404 = false): Promise<unknown> {
  const note = noteOf(path);
  for (;;) {
    const asked = nextRequestNumber();
    const options = { preserveHttpStatus: true, quiet404 };
    const response = requireResponse(await sendRequest(token, 'GET', path, options));
    const changes = note === NOTEBOOKS ? [NOTEBOOKS] : [note, NOTEBOOKS, ANY_NOTE];
    const isOvertaken = changes.some((key) => (writtenAt.get(key) ?? 0) > asked);
    if (note === ANY_NOTE || !isOvertaken) return response;
  }
}

interface Write {
  body?: object;
  headers?: Record<string, string>;
}

/** Sends a change. Returns null when the response is empty, and rejects when there is no response. */
export async function write(
  token: Token,
  method: Exclude<Method, 'GET'>,
  path: string,
  request: Write = {},
): Promise<unknown> {
  const response = await sendRequest(token, method, path, request).finally(() => {
    // Creating a note changes no other note, so notes that are being loaded aren't requested again.
    if (path !== aiNotepadV1.meetings) writtenAt.set(noteOf(path), nextRequestNumber());
  });
  if (response === undefined) throw new AiNotepadApiError('unknown_error', 'the server did not answer');
  return response === '' ? null : response;
}

/**
 * Sends a change, and repeats it if the response is lost. Only for changes that can safely be sent twice. Changes to
 * the same URL are sent in order.
 */
export const writeUntilKnown: typeof write = (token, method, path, request) =>
  inOrder(path, async () => {
    const send = () => write(token, method, path, request);
    return (await repeatUntilKnown({ tag: '[aiNotepad/write]', send, isDeletion: method === 'DELETE' })) ?? null;
  });

type Operation<Given extends unknown[], Result> = (token: Token, ...given: Given) => Promise<Result>;

/** Creates a function that sends a request, or returns sample data in fixture mode. Errors are passed on unchanged. */
export function rawOperation<Given extends unknown[], Result>(
  name: string,
  run: Operation<Given, Result>,
): Operation<Given, Result> {
  return async (token, ...given) => {
    if (isNotepadFixtureMode()) {
      const { fixtureResponses } = await import('./fixtures/fixtureResponses');
      const respond = fixtureResponses[name];
      if (respond) return (respond as (...given: Given) => Result)(...given);
    }
    return run(token, ...given);
  };
}

/** Like `rawOperation`, but converts all errors to an `AiNotepadApiError`. */
export function operation<Given extends unknown[], Result>(
  name: string,
  run: Operation<Given, Result>,
): Operation<Given, Result> {
  return rawOperation(name, async (token, ...given) => {
    try {
      return await run(token, ...given);
    } catch (failure) {
      throw toNotepadApiError(failure, name);
    }
  });
}

/** Like `rawOperation`, but logs errors and returns undefined. */
export function quietOperation<Given extends unknown[], Result>(
  name: string,
  run: Operation<Given, Result>,
): Operation<Given, Result | undefined> {
  return rawOperation<Given, Result | undefined>(name, async (token, ...given) => {
    try {
      return await run(token, ...given);
    } catch (failure) {
      log.warn(`[aiNotepadService/${name}]`, 'request failed', failure);
      return undefined;
    }
  });
}
