import { fateOf } from './fateOf';

/**
 * Sends a change once. If that fails, `find` checks whether the server applied the change anyway, and returns a
 * replacement for the response, or null. This is also done when the server rejects the change: after a broken
 * connection, the browser itself repeats the request, and the server rejects the duplicate.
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
