import { isWithin } from '../../../common/isWithin';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { chatService } from '../../server/chatService/chatService';
import { inUseSeconds, presenceDeviceId } from './activityTracker';

const BEAT_EVERY_MS = 90_000;
const NUDGE_AFTER_MS = 1000;

type SelfState = 'online' | 'idle';

let timer: ReturnType<typeof setInterval> | undefined;
let selfState: SelfState = 'online';
let lastBeatAt = 0;
let isFailing = false;

const sendHeartbeat = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const { sessionId } = getState().auth;
  if (!sessionId) return;
  lastBeatAt = Date.now();
  const stillSignedIn = whileSignedIn(getState);
  let failure: unknown = null;
  try {
    await chatService.presenceHeartbeat(sessionId, selfState, { inUseFor: inUseSeconds(), device: presenceDeviceId });
  } catch (error) {
    failure = error ?? 'unknown';
  }
  if (!stillSignedIn()) return;
  // Only the first failure is logged as a warning. Otherwise, an outage of hours would fill the log.
  const report = isFailing ? log.debug : log.warn;
  if (failure) report(`[tarnisRealtime/heartbeat] beat failed: ${(failure as Error).message ?? failure}`);
  isFailing = Boolean(failure);
};

/**
 * Regularly reports to the server whether the user is online or idle. A second call, for example after an outage, keeps
 * the user's current state.
 */
export const startPresenceHeartbeat = (): AppThunk => (dispatch) => {
  clearInterval(timer);
  log.info(`[tarnisRealtime/heartbeat] armed (${BEAT_EVERY_MS}ms)`);
  dispatch(sendHeartbeat());
  timer = setInterval(() => dispatch(sendHeartbeat()), BEAT_EVERY_MS);
};

export const stopPresenceHeartbeat = (): AppThunk => () => {
  clearInterval(timer);
  timer = undefined;
  selfState = 'online';
  lastBeatAt = 0;
  isFailing = false;
};

export const setSelfPresenceState =
  (state: SelfState): AppThunk =>
  (dispatch) => {
    if (state === selfState) return;
    selfState = state;
    dispatch(sendHeartbeat());
  };

/** Reports at once to the server that the user has become active or inactive. */
export const nudgeHeartbeat = (): AppThunk => (dispatch) => {
  if (timer !== undefined && !isWithin(NUDGE_AFTER_MS, lastBeatAt)) dispatch(sendHeartbeat());
};
