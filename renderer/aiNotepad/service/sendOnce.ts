import { atSessionEnd } from '../../foundation/session/sessionLife';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { newIdempotencyKey } from './newIdempotencyKey';

/** The keys of requests of which nobody knows whether they arrived. */
const undecided = new Map<string, string>();
atSessionEnd(() => undecided.clear());

/**
 * Sends what must not happen twice. After a lost answer the person presses again: as long as they want the very same, the
 * request has the same key, and the server does it once.
 */
export async function sendOnce<Answer>(
  wanted: readonly unknown[],
  send: (idempotencyKey: string) => Promise<Answer>,
): Promise<Answer> {
  const name = JSON.stringify(wanted);
  const key = undecided.get(name) ?? newIdempotencyKey();
  undecided.set(name, key);
  try {
    const answer = await send(key);
    undecided.delete(name);
    return answer;
  } catch (failure) {
    if (isRefused(failure)) undecided.delete(name);
    throw failure;
  }
}
