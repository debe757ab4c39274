import { inOrder } from '../../foundation/session/inOrder';
import { askWhetherCutOff, isCutOff } from '../../server/connectivity/noteAnswer';

/** So long the next messages wait for files, or for an answer that doesn't come. */
const MOST_WAIT_SECONDS = 10;
/** Late enough for a slow server, and early enough to be told before the next message goes. */
const ASK_AFTER_SECONDS = 4;

export interface Turn {
  /** Resolves once those before it are done. */
  begun: Promise<void>;
  /** Does what the next messages wait for. */
  spend<Answer>(work: () => Promise<Answer>): Promise<Answer>;
  end(): void;
}

/**
 * The turn of a message among those that go to the same chat or thread, from the moment in which it was sent: everybody reads
 * them in the order in which they were written. While the page is cut off, no other message would come further.
 */
export function takeTurn(placeKey: string): Turn {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  // Once its files are there, a message that waits for those before it keeps nobody back itself.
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
  // Nobody may wait for it by then.
  begun.catch(() => {});
  let timer: ReturnType<typeof setInterval> | undefined;
  const stopTimer = () => {
    clearInterval(timer);
    timer = undefined;
  };
  const startTimer = () => {
    let seconds = 0;
    return setInterval(() => {
      // What an outage has swallowed is sent again once its request has run out of time.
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
        // It is sent again soon: what overtook it now would stand before it.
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
