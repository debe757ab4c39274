/*
 * Connects the calendar panel and its drawer to the Redux store. The stored calendar state, window
 * width and current date are turned into one model, whose date range drives refreshing and whose
 * data feeds both the panel and the drawer. Panel actions that would replace the drawer's content
 * pass through a shared guard, so unsaved edits are asked about first and nothing interrupts a
 * change in progress. View, date and source filter changes skip that guard and go straight to the
 * store. The outer component keys the inner one by user context and resets the calendar state when
 * access is denied.
 */
import { useEffect, useMemo, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { selectAppAccessible } from '../bootstrap/bootstrapSelectors';
import { DiscardChangesDialog } from '../foundation/controls/DiscardChangesDialog';
import { useDiscardGuard } from '../foundation/controls/useDiscardGuard';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { homeAccountKey, homeContextKey } from '../home/homeAccountKey';
import { useInAppLinkRouter } from '../links/useInAppLinkRouter';
import styles from './CalendarContainer.module.css';
import { calendarModel, calendarZone } from './calendarModel';
import { calendarActions, noCalendar } from './calendarSlice';
import { CalendarDrawer } from './drawer/CalendarDrawer';
import { useCalendarDrawer } from './drawer/useCalendarDrawer';
import { useCalendarIntent } from './drawer/useCalendarIntent';
import { useUnsavedCalendarGuard } from './drawer/useUnsavedCalendarGuard';
import { proposedDate, proposedHour, slotDraft } from './event/eventDraftRules';
import { loadCalendarAsync } from './loadCalendarAsync';
import { useCalendarRefresh } from './useCalendarRefresh';
import { CalendarPanel } from './views/CalendarPanel';
import { dateAt } from './views/calendarDates';

/**
 * Window width in CSS pixels. The comparison is strict, so 699 counts as narrow and 700 does not.
 */
const NARROW = 700;

function useIsNarrow(): boolean {
  const [isNarrow, setNarrow] = useState(() => window.innerWidth < NARROW);
  useEffect(() => {
    const measure = () => setNarrow(window.innerWidth < NARROW);
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, []);
  return isNarrow;
}

/**
 * Uses the stored calendar only if it belongs to the current account. Otherwise the shared
 * noCalendar constant stands in, so one account's events never appear under another; being a
 * constant, it also gives the selector a stable reference.
 */
function useCalendarModel(narrow: boolean) {
  const account = useSelector(homeAccountKey);
  const calendar = useSelector((state: RootState) =>
    state.calendar.account === account ? state.calendar : noCalendar,
  );
  // Computed on every render, but the memo below compares it by value. Renders on the same day
  // reuse the model, and the first render after midnight in the calendar's zone rebuilds it.
  const today = dateAt(Date.now(), calendarZone(calendar));
  const model = useMemo(() => calendarModel(calendar, narrow, today), [calendar, narrow, today]);
  return { calendar, model };
}

/** The calendar of one user. Another user or session gets a new instance. */
function CalendarOfPerson({ active }: { active: boolean }) {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const context = useSelector(homeContextKey);
  const online = useSelector(({ navigation }: RootState) => navigation.isOnline);
  const narrow = useIsNarrow();
  const { calendar, model } = useCalendarModel(narrow);
  const { config, zone, anchor, range, sources, view, events, complete } = model;
  // The hook order follows the data: the model supplies the range, the refresh hook needs that
  // range, and the drawer needs the reloadRanges it returns.
  const { reloadRanges } = useCalendarRefresh(active, range);
  const drawer = useCalendarDrawer(active, model, reloadRanges);
  const browse = useInAppLinkRouter('browser');

  const { requestDiscard, discardDialogProps } = useDiscardGuard(drawer.unsaved, {
    message: translator.__('calendar_unsaved'),
    resetKey: `${context} ${active}`,
  });
  // While the drawer is changing something, the step is dropped, not queued, so the user has to
  // repeat the action afterwards.
  const guarded = (step: () => void) => {
    if (!drawer.isChanging()) requestDiscard(step);
  };
  // Closes the drawer before running the step. The order matters because steps such as opening the
  // settings or a day agenda show new drawer content, which a later close would remove.
  const leaving = (step?: () => void) =>
    guarded(() => {
      drawer.close();
      step?.();
    });
  // Closes the drawer only if it held unsaved changes when the page was requested; otherwise it
  // stays open. continueInBrowser, in contrast, closes it every time.
  const openPage = (path: string) => {
    const { unsaved } = drawer;
    guarded(() => {
      if (unsaved) drawer.close();
      browse(path);
    });
  };
  const continueInBrowser = (path: string) => leaving(() => browse(path));
  useUnsavedCalendarGuard({ active, unsaved: drawer.unsaved, isChanging: drawer.isChanging, leave: leaving });
  // The first argument stays false until the panel is active and the drawer is restored.
  useCalendarIntent(active && drawer.isRestored, drawer, guarded);

  const filter = (ids: string[]) => dispatch(calendarActions.filtersChanged(ids));
  const allSources = sources.map(({ id }) => id);
  const toggleSource = (id: string) => {
    // Reads the store at click time, so quick successive toggles build on each other. Null filters
    // mean every source is shown: with sources a, b and c, toggling b stores [a, c], and toggling
    // it again stores [a, c, b]. An empty list is not null, so toggling a from there stores just
    // [a].
    const shown = getState().calendar.filters ?? allSources;
    filter(shown.includes(id) ? shown.filter((each) => each !== id) : [...shown, id]);
  };
  const isSettings = drawer.mode === 'settings';
  // In the panel's create callback, the default hour is derived from the date, so the date
  // parameter must come first. A call with only a date gets the proposed hour for that date. In
  // the settings callback, open = false makes the step do nothing, leaving just the close.
  return (
    <>
      <CalendarPanel
        config={config}
        online={online}
        narrow={narrow}
        view={view}
        anchor={anchor}
        events={events}
        sources={sources}
        complete={complete}
        days={range.days}
        settingsOpen={active && config !== null && isSettings}
        settingsError={isSettings ? drawer.error : null}
        busy={drawer.busy}
        error={calendar.config.error}
        loading={calendar.config.loading}
        settings={(open) => leaving(() => open && drawer.show({ mode: 'settings' }))}
        saveDefault={drawer.saveDefaultView}
        select={(event) => guarded(() => drawer.openCalendarEvent(event))}
        create={(date = proposedDate(anchor, range.days, zone), hour = proposedHour(date, zone)) =>
          guarded(() => drawer.openNewEvent(slotDraft(date, hour, zone)))
        }
        refresh={drawer.refreshAll}
        retry={(source) => void dispatch(loadCalendarAsync(source, range.from, range.to))}
        changeView={(next) => dispatch(calendarActions.viewChanged(next))}
        // Today is stored as an empty text, as after a click on "Today". The calendar then shows the new day after midnight.
        changeDate={(date) => dispatch(calendarActions.anchorChanged(date === dateAt(Date.now(), zone) ? '' : date))}
        toggleSource={toggleSource}
        clearSources={() => filter([])}
        resetSources={() => filter(allSources)}
        dayAgenda={(date) =>
          leaving(() => {
            drawer.forgetListScroll();
            drawer.show({ mode: 'day', date, back: null });
          })
        }
        invites={() => leaving(() => drawer.openPendingInvites())}
        open={openPage}
      />
      <CalendarDrawer
        active={active}
        online={online}
        model={model}
        drawer={drawer}
        guarded={guarded}
        leaving={leaving}
        openPage={openPage}
        continueInBrowser={continueInBrowser}
      />
      <DiscardChangesDialog {...discardDialogProps} />
    </>
  );
}

/** The calendar panel. It stays mounted but hidden while another panel is open. */
export function CalendarContainer({ active }: { active: boolean }) {
  const dispatch = useDispatch<AppDispatch>();
  const context = useSelector(homeContextKey);
  const isForbidden = useSelector((state: RootState) => selectAppAccessible('calendar')(state) === false);
  // Only an exact false triggers the reset; any other selector result leaves the calendar state
  // alone. This runs even while the panel is hidden, because the container stays mounted.
  useEffect(() => {
    if (isForbidden) dispatch(calendarActions.reset());
  }, [dispatch, isForbidden]);
  // A changed key remounts the inner component, which discards the hook state it held for the
  // previous context.
  return (
    <div className={styles.calendar} hidden={!active}>
      <CalendarOfPerson key={context} active={active} />
    </div>
  );
}
