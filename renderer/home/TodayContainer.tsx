/*
 * Connects the Today panel to the store, to the refresh timer and to the values kept through
 * todayLocalKeys. The outer component stays mounted and only hides its content, and the key on the
 * inner component discards all inner state when the session context changes. The inner component
 * takes the home state of the current account, derives the schedule, the reminders and the weekly
 * summary from it, and passes them to TodayPanel together with the actions and the runner's
 * messages.
 */
import { useEffect, useMemo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectAppAccessible } from '../bootstrap/bootstrapSelectors';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { useInAppLinkRouter } from '../links/useInAppLinkRouter';
import { useTodayActions } from './actions/useTodayActions';
import { homeAccountKey, homeContextKey } from './homeAccountKey';
import { homeActions, initialHomeState } from './homeSlice';
import { TodayPanel } from './panel/TodayPanel';
import {
  hiddenRemindersDay,
  readClosedWeek,
  readHiddenReminders,
  recordFirstWeek,
  storeClosedWeek,
} from './rules/todayLocalKeys';
import styles from './TodayContainer.module.css';
import { pickUpItems, scheduleViewOf, todaysReminders, type WeekView, weekShown } from './todayModel';
import { useOpenTodayDaily } from './useOpenTodayDaily';
import { useTodayNotes } from './useTodayNotes';
import { useTodayRefresh } from './useTodayRefresh';
import { useTodayRunner } from './useTodayRunner';
import { useTrayMeeting } from './useTrayMeeting';

/**
 * One shared object, created once. The selector below must return the same reference each time,
 * because a new empty state per call would cause a new render after each store change.
 */
const noHome = initialHomeState();

/** Returns the weekly summary, until the user closes it or its time is over. */
function useWeekView(now: number) {
  const data = useSelector(({ home }: RootState) => home.week.data);
  const [closedWeek, setClosedWeek] = useState(readClosedWeek);
  const shown = weekShown(data, closedWeek, now);
  // The memo keeps the answer while the shown week stays the same. A render caused only by a new
  // `now` therefore does not call recordFirstWeek again, which could give a different answer the
  // second time.
  const firstTime = useMemo(() => shown !== null && recordFirstWeek(shown), [shown]);
  const week: WeekView | null = shown && data ? { lines: data.lines, firstTime } : null;
  const onCloseWeek = () => {
    if (!shown) return;
    storeClosedWeek(shown);
    // The stored value is read only at mount, so the state must change too. Otherwise the summary
    // would stay visible until the next mount.
    setClosedWeek(shown);
  };
  return { week, onCloseWeek };
}

/** The Today panel of a single session. A new sign-in mounts it again. */
function TodayOfPerson({ active }: { active: boolean }) {
  const account = useSelector(homeAccountKey);
  const isAllowed = useSelector(selectAppAccessible('home'));
  const notesAvailable = useSelector((state: RootState) => selectAppAccessible('ai_notepad')(state) === true);
  const hasChat = useSelector((state: RootState) => selectAppAccessible('chat')(state) === true);
  const online = useSelector(({ navigation }: RootState) => navigation.isOnline);
  // The store can hold the data of another account. Such data counts as empty here, so it is not
  // shown to the current person.
  const home = useSelector((state: RootState) => (state.home.account === account ? state.home : noHome));

  const open = useInAppLinkRouter();
  const openBrowser = useInAppLinkRouter('browser');
  const { now, reload } = useTodayRefresh(active);
  const runner = useTodayRunner();
  const { schedule: day, connected } = home;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `scheduleViewOf` uses only these parts of `home`
  const schedule = useMemo(() => scheduleViewOf(home, account), [day, connected, account]);
  useTrayMeeting(isAllowed ? schedule : null, openBrowser);
  useOpenTodayDaily(isAllowed === true);
  const yourNotes = useTodayNotes({ active, enabled: notesAvailable, online });
  const { week, onCloseWeek } = useWeekView(now);

  const you = home.you.data;
  const actions = useTodayActions({ runner, schedule, you, now, open });
  // Only an explicit false hides the panel. While the flag is neither true nor false, the panel is
  // drawn, but the tray gets no schedule and the daily opening is not enabled. The return comes
  // after the last hook, because React needs the same hooks in the same order at each render.
  if (isAllowed === false) return null;

  // Read at each render and not kept in state, so a reminder that was just hidden is left out by
  // the next render.
  const hidden = readHiddenReminders(hiddenRemindersDay(schedule, now));
  const reminders = schedule
    ? todaysReminders(home.reminders.data?.reminders ?? [], { zone: schedule.zone, now, hidden })
    : [];
  return (
    <TodayPanel
      {...actions}
      state={home}
      active={active}
      online={online}
      reload={reload}
      open={open}
      openBrowser={openBrowser}
      selected={active ? runner.selection : null}
      select={runner.select}
      rowsHaveMoved={runner.rowsHaveMoved}
      pageHasMoved={runner.pageHasMoved}
      notice={runner.notice}
      status={runner.status}
      busy={runner.busy}
      error={runner.error}
      schedule={schedule}
      now={now}
      notesAvailable={notesAvailable}
      pickUp={notesAvailable ? pickUpItems(home.actions.data?.items ?? [], now) : []}
      yourNotes={yourNotes}
      reminders={hasChat ? reminders : []}
      you={you}
      week={week}
      onCloseWeek={onCloseWeek}
    />
  );
}

/** The Today panel. It stays mounted but hidden while another panel is open. */
export function TodayContainer({ active }: { active: boolean }) {
  const dispatch = useDispatch<AppDispatch>();
  const context = useSelector(homeContextKey);
  const isForbidden = useSelector((state: RootState) => selectAppAccessible('home')(state) === false);
  // An access flag that is not known yet does not count as forbidden, so the loaded data is reset
  // only after a definite refusal.
  useEffect(() => {
    if (isForbidden) dispatch(homeActions.reset());
  }, [dispatch, isForbidden]);
  return (
    <div className={styles.today} hidden={!active} data-testid="today">
      <TodayOfPerson key={context} active={active} />
    </div>
  );
}
