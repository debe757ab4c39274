import { pauseInSession } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { markSendFailed } from '../send/markSendFailed';
import { lookForSends, type SendTarget, sendsOf, takeInSends } from '../send/reconcileQueuedSends';
import { takeBackFailedMessage } from '../send/takeBackFailedMessage';
import type { RestoredSend } from './keptSends';

/** Time limit for finding out which of the restored messages the server has. */
const MOST_MS = 10_000;
const ASK_AGAIN_AFTER_MS = 500;

/** Returns the rooms with messages that the server has not confirmed. */
const targets = (): AppThunk<SendTarget[]> => (_dispatch, getState) => {
  const sends = Object.values(getState().sendBar.pendingSends);
  const rooms = new Map(sends.map(({ chatId, args }) => [chatId, args.teamId]));
  return [...rooms].flatMap(([chatId, roomId]) => (roomId ? { chatId, roomId } : []));
};

const takeInAllSends = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  for (const target of dispatch(targets())) {
    await dispatch(takeInSends(target));
    // The searches for unconfirmed messages may have ended during an outage, so they start again here.
    if (sendsOf(getState(), target.chatId).some(({ status }) => status === 'sending')) dispatch(lookForSends(target));
  }
};

// After a connection loss, both the response and the event of a message may be missing, so the history is searched for
// it.
onRealtime('roomListStale', takeInAllSends);

/** `deadline` is a value of `performance.now()`, which doesn't jump when the clock is changed. */
const askUntil =
  (deadline: number): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    while (performance.now() < deadline) {
      try {
        // Without the user's ID, their own messages would be shown as somebody else's.
        if (getState().auth.currentUserId) {
          await dispatch(takeInAllSends());
          return true;
        }
      } catch {
        // The server may not be reachable yet, so the messages are requested again after a pause.
      }
      await pauseInSession(ASK_AGAIN_AFTER_MS);
    }
    return false;
  };

/**
 * Finds out which of the restored messages have reached the server. All others are marked as failed, and are replaced
 * if they are found on the server later. Messages that had not been sent yet before the restart return to the composer,
 * but only if the server has responded.
 */
export const settleSends =
  (sends: readonly RestoredSend[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (sends.length === 0) return;
    const tooLong = pauseInSession(MOST_MS).then(() => false);
    const isKnown = await Promise.race([dispatch(askUntil(performance.now() + MOST_MS)), tooLong]);
    for (const { clientUuid, stage } of sends) {
      const send = getState().sendBar.pendingSends[clientUuid];
      if (send?.status !== 'sending') continue;
      dispatch(markSendFailed(clientUuid, 'not_on_server'));
      if (isKnown && stage === 'held') dispatch(takeBackFailedMessage(send.chatId, send.optimisticId));
    }
    for (const target of dispatch(targets())) dispatch(lookForSends(target));
  };
