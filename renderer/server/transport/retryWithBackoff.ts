import { lateBound } from '../../foundation/lateBound';
import { selectIsReachable } from '../../foundation/session/useIsReachable';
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

/** Waits for `delayMs`, but not longer than until an outage is over. Resolves to true when the outage ended first. */
function pause(delayMs: number): Promise<boolean> {
  const store = lateBound.getStore();
  let wasReachable = selectIsReachable(store.getState());
  return new Promise((resolve) => {
    const end = (isEarly: boolean) => {
      clearTimeout(timer);
      stopWatching();
      resolve(isEarly);
    };
    const timer = setTimeout(() => end(false), delayMs);
    const stopWatching = store.subscribe(() => {
      const isReachable = selectIsReachable(store.getState());
      if (isReachable && !wasReachable) end(true);
      wasReachable = isReachable;
    });
  });
}

/**
 * Calls `attempt` again after each of the `delays` until it succeeds. One delay can end early, when an outage is over.
 * Resolves to undefined when all attempts have failed. If the server asks the app to wait, resolves to undefined at
 * once, and calls `reprobe` after the requested time.
 */
export async function retryWithBackoff<Result>(retry: Retry<Result>): Promise<Result | undefined> {
  const { attempt, delays = DEFAULT_RETRY_DELAYS, stillWanted = () => true, onFailure, reprobe } = retry;
  let hasEndedEarly = false;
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
      // If only this request fails, the server counts as failing and as working in turn. All attempts would then be over
      // within seconds.
      if (hasEndedEarly) await sleep(delay);
      else hasEndedEarly = await pause(delay);
    }
  }
  return undefined;
}
