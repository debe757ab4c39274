import { sleep } from '../../foundation/utils/timing';
import { retryAfterMsOf } from './rateLimit';

export const DEFAULT_RETRY_DELAYS: readonly number[] = [2000, 8000, 20_000];

interface Retry<Result> {
  attempt: () => Promise<Result>;
  delays?: readonly number[];
  /** Called before every attempt. If it returns false, the retries end without an error. */
  stillWanted?: () => boolean;
  onFailure?: (failure: unknown, attemptNumber: number) => void;
  /** Called when the waiting time that the server has asked for is over, so that the caller can start new attempts. */
  reprobe?: () => void;
}

/**
 * Calls `attempt` again after each of the `delays` until it succeeds. Resolves to undefined when all attempts have
 * failed. If the server asks the app to wait, resolves to undefined at once, and calls `reprobe` after the requested
 * time.
 */
export async function retryWithBackoff<Result>(retry: Retry<Result>): Promise<Result | undefined> {
  const { attempt, delays = DEFAULT_RETRY_DELAYS, stillWanted = () => true, onFailure, reprobe } = retry;
  for (let number = 0; stillWanted(); number++) {
    try {
      return await attempt();
    } catch (failure) {
      onFailure?.(failure, number);
      const delay = delays[number];
      const asked = retryAfterMsOf(failure);
      if (asked !== null) {
        setTimeout(() => stillWanted() && reprobe?.(), Math.max(asked, delay ?? 0));
        return undefined;
      }
      if (delay === undefined) return undefined;
      await sleep(delay);
    }
  }
  return undefined;
}
