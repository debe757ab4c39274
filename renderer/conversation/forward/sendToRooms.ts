import { log } from '../../foundation/log/log';

export interface SendResult {
  /** How many rooms got it. */
  sent: number;
  /** Why the others didn't. */
  reasons: string[];
}

export const nothingSent = (...reasons: string[]): SendResult => ({ sent: 0, reasons });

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
