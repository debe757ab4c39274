import { isWithin } from '../../../common/isWithin';
import type { AppThunk } from '../../foundation/store/store';
import { tarnisRealtimeSliceActions } from './tarnisRealtimeSlice';

/** Milliseconds for which a user counts as typing after a typing event. */
export const TYPING_WINDOW_MS = 4000;
export const AI_TYPING_WINDOW_MS = 90_000;
const SWEEP_INTERVAL_MS = 2000;

let sweep: ReturnType<typeof setInterval> | undefined;

/** Removes the typing indicators of people who have stopped typing, because no event reports this. */
export const sweepTypingOnce = (): AppThunk => (dispatch, getState) => {
  const { typingByRoom, aiTypingByRoom } = getState().tarnisRealtime;
  const now = Date.now();
  const humanCutoff = now - TYPING_WINDOW_MS;
  const aiCutoff = now - AI_TYPING_WINDOW_MS;
  const isStale =
    Object.values(typingByRoom).some((typing) =>
      Object.values(typing).some((time) => !isWithin(TYPING_WINDOW_MS, time, now)),
    ) || Object.values(aiTypingByRoom).some(({ ts }) => !isWithin(AI_TYPING_WINDOW_MS, ts, now));
  if (isStale) dispatch(tarnisRealtimeSliceActions.typingPruned({ humanCutoff, aiCutoff, now }));
};

/** Regularly removes old typing indicators, until nobody is typing any more. */
export const ensureTypingSweep = (): AppThunk => (dispatch, getState) => {
  sweep ??= setInterval(() => {
    dispatch(sweepTypingOnce());
    const { typingByRoom, aiTypingByRoom } = getState().tarnisRealtime;
    if (Object.keys(typingByRoom).length + Object.keys(aiTypingByRoom).length === 0) stopTypingSweep();
  }, SWEEP_INTERVAL_MS);
};

export function stopTypingSweep(): void {
  clearInterval(sweep);
  sweep = undefined;
}
