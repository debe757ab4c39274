import { inOrder } from '../../foundation/session/inOrder';
import { askWhetherCutOff, isCutOff } from '../../server/connectivity/noteResponse';

/** Longest time for which a message holds the next ones back while its files upload or its response is missing. */
const MOST_WAIT_SECONDS = 10;
/**
 * If the next messages have waited this long for an earlier one, the app checks the connection. A slow server has
 * usually responded by then, and the result of the check is known before the next message is sent.
 */
const ASK_AFTER_SECONDS = 4;

export interface Turn {
  /** Resolves when no earlier message holds this one back any more. */
  begun: Promise<void>;
  /** Runs an upload or request that the next messages must wait for. */
  spend<Result>(work: () => Promise<Result>): Promise<Result>;
  end(): void;
}

/**
 * Queues a message behind earlier ones to the same chat or thread, so that they arrive in the order in which they were
 * written. While the connection is lost, the next messages wait without a time limit.
 */
export function takeTurn(placeKey: string): Turn {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  // True while `spend` runs. Between its upload and its request, a message may wait for earlier messages. This time
  // doesn't count towards `MOST_WAIT_SECONDS`.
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
      // Without a connection, the request will time out and be retried. The next messages must not overtake it.
      if (isCutOff()) return stopTimer();
      if (!isBusy && !hasBegun) return;
      seconds += 1;
      if (seconds === ASK_AFTER_SECONDS) void askWhetherCutOff();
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
        // The failed request will be retried soon. If the next messages were sent now, they would arrive before this
        // one.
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
