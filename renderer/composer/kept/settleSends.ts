import { pauseInSession } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { markSendFailed } from '../send/markSendFailed';
import { lookForSends, type SendTarget, sendsOf, takeInSends } from '../send/reconcileQueuedSends';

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
    // The looks for it may have ended while the server could not be reached.
    if (sendsOf(getState(), target.chatId).some(({ status }) => status === 'sending')) dispatch(lookForSends(target));
  }
};

// The event of a message may have been missed, as the answer to it was.
onRealtime('roomListStale', takeInAllSends);

const askUntil =
  (deadline: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    while (Date.now() < deadline) {
      try {
        // Before the person is known, their own messages would be taken for somebody else's.
        if (getState().auth.currentUserId) return await dispatch(takeInAllSends());
      } catch {
        // The server may only just be coming back.
      }
      await pauseInSession(ASK_AGAIN_AFTER_MS);
    }
  };

/**
 * Finds out which messages of an earlier page have reached the server; the others were not sent, and no answer counts as a
 * failure too. One that comes to light later takes its copy's place all the same.
 */
export const settleSends =
  (clientUuids: readonly string[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (clientUuids.length === 0) return;
    await Promise.race([dispatch(askUntil(Date.now() + MOST_MS)), pauseInSession(MOST_MS)]);
    for (const clientUuid of clientUuids) {
      const isOpen = getState().sendBar.pendingSends[clientUuid]?.status === 'sending';
      if (isOpen) dispatch(markSendFailed(clientUuid, 'not_on_server'));
    }
    for (const target of dispatch(targets())) dispatch(lookForSends(target));
  };
