import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { pauseInSession } from '../../foundation/session/sessionLife';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { describeFailure } from '../chatAdapters/failures';
import { isMissing } from '../isNotGiven';
import { retryAfterMsOf } from '../transport/rateLimit';
import { fateOf, isRefused } from './fateOf';

const MOST_TRIES = 5;
const LONGEST_WAIT_MS = 30_000;
const LOOK_MS = 250;

/** How long to wait before a request that has failed so often is sent again. */
export const retryWaitMs = (failure: unknown, failures: number): number =>
  retryAfterMsOf(failure) ?? Math.min(retryDelaySeconds(failures) * 1000, LONGEST_WAIT_MS);

const waitAfter = (failure: unknown, failures: number) => pauseInSession(retryWaitMs(failure, failures));

/** Asks until there is an answer; only a refusal is let out. */
export async function untilAnswered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  for (let failures = 1; ; failures += 1) {
    try {
      return await ask();
    } catch (failure) {
      if (isRefused(failure)) throw failure;
      await waitAfter(failure, failures);
    }
  }
}

interface Sending<Answer> {
  tag: string;
  send: () => Promise<Answer>;
  /** Asks the server whether it has the change. */
  isTaken: () => Promise<boolean>;
}

/**
 * Sends a change until it is known what has become of it. Without an answer the server may have it all the same: it is
 * looked up, and sent again when it isn't there. What is changed while the server is marked down waits for its return, as
 * without a network. Rejects when the server refuses. Gives nothing when only the answer was lost.
 */
export async function sendUntilKnown<Answer>({ tag, send, isTaken }: Sending<Answer>): Promise<Answer | undefined> {
  for (let tries = 1; ; tries += 1) {
    while (KV.isServerDown) await pauseInSession(LOOK_MS);
    try {
      return await send();
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (isRefused(failure) || tries === MOST_TRIES) throw failure;
      await waitAfter(failure, tries);
      if (fateOf(failure) === 'unknown' && (await untilAnswered(isTaken))) return undefined;
    }
  }
}

/** So long a person waits at most to be told that there was no answer: they may be held in a dialog. */
const PATIENCE_MS = 10_000;

interface Repeated<Answer> extends Pick<Sending<Answer>, 'tag' | 'send'> {
  /** The server knows nothing any more of what an earlier try has deleted. */
  isDeletion?: boolean;
}

/** Sends a change that may be made twice: without an answer it is sent again, and needs no look. */
export function repeatUntilKnown<Answer>(repeated: Repeated<Answer> & { isDeletion?: false }): Promise<Answer>;
export function repeatUntilKnown<Answer>(repeated: Repeated<Answer>): Promise<Answer | undefined>;
export async function repeatUntilKnown<Answer>({ tag, send, isDeletion = false }: Repeated<Answer>) {
  const begunAt = Date.now();
  for (let tries = 1; ; tries += 1) {
    try {
      return await send();
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (isDeletion && isMissing(failure) && tries > 1) return undefined;
      const isTooLong = Date.now() - begunAt + (retryAfterMsOf(failure) ?? 0) > PATIENCE_MS;
      if (KV.isServerDown || isRefused(failure) || isTooLong) throw failure;
      await waitAfter(failure, tries);
    }
  }
}
