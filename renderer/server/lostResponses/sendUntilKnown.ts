import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { atSessionEnd, sessionPauses } from '../../foundation/session/sessionLife';
import { retryDelaySeconds, sleep } from '../../foundation/utils/timing';
import { describeFailure } from '../chatAdapters/failures';
import { isPayload } from '../chatAdapters/valueRules';
import { isServerUnreachable } from '../connectivity/noteResponse';
import { isMissing } from '../isMissingOrForbidden';
import { retryAfterMsOf } from '../transport/rateLimit';
import { isRefused, outcomeOfChange } from './outcomeOfChange';
import { type SleepWatch, sleepError, watchSleep } from './watchSleep';

const MOST_TRIES = 5;
const LONGEST_WAIT_MS = 30_000;
const LOOK_MS = 250;

export const retryWaitMs = (failure: unknown, failures: number): number =>
  retryAfterMsOf(failure) ?? Math.min(retryDelaySeconds(failures) * 1000, LONGEST_WAIT_MS);

/** Repeats a request until it succeeds. Rejects only when the server refuses the request. */
export async function retryUntilResponse<Result>(ask: () => Promise<Result>): Promise<Result> {
  const pause = sessionPauses();
  for (let failures = 1; ; failures += 1) {
    try {
      return await ask();
    } catch (failure) {
      if (isRefused(failure)) throw failure;
      await pause(retryWaitMs(failure, failures));
    }
  }
}

interface Sending<Result> {
  tag: string;
  send: () => Promise<Result>;
  /** Asks the server whether it has applied the change. */
  isTaken: () => Promise<boolean>;
}

/**
 * Repeats a change until the server has applied or refused it, at most `MOST_TRIES` times. If a response is lost,
 * `isTaken` checks whether the change was applied. If so, resolves to undefined.
 */
export async function sendUntilKnown<Result>({ tag, send, isTaken }: Sending<Result>): Promise<Result | undefined> {
  const pause = sessionPauses();
  for (let tries = 1; ; tries += 1) {
    while (KV.isServerDown) await pause(LOOK_MS);
    try {
      return await send();
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (isRefused(failure) || tries === MOST_TRIES) throw failure;
      await pause(retryWaitMs(failure, tries));
      if (outcomeOfChange(failure) === 'unknown' && (await retryUntilResponse(isTaken))) return undefined;
    }
  }
}

/**
 * Milliseconds after which a change without a response counts as failed. Short, because the user may be waiting in a
 * dialog.
 */
const PATIENCE_MS = 10_000;
/**
 * Like `PATIENCE_MS`, but for chat messages. Longer, because the user can go on working while a message is being sent.
 */
const MESSAGE_PATIENCE_MS = 60_000;
/**
 * Milliseconds for which a message waits for the server in an outage. After that, sending fails, because the message
 * might no longer fit the conversation.
 */
const MESSAGE_HELD_MS = 600_000;
const LONGEST_PAUSE_MS = 5000;

/**
 * When a message was last sent successfully. The next message had to wait for this, so its time limit starts only then.
 */
let cameThroughAt = 0;
atSessionEnd(() => {
  cameThroughAt = 0;
});

/**
 * Returns the error for a failed change if the response to an earlier attempt was lost. That attempt may have been
 * applied, so the status is 0, which means that the outcome is unknown.
 */
const afterLostResponse = (failure: unknown, lost: unknown): unknown =>
  isPayload(failure) && !(failure instanceof Error) ? { ...failure, status: 0 } : lost;

interface Repeated<Result> extends Pick<Sending<Result>, 'tag' | 'send'> {
  /** True for a deletion. If a second attempt finds nothing to delete, the first one has worked. */
  isDeletion?: boolean;
  /**
   * Returns false when the change is no longer needed. `repeatUntilKnown` then rejects. If `isWanted` is missing, a
   * sign-out ends the retries, and `repeatUntilKnown` never settles.
   */
  isWanted?: () => boolean;
  /**
   * When the user sent the message, by `performance.now()`. The time limits start then, so that all messages from an
   * outage fail together. Only for chat messages, which have longer limits.
   */
  sentAt?: number;
  /** True to wait as long as a busy server asks, instead of rejecting. True by default for chat messages. */
  isPatient?: boolean;
  /**
   * A `watchSleep` that was started when the change began, for example before an upload. If the computer has slept
   * since, the change fails, because the user no longer expects it to be sent.
   */
  sleep?: SleepWatch;
}

/**
 * Repeats a change until there is a response. Only for changes that can safely be applied twice. Rejects when the
 * server refuses the change, after a time limit, or when the computer has slept in the meantime.
 */
export function repeatUntilKnown<Result>(repeated: Repeated<Result> & { isDeletion?: false }): Promise<Result>;
export function repeatUntilKnown<Result>(repeated: Repeated<Result>): Promise<Result | undefined>;
export async function repeatUntilKnown<Result>(repeated: Repeated<Result>) {
  const sleepWatch = repeated.sleep ?? watchSleep();
  try {
    return await repeatWhileAwake(repeated, sleepWatch);
  } finally {
    if (!repeated.sleep) sleepWatch.end();
  }
}

async function repeatWhileAwake<Result>(repeated: Repeated<Result>, { hasSlept }: SleepWatch) {
  const { tag, send, isDeletion = false, isWanted = () => true, sentAt } = repeated;
  const isMessage = sentAt !== undefined;
  const { isPatient = isMessage } = repeated;
  const [patienceMs, heldMs] = isMessage ? [MESSAGE_PATIENCE_MS, MESSAGE_HELD_MS] : [PATIENCE_MS, PATIENCE_MS];
  const pause = repeated.isWanted ? sleep : sessionPauses();
  // Measured with `performance.now()`, because the user can change the system clock.
  const begunAt = sentAt ?? performance.now();
  let giveUpAt = patienceMs + (isMessage ? Math.max(begunAt, cameThroughAt) : begunAt);
  let lost: unknown;
  for (let tries = 1; ; tries += 1) {
    while (KV.isServerDown && isWanted() && performance.now() - begunAt < heldMs) {
      await pause(LOOK_MS);
      if (!KV.isServerDown) giveUpAt = performance.now() + patienceMs;
    }
    if (hasSlept()) throw lost ?? sleepError();
    if (!isWanted()) throw lost ?? new Error('no longer wanted');
    try {
      const result = await send();
      if (isMessage) cameThroughAt = performance.now();
      return result;
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (isDeletion && isMissing(failure) && tries > 1) return undefined;
      if (outcomeOfChange(failure) === 'unknown') lost ??= failure;
      const error = lost ? afterLostResponse(failure, lost) : failure;
      const askedMs = retryAfterMsOf(failure);
      const retryAt = performance.now() + (askedMs ?? 0);
      // The time limit starts again when a message can't reach the server, or when a busy server asks to wait and
      // `isPatient` is set.
      const isHeld = askedMs === null ? isMessage && isServerUnreachable() : isPatient;
      if (isHeld && performance.now() - begunAt < MESSAGE_HELD_MS) giveUpAt = retryAt + patienceMs;
      if (isRefused(failure) || retryAt >= giveUpAt || !isWanted()) throw error;
      await pause(askedMs ?? Math.min(retryWaitMs(failure, tries), LONGEST_PAUSE_MS));
      if (!isWanted()) throw error;
    }
  }
}
