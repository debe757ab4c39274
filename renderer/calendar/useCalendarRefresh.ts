/*
 * Keeps the configuration and the events of the visible dates up to date while the calendar is
 * active. The configuration is checked by a timer and on window focus, the events by a timer of
 * their own that starts anew, with an immediate check, for other dates, filters or configuration.
 * The checks read the store at the moment they run, so a request that is already under way isn't
 * sent twice. Failed requests are repeated once the server is reachable, and the returned function
 * reloads on demand.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { isWithin } from '../../common/isWithin';
import { selectAppAccessible } from '../bootstrap/bootstrapSelectors';
import { useInterval, useOnWindowFocus } from '../foundation/controls/useInterval';
import { useIsReachable } from '../foundation/session/useIsReachable';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { calendarActions, calendarRangeKey } from './calendarSlice';
import { loadCalendarAsync } from './loadCalendarAsync';
import type { CalendarDays } from './views/calendarRangeFor';

const CONFIG_EVERY_MS = 60_000;
const RANGES_EVERY_MS = 30_000;
/** Number of calendars that the regular refresh loads at the same time. */
const AT_ONCE = 4;

const isPageHidden = () => document.visibilityState === 'hidden';

export function useCalendarRefresh(active: boolean, { from, to }: CalendarDays) {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const isPossible = useSelector(
    (state: RootState) => selectAppAccessible('calendar')(state) === true && state.navigation.isOnline,
  );
  const filters = useSelector(({ calendar }: RootState) => calendar.filters);
  const config = useSelector(({ calendar }: RootState) => calendar.config.data);

  const checkConfig = () => {
    const { data, loading, updatedAt } = getState().calendar.config;
    // Without data, the configuration is due whatever its age, so a failed first load is tried
    // again at the next tick or focus.
    const isDue = !loading && (!data || !isWithin(CONFIG_EVERY_MS, updatedAt));
    if (isDue && !isPageHidden()) void dispatch(loadCalendarAsync());
  };
  useInterval(active && isPossible, CONFIG_EVERY_MS, checkConfig);
  useOnWindowFocus(active && isPossible, checkConfig);

  const isDue = (source: string): boolean => {
    const { ranges, config: known } = getState().calendar;
    const record = ranges[calendarRangeKey(source, from, to)];
    // The interval is in seconds: 120 becomes 120,000 ms, so a loaded range stays untouched for
    // about four ticks of the timer.
    const maxAge = (known.data?.refresh_interval ?? 0) * 1000;
    return !record || (!record.loading && (!record.data || !isWithin(maxAge, record.updatedAt)));
  };
  const refreshRanges = useEffectEvent(async (isReplaced: () => boolean) => {
    if (isPageHidden()) return;
    // Without filters, all calendars count as selected. An empty list of filters selects none.
    const selected = (config?.sources ?? []).filter(({ id }) => filters?.includes(id) ?? true);
    // Ten calendars are loaded in groups of 4, 4 and 2, each waiting for the one before. When
    // other dates replace these, requests already sent go on, but no further group starts.
    for (let first = 0; first < selected.length && !isReplaced(); first += AT_ONCE) {
      const due = selected.slice(first, first + AT_ONCE).filter(({ id }) => isDue(id));
      await Promise.all(due.map(({ id }) => dispatch(loadCalendarAsync(id, from, to))));
    }
  });
  const isRefreshed = active && isPossible && config !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: loads a new range or selection without waiting for the timer
  useEffect(() => {
    if (!isRefreshed) return;
    // Belongs to one run of the effect, so the cleanup stops only the refresh that this run
    // started.
    let isReplaced = false;
    const refresh = () => void refreshRanges(() => isReplaced);
    refresh();
    const timer = setInterval(refresh, RANGES_EVERY_MS);
    return () => {
      isReplaced = true;
      clearInterval(timer);
    };
  }, [isRefreshed, config, filters, from, to]);

  const isReachable = useIsReachable();
  const readFailed = useEffectEvent(() => {
    // The effect also runs on mount and when an outage begins, so this check is needed.
    if (!active || !isReachable) return;
    const { config: known, ranges } = getState().calendar;
    if (known.error) void dispatch(loadCalendarAsync());
    for (const { id } of config?.sources ?? [])
      if (ranges[calendarRangeKey(id, from, to)]?.error) void dispatch(loadCalendarAsync(id, from, to));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: repeats failed requests as soon as an outage is over
  useEffect(() => readFailed(), [isReachable]);

  const shown = useRef({ from, to });
  // Runs after every render, so that even a `reloadRanges` kept from an earlier render finds the
  // dates that are visible now.
  useLayoutEffect(() => {
    shown.current = { from, to };
  });
  /** Reloads the visible dates of all calendars. Other dates are reloaded when they are shown again. */
  const reloadRanges = () => {
    dispatch(calendarActions.eventsChanged());
    // These loads don't ask `isDue`: a range that was loaded a moment ago is requested again.
    const { from: first, to: end } = shown.current;
    for (const { id } of getState().calendar.config.data?.sources ?? [])
      void dispatch(loadCalendarAsync(id, first, end));
  };
  return { reloadRanges };
}
