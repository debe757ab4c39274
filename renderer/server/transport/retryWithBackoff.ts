import { lateBound } from '../../foundation/lateBound';
import { selectIsReachable } from '../../foundation/session/useIsReachable';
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

/** Waits for `delayMs`, but not longer than until an outage is over. */
function pause(delayMs: number): Promise<void> {
  const store = lateBound.getStore();
  let wasReachable = selectIsReachable(store.getState());
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      stopWatching();
      resolve();
    };
    const timer = setTimeout(end, delayMs);
    const stopWatching = store.subscribe(() => {
      const isReachable = selectIsReachable(store.getState());
      if (isReachable && !wasReachable) end();
      wasReachable = isReachable;
    });
  });
}

/**
 * Calls `attempt` again after each of the `delays` until it succeeds. A delay ends early when an outage is over.
 * Resolves to undefined when all attempts have failed. If the server asks the app to wait, resolves to undefined at
 * once, and calls `reprobe` after the requested time.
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
      await pause(delay);
    }
  }
  return undefined;
}
