import { MINUTE_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { announce } from '../featureHooks';
import { isLockedOrAsleep } from './activityTracker';

/**
 * Whether the person is at this device. Its window keeps the focus while they are gone, or work at another one; whoever looks
 * at it types, scrolls or moves the mouse now and then.
 */

const AWAY_AFTER_MS = MINUTE_MS;
const WATCH = 'person there';

/** When they last did something at the window; null while nobody takes note of that: the focus alone says it then. */
let lastSign: number | null = null;

export const isPersonThere = (): boolean =>
  !isLockedOrAsleep() && (lastSign === null || isWithin(AWAY_AFTER_MS, lastSign));

export const isPersonAtWindow = (): boolean => isWindowFocused() && isPersonThere();

/** Somebody has the window before their eyes, and no dialog over it: what comes in there counts as seen. */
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

/** The person has the window, or does something there. Runs at every move of the mouse. */
export const personIsThere = (): AppThunk => (dispatch) => {
  if (lastSign === null || !isWindowFocused() || isLockedOrAsleep()) return;
  const wasThere = isPersonThere();
  lastSign = Date.now();
  dispatch(watch());
  if (!wasThere) void dispatch(announce('personBack'));
};

/** The screen was locked, or the machine sleeps. */
export const personIsGone = (): AppThunk => (dispatch) => {
  if (lastSign === null) return;
  lastSign = Number.NEGATIVE_INFINITY;
  stopSessionTimer(WATCH);
  void dispatch(announce('personLeft'));
};
