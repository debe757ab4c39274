import { inOrder } from '../../foundation/session/inOrder';
import { askWhetherCutOff, isCutOff } from '../../server/connectivity/noteAnswer';

/** Longest time for which a message holds the next ones back while its files upload or its response is missing. */
const MOST_WAIT_SECONDS = 10;
/**
 * Time after which the connection is checked if a message still holds the next ones back. A slow server has usually
 * responded by then, and the result of the check is known before the next message is sent.
 */
const ASK_AFTER_SECONDS = 4;

export interface Turn {
  /** Resolves when all earlier messages are done. */
  begun: Promise<void>;
  /** Runs an upload or request that the next messages must wait for. */
  spend<Answer>(work: () => Promise<Answer>): Promise<Answer>;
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
  // True while `spend` runs. After its files are uploaded, a message may still wait for earlier ones. That time doesn't
  // count towards the limit.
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
        // The request will be retried soon. If the next messages were sent now, they would arrive first.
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
