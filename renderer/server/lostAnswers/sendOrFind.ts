import { fateOf } from './fateOf';

/**
 * Sends a change once. When there is no answer the server may have made it all the same, and nobody must be told that it
 * failed: `find` then looks, and gives what stands for the answer, or null. So with a refusal: when a connection breaks, the
 * browser itself sends a request again, and the server refuses what it has made a moment ago.
 */
export async function sendOrFind<Answer>(
  send: () => Promise<Answer>,
  find: () => Promise<Answer | null>,
): Promise<Answer> {
  try {
    return await send();
  } catch (failure) {
    const found = fateOf(failure) === 'later' ? null : await find().catch(() => null);
    if (found === null) throw failure;
    return found;
  }
}
