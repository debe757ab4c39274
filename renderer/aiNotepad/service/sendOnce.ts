import { atSessionEnd } from '../../foundation/session/sessionLife';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { newIdempotencyKey } from './newIdempotencyKey';

/** Idempotency keys of requests that may or may not have reached the server. */
const undecided = new Map<string, string>();
atSessionEnd(() => undecided.clear());

/**
 * Sends a request that must be executed only once. If its response was lost and the user tries again, the same request
 * has the same key, and the server doesn't execute it again.
 */
export async function sendOnce<Result>(
  wanted: readonly unknown[],
  send: (idempotencyKey: string) => Promise<Result>,
): Promise<Result> {
  const name = JSON.stringify(wanted);
  const key = undecided.get(name) ?? newIdempotencyKey();
  undecided.set(name, key);
  try {
    const response = await send(key);
    undecided.delete(name);
    return response;
  } catch (failure) {
    if (isRefused(failure)) undecided.delete(name);
    throw failure;
  }
}
