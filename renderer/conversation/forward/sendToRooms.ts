import { createUuid } from '../../composer/createUuid';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { repeatUntilKnown } from '../../server/lostAnswers/sendUntilKnown';

export interface SendResult {
  /** Number of rooms that have received it. */
  sent: number;
  /** Why the other rooms didn't receive it. */
  reasons: string[];
}

export const nothingSent = (...reasons: string[]): SendResult => ({ sent: 0, reasons });

/** IDs of posts whose response was lost. A retry uses the same ID, so that the server doesn't post it twice. */
const unanswered = new Map<string, string>();
atSessionEnd(() => unanswered.clear());

/** Sends a post with a unique ID, and uses the same one again for a retry. `what` identifies the post. */
export async function postOnce<Answer>(
  what: string,
  post: (clientUuid: string) => Promise<Answer>,
  /** Set when the app may already have sent this post before a restart. */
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

/** Sends to all rooms at the same time. `reasonOf` returns the text that explains a failure. */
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
