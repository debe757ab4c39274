import { isWithin } from '../../../common/isWithin';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { refreshRoom } from '../../realtime/rooms/refreshRoom';
import { describeFailure } from '../../server/chatAdapters/failures';
import { filledTextOrNull, type Payload, toMillis, toWholeNumber } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { markSendFailed } from './markSendFailed';
import type { PendingSend } from './sendBarSlice';
import { isUnderWay } from './sendsUnderWay';

const TAG = '[SendBar/reconcile]';
const PAGE_SIZE = 50;
const MOST_PAGES = 10;
/** How far the clocks of this machine and the server may lie apart. */
const CLOCKS_APART_MS = 900_000;

/** The waits between looks at a room. Together they are what the last warning names. */
const WAITS_MS = [15_000, 45_000, 120_000, 180_000];
const ALL_WAITS_MS = WAITS_MS.reduce((sum, wait) => sum + wait, 0);

export interface SendTarget {
  chatId: string;
  roomId: number | string;
}

export const sendsOf = ({ sendBar }: RootState, chatId: string): PendingSend[] =>
  Object.values(sendBar.pendingSends).filter((send) => send.chatId === chatId);

const byId = (one: Payload, other: Payload) => toWholeNumber(one.id) - toWholeNumber(other.id);

/** The latest messages of a room, as far back as the oldest of the sends may stand. */
const readSince =
  (roomId: number | string, since: number): AppThunk<Promise<Payload[]>> =>
  async (_dispatch, getState) => {
    const messages: Payload[] = [];
    for (let page = 0; page < MOST_PAGES; page += 1) {
      const beforeId = messages[0] ? toWholeNumber(messages[0].id) : undefined;
      const options = { limit: PAGE_SIZE, includeThreadReplies: true, markRead: false, beforeId };
      const answer = await chatService.listMessages(getState().auth.sessionId, roomId, options);
      if (!answer) throw new Error('no answer');
      const older = [...answer.messages].sort(byId);
      messages.unshift(...older);
      const [oldest] = older;
      if (!oldest || older.length < PAGE_SIZE || toMillis(oldest.created_at) < since) break;
    }
    return messages;
  };

/**
 * Looks whether the server has what was sent from here, and takes in what it has. Fails when it gives no answer. Where it
 * lets nobody look there is nothing to find; the person may be in the room no more.
 */
export const takeInSends =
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
 * A message that the server doesn't have after all looks is not on its way any more. One that was sent meanwhile gets
 * looks of its own.
 */
const giveUpSends =
  (target: SendTarget): AppThunk =>
  (dispatch, getState) => {
    for (const { clientUuid, status, copy } of sendsOf(getState(), target.chatId)) {
      if (status !== 'sending' || isUnderWay(clientUuid)) continue;
      const isNewer = isWithin(ALL_WAITS_MS, copy.createdAt ?? 0);
      dispatch(isNewer ? lookForSends(target) : markSendFailed(clientUuid, 'not_on_server'));
    }
  };

/** Looks for messages of which the server has said nothing, or no more than that it would take them. */
export const lookForSends =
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
      await dispatch(takeInSends(target));
      hasLooked = true;
    } catch (failure) {
      log.info(`${TAG} history look failed; will retry`, describeFailure(failure));
    }
    if (!stillSignedIn() || (hasLooked && isDone())) return;
    if (step + 1 < WAITS_MS.length) {
      dispatch(lookForSends(target, step + 1));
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
