import { pauseInSession } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { markSendFailed } from '../send/markSendFailed';
import { lookForSends, type SendTarget, sendsOf, takeInSends } from '../send/reconcileQueuedSends';
import { takeBackFailedMessage } from '../send/takeBackFailedMessage';
import type { RestoredSend } from './keptSends';

/** How long the server may take to tell what it has of an earlier page's messages. */
const MOST_MS = 10_000;
const ASK_AGAIN_AFTER_MS = 500;

/** The rooms with messages that the server has not confirmed. */
const targets = (): AppThunk<SendTarget[]> => (_dispatch, getState) => {
  const sends = Object.values(getState().sendBar.pendingSends);
  const rooms = new Map(sends.map(({ chatId, args }) => [chatId, args.teamId]));
  return [...rooms].flatMap(([chatId, roomId]) => (roomId ? { chatId, roomId } : []));
};

const takeInAllSends = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  for (const target of dispatch(targets())) {
    await dispatch(takeInSends(target));
    // The looks for the message may have ended while the server could not be reached.
    if (sendsOf(getState(), target.chatId).some(({ status }) => status === 'sending')) dispatch(lookForSends(target));
  }
};

// The event of a message may have been missed, as the answer to it was.
onRealtime('roomListStale', takeInAllSends);

/** `deadline` is one of `performance.now()`, which nobody can set. */
const askUntil =
  (deadline: number): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    while (performance.now() < deadline) {
      try {
        // Before the person is known, their own messages would be taken for somebody else's.
        if (getState().auth.currentUserId) {
          await dispatch(takeInAllSends());
          return true;
        }
      } catch {
        // The server may only just be coming back.
      }
      await pauseInSession(ASK_AGAIN_AFTER_MS);
    }
    return false;
  };

/**
 * Finds out which messages of an earlier page have reached the server; the others were not sent, and no answer counts as a
 * failure too. One that comes to light later takes its copy's place all the same. What was held back goes back to its box.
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
