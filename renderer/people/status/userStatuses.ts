import { isWithin } from '../../../common/isWithin';
import { log } from '../../foundation/log/log';
import {
  atSessionEnd,
  selectAccountKey,
  startSessionTimer,
  stopSessionTimer,
  whileSignedIn,
} from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { syncSelfDnd } from '../../realtime/presence/syncSelfDnd';
import { describeFailure } from '../../server/chatAdapters/failures';
import { toPersonStatus } from '../../server/chatAdapters/statuses';
import { eachOf } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { MAX_STATUS_USER_IDS } from '../../server/chatService/people';
import { retryUntilResponse } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { nextStatusExpiry } from './statusSelectors';
import { statusActions } from './statusSlice';

const GATHERING_MS = 40;
const STALE_MS = 60_000;
const STALE_WHEN_FRESH_MS = 5000;
const LONGEST_TIMER_MS = 2_147_483_647;
const SWEEP = 'statusSweep';
const GATHERING = 'statusGathering';

/** IDs of the people whose statuses the next request will load. */
const wanted = new Set<number>();
atSessionEnd(() => wanted.clear());

/**
 * Clears expired statuses and notification pauses, and sets a timer for the next one to end. Must be called after each
 * change of a status.
 */
export const sweepStatuses = (): AppThunk => (dispatch, getState) => {
  stopSessionTimer(SWEEP);
  const now = Date.now();
  dispatch(statusActions.statusesSwept({ now }));
  dispatch(syncSelfDnd());
  const next = nextStatusExpiry(getState(), now);
  if (next === null) return;
  startSessionTimer(SWEEP, Math.min(next - now + 50, LONGEST_TIMER_MS), () => dispatch(sweepStatuses()));
};

const readStatuses =
  (ids: readonly number[], at: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const ask = async () => requireResponse(await chatService.listUserStatuses(getState().auth.sessionId, ids));
    try {
      // Retries until the server responds, because views request each status only once.
      const { statuses } = await retryUntilResponse(ask);
      if (!stillSignedIn()) return;
      dispatch(statusActions.statusesLoaded({ ids, statuses: eachOf(statuses, toPersonStatus), at }));
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.warn('[status/wantStatuses] statuses could not be read', describeFailure(failure));
      dispatch(statusActions.statusesAskFailed({ ids }));
    }
    dispatch(sweepStatuses());
  };

const askForWanted = (): AppThunk => (dispatch, getState) => {
  const ids = [...wanted];
  wanted.clear();
  if (!whileSignedIn(getState)()) return;
  const at = Date.now();
  dispatch(statusActions.statusesAsked({ ids, at }));
  for (let from = 0; from < ids.length; from += MAX_STATUS_USER_IDS) {
    void dispatch(readStatuses(ids.slice(from, from + MAX_STATUS_USER_IDS), at));
  }
};

/**
 * Requests the statuses of visible people. Calls within a short time share a request, and recently requested people are
 * skipped.
 */
export const wantStatuses =
  (userIds: readonly (number | string)[], { fresh = false } = {}): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    if (!selectAccountKey(state)) return;
    const lasts = fresh ? STALE_WHEN_FRESH_MS : STALE_MS;
    const ownId = Number(state.auth.currentUserId);
    for (const id of userIds.map(Number)) {
      const askedAt = state.status.askedAt[id];
      const isKnown = askedAt !== undefined && isWithin(lasts, askedAt);
      if (id > 0 && id !== ownId && !isKnown) wanted.add(id);
    }
    if (wanted.size > 0) startSessionTimer(GATHERING, GATHERING_MS, () => dispatch(askForWanted()));
  };

/** Requests the statuses of these people again, even if they were requested recently. */
const wantAgain =
  (ids: readonly number[]): AppThunk =>
  (dispatch) => {
    dispatch(statusActions.statusesAskFailed({ ids }));
    dispatch(wantStatuses(ids));
  };

export const wantChangedStatus = (userId: number) => wantAgain([userId]);

/** Requests all known statuses again. Called when changes may have been missed, for example after a lost connection. */
export const wantKnownStatuses = (): AppThunk => (dispatch, getState) =>
  dispatch(wantAgain(Object.keys(getState().status.askedAt).map(Number)));
