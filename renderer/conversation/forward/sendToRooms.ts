import { createUuid } from '../../composer/createUuid';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';

export interface SendResult {
  /** Number of rooms in which the message was posted. */
  sent: number;
  /** Why the message could not be posted in some rooms. */
  reasons: string[];
}

export const nothingSent = (...reasons: string[]): SendResult => ({ sent: 0, reasons });

/**
 * IDs of messages whose response was lost. A retry uses the same ID, so that the server doesn't post the message twice.
 */
const unconfirmed = new Map<string, string>();
atSessionEnd(() => unconfirmed.clear());

/**
 * Posts a message with a unique ID. If the response is lost, the next call with the same `what` uses the same ID, so
 * that the server doesn't post the message twice.
 */
export async function postOnce<Result>(
  what: string,
  post: (clientUuid: string) => Promise<Result>,
  /**
   * ID for the first attempt. Callers that may post the message again after a restart pass a fixed ID, so that the
   * server recognises the message.
   */
  firstUuid = createUuid(),
): Promise<Result> {
  const clientUuid = unconfirmed.get(what) ?? firstUuid;
  unconfirmed.set(what, clientUuid);
  try {
    const response = await repeatUntilKnown({ tag: '[forward/post]', send: () => post(clientUuid) });
    unconfirmed.delete(what);
    return response;
  } catch (failure) {
    if (isRefused(failure)) unconfirmed.delete(what);
    throw failure;
  }
}

/** Calls `send` for all rooms at the same time. `reasonOf` returns the text that explains a failure. */
export async function sendToRooms(
  tag: string,
  roomIds: readonly number[],
  send: (roomId: number) => Promise<unknown>,
  reasonOf: (failure: unknown) => string,
): Promise<SendResult> {
  const outcomes = await Promise.allSettled(roomIds.map(send));
  const reasons = outcomes.flatMap((outcome) => {
    if (outcome.status === 'fulfilled') return [];
    log.error(tag, outcome.reason);
    return reasonOf(outcome.reason);
  });
  return { sent: roomIds.length - reasons.length, reasons };
}
