import { outcomeOfChange } from './outcomeOfChange';

/**
 * Sends a change once. If this fails, `find` checks whether the server has applied the change anyway. This can happen
 * even after a rejection: the browser may send a request twice by itself, and the server then rejects the duplicate.
 */
export async function sendOrFind<Result>(
  send: () => Promise<Result>,
  find: () => Promise<Result | null>,
): Promise<Result> {
  try {
    return await send();
  } catch (failure) {
    const found = outcomeOfChange(failure) === 'later' ? null : await find().catch(() => null);
    if (found === null) throw failure;
    return found;
  }
}
