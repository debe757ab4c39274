import { pauseInSession } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { markSendFailed } from '../send/markSendFailed';
import { confirmPendingSends, reconcileSendsLater, type SendTarget, sendsOf } from '../send/reconcileQueuedSends';
import { returnFailedMessage } from '../send/returnFailedMessage';
import type { RestoredSend } from './savedSends';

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
    await dispatch(confirmPendingSends(target));
    // Searches again for messages that are still unconfirmed, because the earlier searches may have given up during an
    // outage.
    if (sendsOf(getState(), target.chatId).some(({ status }) => status === 'sending'))
      dispatch(reconcileSendsLater(target));
  }
};

// During a connection loss, the app may have missed that a message was sent. So the history is searched for unconfirmed
// messages.
onRealtime('roomListStale', takeInAllSends);

/** `deadline` is a value of `performance.now()`, which doesn't jump when the clock is changed. */
const askUntil =
  (deadline: number): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    while (performance.now() < deadline) {
      try {
        // Waits for the user's ID. Without it, the user's own messages would be shown as somebody else's.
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
 * Finds out which of the restored messages have reached the server, and marks the others as failed. Messages that the
 * app had not begun to send before the restart return to the composer.
 */
export const checkRestoredSends =
  (sends: readonly RestoredSend[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (sends.length === 0) return;
    const tooLong = pauseInSession(MOST_MS).then(() => false);
    const isKnown = await Promise.race([dispatch(askUntil(performance.now() + MOST_MS)), tooLong]);
    for (const { clientUuid, stage } of sends) {
      const send = getState().sendBar.pendingSends[clientUuid];
      if (send?.status !== 'sending') continue;
      dispatch(markSendFailed(clientUuid, 'not_on_server'));
      if (isKnown && stage === 'held') dispatch(returnFailedMessage(send.chatId, send.optimisticId));
    }
    for (const target of dispatch(targets())) dispatch(reconcileSendsLater(target));
  };
