import dayjs from 'dayjs';
import { HOUR_MS } from '../../../common/durations';

/* Settings that the Today panel stores on this device. If local storage fails, the defaults are used. */

const OPEN_DAILY = 'today.openFirstEachDay';
const OPENED_ON = 'today.openedOn';
const HIDDEN_REMINDERS = 'today.hiddenReminders';
const CLOSED_WEEK = 'today.weekClosed';
const FIRST_WEEK = 'today.weekFirstShown';

/** For the daily opening of Today, a day begins at four in the morning, because some users work past midnight. */
const DAY_STARTS_MS = 4 * HOUR_MS;

function read(key: string): string {
  try {
    return localStorage.getItem(key) ?? '';
  } catch {
    return '';
  }
}

function write(key: string, value: string | null): boolean {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

/**
 * Returns the current date in the computer's time zone, for example 2024-09-06. Before four in the morning, returns the
 * previous date.
 */
export const todayDayStamp = (time: number): string => dayjs(time - DAY_STARTS_MS).format('YYYY-MM-DD');

export const isOpenFirstEachDay = (): boolean => read(OPEN_DAILY) === '1';

/** Sets whether Today opens automatically once a day. The first time is on the next day, not immediately. */
export function setOpenFirstEachDay(isOn: boolean, now: number): void {
  write(OPEN_DAILY, isOn ? '1' : null);
  if (isOn) write(OPENED_ON, todayDayStamp(now));
}

/** Returns true at the first call of each day, if the user wants Today to open automatically. */
export function claimDailyOpening(now: number): boolean {
  const day = todayDayStamp(now);
  return isOpenFirstEachDay() && read(OPENED_ON) !== day && write(OPENED_ON, day);
}

/**
 * Returns the schedule's date for `readHiddenReminders`, or the computer's date until the schedule has loaded. Both
 * have the same form, so that hidden reminders don't come back when the schedule loads.
 */
export const hiddenRemindersDay = (schedule: { date: string | null } | null, now: number): string =>
  schedule?.date ?? dayjs(now).format('YYYY-MM-DD');

/**
 * Returns the IDs of delivered reminders that the user has marked as done on this day. These reminders stay hidden
 * until the day ends.
 */
export function readHiddenReminders(day: string): Set<number> {
  try {
    const hidden = JSON.parse(read(HIDDEN_REMINDERS) || 'null');
    return new Set(hidden?.day === day && Array.isArray(hidden.ids) ? hidden.ids : []);
  } catch {
    return new Set();
  }
}

export function hideReminder(day: string, id: number): void {
  write(HIDDEN_REMINDERS, JSON.stringify({ day, ids: [...readHiddenReminders(day).add(id)] }));
}

export const readClosedWeek = (): string => read(CLOSED_WEEK);
export const storeClosedWeek = (week: string): void => void write(CLOSED_WEEK, week);

/** Returns true if `week` is the first week whose summary was shown on this device. The first call stores its week. */
export function recordFirstWeek(week: string): boolean {
  const first = read(FIRST_WEEK);
  if (!first) write(FIRST_WEEK, week);
  return !first || first === week;
}
