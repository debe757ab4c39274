import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { atSessionEnd, sessionPauses } from '../../foundation/session/sessionLife';
import { retryDelaySeconds, sleep } from '../../foundation/utils/timing';
import { describeFailure } from '../chatAdapters/failures';
import { isPayload } from '../chatAdapters/valueRules';
import { isCutOff } from '../connectivity/noteAnswer';
import { isMissing } from '../isNotGiven';
import { retryAfterMsOf } from '../transport/rateLimit';
import { fateOf, isRefused } from './fateOf';
import { overslept, type SleepWatch, watchSleep } from './watchSleep';

const MOST_TRIES = 5;
const LONGEST_WAIT_MS = 30_000;
const LOOK_MS = 250;

/** How long to wait before a request that has failed so often is sent again. */
export const retryWaitMs = (failure: unknown, failures: number): number =>
  retryAfterMsOf(failure) ?? Math.min(retryDelaySeconds(failures) * 1000, LONGEST_WAIT_MS);

/** Asks until there is an answer; only a refusal is let out. */
export async function untilAnswered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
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
  const pause = sessionPauses();
  for (let tries = 1; ; tries += 1) {
    while (KV.isServerDown) await pause(LOOK_MS);
    try {
      return await send();
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (isRefused(failure) || tries === MOST_TRIES) throw failure;
      await pause(retryWaitMs(failure, tries));
      if (fateOf(failure) === 'unknown' && (await untilAnswered(isTaken))) return undefined;
    }
  }
}

/** So long a person waits at most to be told that there was no answer: they may be held in a dialog. */
const PATIENCE_MS = 10_000;
/** Nobody waits for a message in a dialog: it outlasts a bad connection, and a request that runs out of time. */
const MESSAGE_PATIENCE_MS = 60_000;
/** In an outage it waits for the server, until its words may be out of date. */
const MESSAGE_HELD_MS = 600_000;
const LONGEST_PAUSE_MS = 5000;

/** When a message came through last: those behind it have waited for their turn, and not for the server. */
let cameThroughAt = 0;
atSessionEnd(() => {
  cameThroughAt = 0;
});

/** What is refused after a lost answer may have been made the first time: the server's words stay, but nobody can tell. */
const afterLostAnswer = (failure: unknown, lost: unknown): unknown =>
  isPayload(failure) && !(failure instanceof Error) ? { ...failure, status: 0 } : lost;

interface Repeated<Answer> extends Pick<Sending<Answer>, 'tag' | 'send'> {
  /** The server knows nothing any more of what an earlier try has deleted. */
  isDeletion?: boolean;
  /** For whoever has to hear that nobody wants it any more. For all others it ends with the session, without a word. */
  isWanted?: () => boolean;
  /**
   * When a message was sent, by `performance.now()`. It holds nobody up, and outlasts an outage. What was written during one
   * is told of together, however many go one after the other.
   */
  sentAt?: number;
  /** Waits as long as a busy server asks, as messages do. */
  isPatient?: boolean;
  /** For what was under way before: watches from there on. */
  sleep?: SleepWatch;
}

/**
 * Sends a change that may be made twice: without an answer it is sent again, and needs no look. While the server is thought
 * down it waits, since nothing would be sent. After a sleep of the machine it has failed.
 */
export function repeatUntilKnown<Answer>(repeated: Repeated<Answer> & { isDeletion?: false }): Promise<Answer>;
export function repeatUntilKnown<Answer>(repeated: Repeated<Answer>): Promise<Answer | undefined>;
export async function repeatUntilKnown<Answer>(repeated: Repeated<Answer>) {
  const sleepWatch = repeated.sleep ?? watchSleep();
  try {
    return await repeatWhileAwake(repeated, sleepWatch);
  } finally {
    if (!repeated.sleep) sleepWatch.end();
  }
}

async function repeatWhileAwake<Answer>(repeated: Repeated<Answer>, { hasSlept }: SleepWatch) {
  const { tag, send, isDeletion = false, isWanted = () => true, sentAt, isPatient = sentAt !== undefined } = repeated;
  const [patienceMs, heldMs] =
    sentAt === undefined ? [PATIENCE_MS, PATIENCE_MS] : [MESSAGE_PATIENCE_MS, MESSAGE_HELD_MS];
  const pause = repeated.isWanted ? sleep : sessionPauses();
  // No clock that somebody may set.
  const begunAt = sentAt ?? performance.now();
  let since = sentAt === undefined ? begunAt : Math.max(begunAt, cameThroughAt);
  let lost: unknown;
  for (let tries = 1; ; tries += 1) {
    while (KV.isServerDown && isWanted() && performance.now() - begunAt < heldMs) {
      await pause(LOOK_MS);
      if (!KV.isServerDown) since = performance.now();
    }
    if (hasSlept()) throw lost ?? overslept();
    try {
      const answer = await send();
      if (sentAt !== undefined) cameThroughAt = performance.now();
      return answer;
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (isDeletion && isMissing(failure) && tries > 1) return undefined;
      if (fateOf(failure) === 'unknown') lost ??= failure;
      const askedMs = retryAfterMsOf(failure);
      // Neither a busy server nor an outage speaks against this one message.
      const isHeld = askedMs === null ? sentAt !== undefined && isCutOff() : isPatient;
      if (isHeld && performance.now() - begunAt < MESSAGE_HELD_MS) since = performance.now() + (askedMs ?? 0);
      const isTooLong = performance.now() - since + (askedMs ?? 0) >= patienceMs;
      if (isRefused(failure) || isTooLong || !isWanted()) throw lost ? afterLostAnswer(failure, lost) : failure;
      await pause(askedMs ?? Math.min(retryWaitMs(failure, tries), LONGEST_PAUSE_MS));
      if (!isWanted()) throw lost ? afterLostAnswer(failure, lost) : failure;
    }
  }
}
