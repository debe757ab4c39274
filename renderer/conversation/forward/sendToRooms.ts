import { createUuid } from '../../composer/createUuid';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { repeatUntilKnown } from '../../server/lostAnswers/sendUntilKnown';

export interface SendResult {
  /** How many rooms got it. */
  sent: number;
  /** Why the other rooms didn't get it. */
  reasons: string[];
}

export const nothingSent = (...reasons: string[]): SendResult => ({ sent: 0, reasons });

/** The ids of posts that may have arrived: when the person tries once more, nobody gets a second one. */
const unanswered = new Map<string, string>();
atSessionEnd(() => unanswered.clear());

/** Posts under an id of its own, which a second try keeps. `what` tells it from all others. */
export async function postOnce<Answer>(
  what: string,
  post: (clientUuid: string) => Promise<Answer>,
  /** For a post that an earlier run of the client may have made already. */
  firstUuid = createUuid(),
): Promise<Answer> {
  const clientUuid = unanswered.get(what) ?? firstUuid;
  unanswered.set(what, clientUuid);
  try {
    const answer = await repeatUntilKnown({ tag: '[forward/post]', send: () => post(clientUuid) });
    unanswered.delete(what);
    return answer;
  } catch (failure) {
    if (isRefused(failure)) unanswered.delete(what);
    throw failure;
  }
}

/** Sends to all rooms at once. `reasonOf` has words for a room that didn't get it. */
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
