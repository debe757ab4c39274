// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { pickRecentNotes } from './rules/noteRules';
import { daysOffLabel, reviewDueLabel, rowIconClass, todayWhenLabel } from './rules/todayLabels';
import {
  claimDailyOpening,
  hiddenRemindersDay,
  hideReminder,
  readHiddenReminders,
  recordFirstWeek,
  setOpenFirstEachDay,
  todayDayStamp,
} from './rules/todayLocalKeys';
import { pickUpItems, todaysReminders, weekShown } from './todayModel';

/**
 * The schedule's zone, which is four hours behind UTC on this date, so `now` is 10:00 AM there.
 * The expected days and clock times below follow from it.
 */
const zone = 'America/New_York';
/** It is Friday morning in New York, and already Friday night in Tokyo. */
const now = Date.parse('2024-09-06T14:00:00Z');
const hour = 3_600_000;
/**
 * Hours are relative to `now`, and negative ones lie in the past. For example, `at(14.5)` is 04:30
 * UTC on 7 September, which is 12:30 AM in New York and so already the next day.
 */
const at = (hours: number) => new Date(now + hours * hour).toISOString();

// Hidden reminders, the daily opening and the first week are kept between calls, so one test's
// records would change the results of the next.
beforeEach(() => localStorage.clear());

describe('Today opens automatically if the user has chosen that', () => {
  it('opens Today once a day, and a day begins at four in the morning', () => {
    // These dates are built from local parts, where month 8 is September, so the four o'clock
    // limit is tested in whatever zone the computer uses.
    const [evening, night, morning] = [
      new Date(2024, 8, 6, 10),
      new Date(2024, 8, 7, 3, 59),
      new Date(2024, 8, 7, 4),
    ].map(Number) as [number, number, number];
    expect([evening, night, morning].map(todayDayStamp)).toEqual(['2024-09-06', '2024-09-06', '2024-09-07']);
    expect(claimDailyOpening(evening)).toBe(false);
    setOpenFirstEachDay(true, evening);
    // The order of the claims matters, because a successful claim uses up the day. Switching the
    // option on in the evening already counts for 6 September, so 3:59 AM gets false too. 4:00 AM
    // starts a new day and gets true once.
    expect([evening, night, morning, morning].map(claimDailyOpening)).toEqual([false, false, true, false]);
    setOpenFirstEachDay(false, morning);
    expect(claimDailyOpening(morning + 24 * hour)).toBe(false);
  });

  it('never opens Today automatically when local storage fails', () => {
    // The option was chosen two days earlier, so today would still be unclaimed. The false below
    // therefore comes from the failed write and not from a day that was already used.
    setOpenFirstEachDay(true, now - 48 * hour);
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new Error('full');
    });
    expect(claimDailyOpening(now)).toBe(false);
  });
});

it('shows the reminders of the current day in the schedule’s time zone', () => {
  const reminder = (id: number, fields: object) => ({
    id,
    state: 'pending',
    remind_at: at(1),
    message: { body: `  Call **Ann** &amp;\n Bo ${id} ` },
    ...fields,
  });
  // Hiding counts for one day only: reminder 1 was hidden the day before and is shown again, while
  // reminder 2 stays out.
  hideReminder('2024-09-05', 1);
  hideReminder('2024-09-06', 2);
  const reminders = [
    reminder(1, { state: 'completed', delivered_at: at(-3) }),
    reminder(2, { state: 'completed', delivered_at: at(-3) }),
    reminder(3, { state: 'completed', delivered_at: at(-1) }),
    reminder(4, { remind_at: at(5) }),
    reminder(5, { message: { body: '' } }),
    reminder(6, { remind_at: at(-1) }),
    // In New York, this reminder is for the next day. In Los Angeles, it would still be for today.
    reminder(7, { remind_at: at(14.5) }),
    reminder(8, { state: 'completed', delivered_at: at(-11) }),
    reminder(9, { available: false }),
  ];
  // Reminder 6 is left out because it is pending and its time has passed, 8 because it was
  // delivered at 11 PM the day before, and 9 because it is unavailable. Delivered ones run
  // backwards in time (3, then 1), pending ones forwards (5, then 4).
  const shown = todaysReminders(reminders, { zone, now, hidden: readHiddenReminders('2024-09-06') });
  expect(shown.map(({ reminder: { id }, delivered, text }) => [id, delivered, text])).toEqual([
    [3, true, 'Call Ann & Bo 3'],
    [1, true, 'Call Ann & Bo 1'],
    [5, false, 'Sent an attachment'],
    [4, false, 'Call Ann & Bo 4'],
  ]);
});

it('a reminder that was marked as done while the schedule was missing stays hidden when the schedule loads', () => {
  hideReminder('2024-09-06', 1);
  // At 1 AM, the day stamp for opening Today would still be 5 September. Hidden reminders need the
  // calendar day instead, or this one would be missing from the set for 6 September.
  hideReminder(hiddenRemindersDay(null, Number(new Date(2024, 8, 6, 1))), 2);
  expect([...readHiddenReminders('2024-09-06')]).toEqual([1, 2]);
});

it('shows open action items from meetings of the last two weeks', () => {
  const item = (id: string, days: number, fields: object = {}) => ({
    id,
    created_at: at(0),
    meeting: { id, occurred_at: at(-24 * days) },
    ...fields,
  });
  const items = [
    item('old', 15),
    item('done', 1, { done: true }),
    item('closed', 1, { status: 'completed' }),
    item('c', 13),
    item('a', 1),
    item('b', 2),
    item('d', 14.5, { meeting: null, created_at: at(-24 * 13.5) }),
  ];
  // Without a meeting, the creation time counts, so `d` is 13.5 days old and within the limit. It
  // is missing only because three newer items come first.
  expect(pickUpItems(items as never, now).map(({ id }) => id)).toEqual(['a', 'b', 'c']);
});

it('lists pinned notes first, and leaves out empty and deleted notes', () => {
  const notes = [
    { id: 1, title: 'Old', updated_at: at(-9) },
    { id: 2, title: ' ', excerpt: null, updated_at: at(0) },
    { id: 3, title: 'Gone', deleted_at: at(0), updated_at: at(0) },
    { id: 4, title: 'New', updated_at: at(-1) },
    { id: 5, title: 'Pinned', pinned: true, pinned_at: at(-99) },
  ];
  expect(pickRecentNotes(notes as never).map(({ id }) => id)).toEqual([5, 4, 1]);
});

it('shows the weekly summary until it is closed or has expired', () => {
  const week = { state: 'shown', week_of: '2024-09-02', shows_until: at(1), company_enabled: true } as never;
  expect(weekShown(week, '', now)).toBe('2024-09-02');
  expect(weekShown(week, '2024-09-02', now)).toBeNull();
  // The end time itself no longer counts: at exactly `shows_until`, the summary is gone.
  expect(weekShown(week, '', now + hour)).toBeNull();
  expect([recordFirstWeek('2024-09-02'), recordFirstWeek('2024-09-02'), recordFirstWeek('2024-09-09')]).toEqual([
    true,
    true,
    false,
  ]);
});

// Calendar days decide, not elapsed hours: eleven hours ago was 11 PM, hence "yesterday". A week
// ago was also a Friday, so a date replaces the weekday.
it.each([
  [at(-1), 'today 9:00 AM'],
  [at(2), 'today 12:00 PM'],
  [at(-11), 'yesterday'],
  [at(-24 * 3), 'Tuesday'],
  [at(-24 * 7), 'Aug 30'],
  ['2023-09-06T14:00:00Z', 'Sep 6, 2023'],
  ['soon', null],
])('describes the time %s as %j', (time, label) => {
  expect(todayWhenLabel(time, zone, now)).toBe(label);
});

it.each([
  [at(-1), 'overdue since Sep 6'],
  [at(1), 'due today'],
  [at(15), 'due tomorrow'],
  [at(24 * 3), 'due Monday'],
  [at(24 * 150), 'due Feb 3, 2025'],
])('describes a review that is due at %s as %j', (time, label) => {
  expect(reviewDueLabel(time, zone, now)).toBe(label);
});

it('shows the days of a leave, and reads the name of an icon from its CSS classes', () => {
  expect(['2024-09-06', '2024-09-09', '2024-09-16'].map((end) => daysOffLabel('2024-09-06', end))).toEqual([
    'Friday',
    'Friday to Monday',
    'Friday to Sep 16',
  ]);
  expect(['fa-light fa-fw fa-umbrella-beach', 'fa-light', null].map((text) => rowIconClass(text, 'check'))).toEqual([
    'umbrella-beach',
    'check',
    'check',
  ]);
});
