import { fateOf } from './fateOf';

/**
 * Sends a change once. When there is no answer the server may have made it all the same, and nobody must be told that it
 * failed: `find` then looks, and gives what stands for the answer, or null.
 */
export async function sendOrFind<Answer>(
  send: () => Promise<Answer>,
  find: () => Promise<Answer | null>,
): Promise<Answer> {
  try {
    return await send();
  } catch (failure) {
    const found = fateOf(failure) === 'unknown' ? await find().catch(() => null) : null;
    if (found === null) throw failure;
    return found;
  }
}
