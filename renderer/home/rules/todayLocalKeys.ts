import { HOUR_MS } from '../../../common/durations';

/*
 * What Today keeps on this device. A storage that can't be read counts as empty, and one that can't be written changes
 * nothing.
 */

const OPEN_DAILY = 'today.openFirstEachDay';
const OPENED_ON = 'today.openedOn';
const HIDDEN_REMINDERS = 'today.hiddenReminders';
const CLOSED_WEEK = 'today.weekClosed';
const FIRST_WEEK = 'today.weekFirstShown';

/** Whoever works past midnight is still in the day before. */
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

/** The date of the working day that a moment belongs to, by the machine's clock. */
export function todayDayStamp(time: number): string {
  const day = new Date(time - DAY_STARTS_MS);
  const pad = (part: number, digits = 2) => String(part).padStart(digits, '0');
  return [pad(day.getFullYear(), 4), pad(day.getMonth() + 1), pad(day.getDate())].join('-');
}

export const isOpenFirstEachDay = (): boolean => read(OPEN_DAILY) === '1';

/** Today opens by itself from the next day on, not at once. */
export function setOpenFirstEachDay(isOn: boolean, now: number): void {
  write(OPEN_DAILY, isOn ? '1' : null);
  if (isOn) write(OPENED_ON, todayDayStamp(now));
}

/** Whether Today is to open by itself now; each day once. */
export function takeDailyOpening(now: number): boolean {
  const day = todayDayStamp(now);
  return isOpenFirstEachDay() && read(OPENED_ON) !== day && write(OPENED_ON, day);
}

/** The day for which reminders are hidden: the schedule's, or the machine's while that isn't known. */
export const hiddenRemindersDay = (schedule: { date: string | null } | null, now: number): string =>
  schedule?.date ?? new Date(now).toDateString();

/** The delivered reminders that the person is done with; they come back to nobody but a new day. */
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

/** Remembers the first week that was ever shown here, and tells whether it is this one. */
export function noteFirstWeek(week: string): boolean {
  const first = read(FIRST_WEEK);
  if (!first) write(FIRST_WEEK, week);
  return !first || first === week;
}
