import { clamp } from '../../../common/clamp';
import { MINUTE_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { announce } from '../featureHooks';
import { isLockedOrAsleep } from './activityTracker';

/**
 * Time without input after which the user counts as away. The keyboard focus doesn't show this, because the window
 * keeps it when the user leaves the computer.
 */
const AWAY_AFTER_MS = MINUTE_MS;
const WATCH = 'person there';

/**
 * When the user last typed or moved the mouse in the window. Null for a user without chat, who counts as present until
 * the screen is locked.
 */
let lastSign: number | null = null;

export const isUserPresent = (): boolean =>
  !isLockedOrAsleep() && (lastSign === null || isWithin(AWAY_AFTER_MS, lastSign));

export const isUserAtWindow = (): boolean => isWindowFocused() && isUserPresent();

/** True when the user is at the window and no dialog covers it. New messages in the open chat then count as seen. */
export const isWindowWatched = (): boolean => isUserAtWindow() && !isPageCovered();

const watch = (): AppThunk => (dispatch) => {
  const left = (lastSign ?? 0) + AWAY_AFTER_MS - Date.now();
  startSessionTimer(WATCH, clamp(left, 0, AWAY_AFTER_MS), () =>
    dispatch(isUserPresent() ? watch() : announce('personLeft')),
  );
};

export const startWatchingUser = (): AppThunk => (dispatch) => {
  lastSign = Date.now();
  dispatch(watch());
};

export function stopWatchingUser(): void {
  lastSign = null;
  stopSessionTimer(WATCH);
}

/** Called when the user focuses the window, or types or moves the mouse in it. */
export const handleUserActivity = (): AppThunk => (dispatch) => {
  if (lastSign === null || !isWindowFocused() || isLockedOrAsleep()) return;
  const wasThere = isUserPresent();
  lastSign = Date.now();
  dispatch(watch());
  if (!wasThere) void dispatch(announce('personBack'));
};

/** Called when the screen is locked or the computer goes to sleep. */
export const handleUserAway = (): AppThunk => (dispatch) => {
  if (lastSign === null) return;
  lastSign = Number.NEGATIVE_INFINITY;
  stopSessionTimer(WATCH);
  void dispatch(announce('personLeft'));
};
