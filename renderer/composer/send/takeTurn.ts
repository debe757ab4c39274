import { inOrder } from '../../foundation/session/inOrder';
import { checkServerReachable, isServerUnreachable } from '../../server/connectivity/noteResponse';

/** Maximum time for which the next messages wait for a slow upload or response. */
const MOST_WAIT_SECONDS = 10;
/**
 * Time after which the app checks whether the connection is lost. If it is, the next messages wait without a time
 * limit.
 */
const ASK_AFTER_SECONDS = 4;

export interface Turn {
  /** Resolves when this message no longer has to wait for earlier ones. */
  begun: Promise<void>;
  /** Runs an upload or request that the next messages must wait for. */
  spend<Result>(work: () => Promise<Result>): Promise<Result>;
  end(): void;
}

/**
 * Queues a message behind earlier ones to the same chat or thread, so that they arrive in the right order. A slow
 * message delays the next one by at most `MOST_WAIT_SECONDS`, unless a request fails or the connection is lost.
 */
export function takeTurn(placeKey: string): Turn {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  // True during an upload or request. The time limit doesn't run while the message only waits for earlier ones.
  let isBusy = false;
  let hasBegun = false;
  const begun = new Promise<void>((begin, refuse) => {
    const wait = () => {
      hasBegun = true;
      begin();
      return ended;
    };
    inOrder(`messages of ${placeKey}`, wait).catch(refuse);
  });
  // Avoids an unhandled rejection when nothing waits for `begun` any more.
  begun.catch(() => {});
  let timer: ReturnType<typeof setInterval> | undefined;
  const stopTimer = () => {
    clearInterval(timer);
    timer = undefined;
  };
  const startTimer = () => {
    let seconds = 0;
    return setInterval(() => {
      // If the connection is lost, the next messages wait for this one without a time limit, to keep the order.
      if (isServerUnreachable()) return stopTimer();
      if (!isBusy && !hasBegun) return;
      seconds += 1;
      if (seconds === ASK_AFTER_SECONDS) void checkServerReachable();
      if (seconds < MOST_WAIT_SECONDS) return;
      stopTimer();
      end();
    }, 1000);
  };
  return {
    begun,
    async spend(work) {
      timer ??= startTimer();
      isBusy = true;
      try {
        return await work();
      } catch (failure) {
        // After a failed request, the next messages wait for the retry without a time limit, to keep the order.
        stopTimer();
        throw failure;
      } finally {
        isBusy = false;
      }
    },
    end() {
      stopTimer();
      end();
    },
  };
}
