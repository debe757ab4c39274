import { isWithin } from '../../../common/isWithin';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { refreshRoom } from '../../realtime/rooms/refreshRoom';
import { describeFailure } from '../../server/chatAdapters/failures';
import { filledTextOrNull, type Payload, toMillis, toWholeNumber } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { markSendFailed } from './markSendFailed';
import type { PendingSend } from './sendBarSlice';
import { isUnderWay } from './sendsUnderWay';

const TAG = '[SendBar/reconcile]';
const PAGE_SIZE = 50;
const MOST_PAGES = 10;
/** Largest expected difference between this computer's clock and the server's. */
const CLOCKS_APART_MS = 900_000;

/** Milliseconds before each search for unconfirmed messages in a room's history. */
const WAITS_MS = [15_000, 45_000, 120_000, 180_000];
const ALL_WAITS_MS = WAITS_MS.reduce((sum, wait) => sum + wait, 0);

export interface SendTarget {
  chatId: string;
  roomId: number | string;
}

export const sendsOf = ({ sendBar }: RootState, chatId: string): PendingSend[] =>
  Object.values(sendBar.pendingSends).filter((send) => send.chatId === chatId);

const byId = (one: Payload, other: Payload) => toWholeNumber(one.id) - toWholeNumber(other.id);

/** Loads a room's messages since the given time, but at most `MOST_PAGES` pages. */
const readSince =
  (roomId: number | string, since: number): AppThunk<Promise<Payload[]>> =>
  async (_dispatch, getState) => {
    const messages: Payload[] = [];
    for (let page = 0; page < MOST_PAGES; page += 1) {
      const beforeId = messages[0] ? toWholeNumber(messages[0].id) : undefined;
      const options = { limit: PAGE_SIZE, includeThreadReplies: true, markRead: false, beforeId };
      const response = await chatService.listMessages(getState().auth.sessionId, roomId, options);
      if (!response) throw new Error('no answer');
      const older = [...response.messages].sort(byId);
      messages.unshift(...older);
      const [oldest] = older;
      if (!oldest || older.length < PAGE_SIZE || toMillis(oldest.created_at) < since) break;
    }
    return messages;
  };

/**
 * Searches a room's history for unconfirmed messages from this device, and marks the found ones as sent. Rejects if the
 * server doesn't respond.
 */
export const confirmPendingSends =
  ({ chatId, roomId }: SendTarget): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const sends = sendsOf(getState(), chatId);
    const stillSignedIn = whileSignedIn(getState);
    const times = sends.map(({ copy }) => copy.createdAt ?? Date.now());
    const messages = await dispatch(readSince(roomId, Math.min(...times) - CLOCKS_APART_MS)).catch((failure) => {
      if (!isRefused(failure)) throw failure;
      void dispatch(refreshRoom(roomId));
      return [];
    });
    if (!stillSignedIn()) return;
    const uuids = new Set(sends.map(({ clientUuid }) => clientUuid));
    const own = messages.filter(({ client_uuid: uuid }) => uuids.has(filledTextOrNull(uuid) ?? ''));
    if (own.length === 0) return;
    const newest = messages.at(-1);
    const { messageCreated } = lateBound.getTarnisRealtimeActions();
    for (const message of newest && !own.includes(newest) ? [...own, newest] : own) {
      dispatch(messageCreated({ roomId, message }));
    }
    log.info(`${TAG} reconciled ${own.length} queued send(s) from history without a broadcast`);
  };

/**
 * Called after the last search of a room's history. Marks missing messages as failed. For those that were sent after
 * the searches had begun, the searches start again.
 */
const giveUpSends =
  (target: SendTarget): AppThunk =>
  (dispatch, getState) => {
    for (const { clientUuid, status, copy } of sendsOf(getState(), target.chatId)) {
      if (status !== 'sending' || isUnderWay(clientUuid)) continue;
      const isNewer = isWithin(ALL_WAITS_MS, copy.createdAt ?? 0);
      dispatch(isNewer ? reconcileSendsLater(target) : markSendFailed(clientUuid, 'not_on_server'));
    }
  };

/**
 * Searches a room's history several times for messages that the server has accepted but not stored yet, or whose
 * response was lost.
 */
export const reconcileSendsLater =
  (target: SendTarget, step = 0): AppThunk =>
  (dispatch) =>
    startSessionTimer(`sends of ${target.roomId}`, WAITS_MS[step] as number, () => {
      void dispatch(reconcileQueuedSends(target, step));
    });

const reconcileQueuedSends =
  (target: SendTarget, step: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { chatId, roomId } = target;
    const isDone = () => sendsOf(getState(), chatId).length === 0;
    if (isDone()) return;
    const stillSignedIn = whileSignedIn(getState);
    let hasLooked = false;
    try {
      await dispatch(confirmPendingSends(target));
      hasLooked = true;
    } catch (failure) {
      log.info(`${TAG} history look failed; will retry`, describeFailure(failure));
    }
    if (!stillSignedIn() || (hasLooked && isDone())) return;
    if (step + 1 < WAITS_MS.length) {
      dispatch(reconcileSendsLater(target, step + 1));
      return;
    }
    if (!hasLooked) {
      log.info(`${TAG} gave up without a successful look at the room history`);
      return;
    }
    const warning = `a queued message is still not on the server after ${ALL_WAITS_MS / 1000}s`;
    log.warn(`${TAG} ${warning} — the send was accepted (202) but its row has not appeared`, { roomId });
    dispatch(giveUpSends(target));
  };
