import { fateOf } from './fateOf';

/**
 * Sends a change once. If that fails, `find` returns the result of the change from the server, or null if there is
 * none. Even a rejected change may have been applied: after a broken connection, the browser repeats the request by
 * itself, and the server rejects the duplicate.
 */
export async function sendOrFind<Result>(
  send: () => Promise<Result>,
  find: () => Promise<Result | null>,
): Promise<Result> {
  try {
    return await send();
  } catch (failure) {
    const found = fateOf(failure) === 'later' ? null : await find().catch(() => null);
    if (found === null) throw failure;
    return found;
  }
}
