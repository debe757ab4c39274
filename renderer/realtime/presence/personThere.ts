import { MINUTE_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { announce } from '../featureHooks';
import { isLockedOrAsleep } from './activityTracker';

/**
 * Time without input after which the user counts as away. The window may keep the keyboard focus while the user is gone
 * or works on another device. A user who is reading still scrolls or moves the mouse now and then.
 */
const AWAY_AFTER_MS = MINUTE_MS;
const WATCH = 'person there';

/**
 * When the user was last active in the window. Null before `startWatchingPerson` and after `stopWatchingPerson`: only
 * the focus of the window counts then.
 */
let lastSign: number | null = null;

export const isPersonThere = (): boolean =>
  !isLockedOrAsleep() && (lastSign === null || isWithin(AWAY_AFTER_MS, lastSign));

export const isPersonAtWindow = (): boolean => isWindowFocused() && isPersonThere();

/** True when the user is at the window and no dialog covers it. Messages that arrive there then count as seen. */
export const isWindowWatched = (): boolean => isPersonAtWindow() && !isPageCovered();

const watch = (): AppThunk => (dispatch) => {
  const left = (lastSign ?? 0) + AWAY_AFTER_MS - Date.now();
  startSessionTimer(WATCH, Math.min(Math.max(left, 0), AWAY_AFTER_MS), () =>
    dispatch(isPersonThere() ? watch() : announce('personLeft')),
  );
};

export const startWatchingPerson = (): AppThunk => (dispatch) => {
  lastSign = Date.now();
  dispatch(watch());
};

export function stopWatchingPerson(): void {
  lastSign = null;
  stopSessionTimer(WATCH);
}

/** Called when the user focuses the window, or types or moves the mouse in it. */
export const personIsThere = (): AppThunk => (dispatch) => {
  if (lastSign === null || !isWindowFocused() || isLockedOrAsleep()) return;
  const wasThere = isPersonThere();
  lastSign = Date.now();
  dispatch(watch());
  if (!wasThere) void dispatch(announce('personBack'));
};

/** Called when the screen is locked or the computer goes to sleep. */
export const personIsGone = (): AppThunk => (dispatch) => {
  if (lastSign === null) return;
  lastSign = Number.NEGATIVE_INFINITY;
  stopSessionTimer(WATCH);
  void dispatch(announce('personLeft'));
};
