import { useEffect, useEffectEvent, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { isWithin } from '../../common/isWithin';
import { selectAppAccessible } from '../bootstrap/bootstrapSelectors';
import { useInterval, useOnWindowFocus } from '../foundation/controls/useInterval';
import { useIsReachable } from '../foundation/session/useIsReachable';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { homeAccountKey } from './homeAccountKey';
import type { HomePart } from './homeSlice';
import { loadHomePartAsync } from './loadHomePart';
import { HOME_PARTS, homePartMaxAge } from './rules/homeParts';

const CHECK_MS = 30_000;
const HIDDEN_CHECK_MS = 60_000;
/** Milliseconds. While Today is hidden, the schedule is loaded less often, because only the tray's menu shows it. */
const HIDDEN_MAX_AGE_MS = 600_000;

/**
 * Parts of the Today panel that need another app, such as chat. They are not loaded for users without access to that
 * app.
 */
const neededApps = { actions: 'ai_notepad', reminders: 'chat' } as const;

const partsInUse = (state: RootState): HomePart[] =>
  HOME_PARTS.filter((part) => {
    const app = part in neededApps ? neededApps[part as keyof typeof neededApps] : null;
    return app === null || selectAppAccessible(app)(state) === true;
  });

function isDue(state: RootState, part: HomePart, maxAge: number): boolean {
  const { loading, updatedAt } = state.home[part];
  return state.home.account !== homeAccountKey(state) || (!loading && !isWithin(maxAge, updatedAt));
}

/**
 * Keeps all parts of the Today panel up to date while the panel is visible, and only the schedule while it is hidden.
 */
export function useTodayRefresh(active: boolean) {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const isPossible = useSelector(
    (state: RootState) => selectAppAccessible('home')(state) === true && state.navigation.isOnline,
  );
  const [now, setNow] = useState(Date.now);

  const refresh = () => {
    if (document.visibilityState === 'hidden') return;
    for (const part of partsInUse(getState())) {
      if (isDue(getState(), part, homePartMaxAge(part))) void dispatch(loadHomePartAsync(part));
    }
  };
  useInterval(active && isPossible, CHECK_MS, refresh);
  useOnWindowFocus(active && isPossible, refresh);
  useInterval(active, CHECK_MS, () => setNow(Date.now()));
  useInterval(!active && isPossible, HIDDEN_CHECK_MS, () => {
    if (isDue(getState(), 'schedule', HIDDEN_MAX_AGE_MS)) void dispatch(loadHomePartAsync('schedule'));
  });

  const isReachable = useIsReachable();
  const readFailed = useEffectEvent(() => {
    if (!active || !isPossible || !isReachable) return;
    for (const part of partsInUse(getState()))
      if (getState().home[part].error !== null) void dispatch(loadHomePartAsync(part));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: after an outage, failed parts are loaded without waiting for the timer
  useEffect(() => readFailed(), [isReachable]);

  /** Loads the given part of the Today panel, or all parts, even if they are up to date. */
  const reload = (part?: HomePart) => {
    if (!getState().navigation.isOnline) return;
    for (const each of part ? [part] : partsInUse(getState())) void dispatch(loadHomePartAsync(each));
  };
  return { now, reload };
}
