import { currentDomain } from '../../foundation/addresses';
import { urlScheme } from '../../foundation/identity/appIdentity';
import { log } from '../../foundation/log/log';
import { type Asked, askedNow } from '../../foundation/session/ChangeLog';
import { inOrder } from '../../foundation/session/inOrder';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { answered } from '../../server/answered';
import type { Token } from '../../server/chatService/serviceAnswers';
import { repeatUntilKnown } from '../../server/lostAnswers/sendUntilKnown';
import { type Method, sendRequest } from '../../server/sendRequest';
import { AiNotepadApiError } from './AiNotepadApiError';
import { isNotepadFixtureMode } from './fixtures/isNotepadFixtureMode';
import { newIdempotencyKey } from './newIdempotencyKey';
import { toNotepadApiError } from './toNotepadApiError';

export { buildQuery as queryText } from '../../server/chatService/serviceAnswers';
export type { Token };

/** For a write that the caller may send again: the same key has no second effect. */
export interface Repeatable {
  idempotencyKey?: string;
}

export const usableKey = (key?: string): string => (key?.trim() ? key : newIdempotencyKey());

export const idempotencyHeaders = (key?: string): Record<string, string> => ({ 'Idempotency-Key': usableKey(key) });

/** The whole address, for what doesn't go through the request layer; nothing before a tenant is known. */
export function notepadAddress(path: string): string | undefined {
  const domain = currentDomain();
  return domain ? `${urlScheme}://${domain}${path}` : undefined;
}

/** When something of a note was last written here, by its id. The addresses of single action items name no note. */
const writtenAt = new Map<string, Asked>();
atSessionEnd(() => writtenAt.clear());
const ANY_NOTE = '';
const noteOf = (path: string): string => /\/meetings\/(\d+)/.exec(path)?.[1] ?? ANY_NOTE;

/**
 * An answer about a note that a change made here has overtaken doesn't know of it, and would take it off the screen: the
 * note is read once more. While the server is down it rejects.
 */
export async function read(token: Token, path: string, quiet404 = false): Promise<unknown> {
  const note = noteOf(path);
  for (;;) {
    const asked = askedNow();
    const options = { preserveHttpStatus: true, quiet404 };
    const answer = answered(await sendRequest(token, 'GET', path, options));
    const isOvertaken = [note, ANY_NOTE].some((key) => (writtenAt.get(key) ?? 0) > asked);
    if (note === ANY_NOTE || !isOvertaken) return answer;
  }
}

interface Write {
  body?: object;
  headers?: Record<string, string>;
}

/**
 * A write that resolves has been done; the answer is null when the server had nothing to say of it. Nothing at all means
 * that nothing was sent.
 */
export async function write(
  token: Token,
  method: Exclude<Method, 'GET'>,
  path: string,
  request: Write = {},
): Promise<unknown> {
  const answer = await sendRequest(token, method, path, request).finally(() => writtenAt.set(noteOf(path), askedNow()));
  if (answer === undefined) throw new AiNotepadApiError('unknown_error', 'the server did not answer');
  return answer === '' ? null : answer;
}

/**
 * A write that may be made twice. When only its answer was lost, whoever waits for it must not be told that it failed: it
 * is sent again, and changes of one thing keep their order.
 */
export const writeUntilKnown: typeof write = (token, method, path, request) =>
  inOrder(path, async () => {
    const send = () => write(token, method, path, request);
    return (await repeatUntilKnown({ tag: '[aiNotepad/write]', send, isDeletion: method === 'DELETE' })) ?? null;
  });

type Operation<Given extends unknown[], Result> = (token: Token, ...given: Given) => Promise<Result>;

/** Lets samples answer while the fixture mode is on. Its failures pass as they come. */
export function rawOperation<Given extends unknown[], Result>(
  name: string,
  run: Operation<Given, Result>,
): Operation<Given, Result> {
  return async (token, ...given) => {
    if (isNotepadFixtureMode()) {
      const { fixtureAnswers } = await import('./fixtures/fixtureAnswers');
      const answer = fixtureAnswers[name];
      if (answer) return (answer as (...given: Given) => Result)(...given);
    }
    return run(token, ...given);
  };
}

/** An operation of the notepad's service: whatever goes wrong in it becomes an `AiNotepadApiError`. */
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

/** For what may fail unseen: the failure is logged, and nothing given. */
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
