/*
 * Checks the wording of the schedule, the invitations and the weekly summary, and the rules for
 * leave requests and status suggestions. Most cases are rows of a table that pair an input with
 * the exact text or result. The current time is passed in as an argument where it matters, so the
 * results don't depend on the real clock. Small builders fill in the fields that a case doesn't
 * care about, and casts let incomplete records through, so a function that starts to read another
 * field may need more data here.
 */
import { expect, it, test, vi } from 'vitest';
import type { OwnStatus } from '../server/chatAdapters/records';
import { suggestStatus } from './actions/statusSuggestion';
import type { LeaveType, ScheduleEvent, ScheduleInvite, WeekLine } from './homeSchemas';
import { inviteDayLabel } from './schedule/inviteDayLabel';
import { scheduleList } from './schedule/scheduleList';
import { scheduleTimeLabel } from './schedule/scheduleTimeLabel';
import type { ScheduleView, TodayReminderEntry } from './todayModel';
import { canBeHalfDay, leaveDays, needsDocument } from './you/leaveRequestRules';
import { weekLineText } from './you/weekLineText';

// Reads find nothing stored. Imports are evaluated before this line, so the stub serves only reads
// that happen later, when the tested functions run.
vi.stubGlobal('localStorage', { getItem: () => null });

const at = (time: string) => `2024-09-06T${time}:00Z`;
/**
 * The start time doubles as key and title, so a test can recognize an event in a list by its time.
 */
const event = (start: string, end = start): ScheduleEvent => ({
  key: start,
  title: start,
  start: at(start),
  end: at(end),
  all_day: false,
  source: 'native',
});

// At 08:50 the start is 70 minutes away, beyond the 60-minute limit for a countdown, so the full
// range is shown. At 09:44 it is 16 minutes away.
test.each([
  ['08:50', '10:00 AM – 11:00 AM'],
  ['09:44', 'In 16 min · 10:00 AM'],
  ['10:30', 'Now · until 11:00 AM'],
])('at %s, describes the time of an event from 10 to 11 o’clock as %j', (now, label) => {
  const text = scheduleTimeLabel(event('10:00', '11:00'), 'UTC', Date.parse(at(now)));
  // The time formatter may put a narrow no-break space before AM and PM. It is replaced so that
  // the expected texts can use plain spaces.
  expect(text.replaceAll('\u202f', ' ')).toBe(label);
});

it('an invitation to an all-day event shows the same date in every time zone', () => {
  // A date without a time is parsed as midnight UTC, which is still 27 December in Los Angeles.
  // Converting it to the viewer's zone would show the wrong day there.
  const invite = { start_utc: '2026-12-28', all_day: true } as ScheduleInvite;
  const zones = ['America/Los_Angeles', 'UTC', 'Pacific/Auckland'];
  expect(zones.map((zone) => inviteDayLabel(invite, zone))).toEqual(zones.map(() => 'Mon, Dec 28'));
});

it('lists delivered reminders first, and an event before a reminder for the same time', () => {
  const reminder = (time: string, delivered: boolean) => ({ at: at(time), delivered }) as TodayReminderEntry;
  const reminders = [reminder('09:00', true), reminder('14:00', false), reminder('14:30', false)];
  const list = scheduleList([event('13:30'), event('14:30')], reminders);
  expect(list.map((entry) => ('event' in entry ? entry.event.title : entry.reminder.at.slice(11, 16)))).toEqual([
    '09:00',
    '13:30',
    '14:00',
    '14:30',
    '14:30',
  ]);
  // Both entries at 14:30 look the same in the list above, so this tells them apart: the event
  // must be the first of the two.
  expect('event' in (list[3] ?? {})).toBe(true);
});

// Counts are derived: 3 sent and 2 received make 5 messages, and 5 people minus 2 names leave 3
// more. The kind `constructor` is also an inherited property of plain objects, so a bare lookup by
// kind would find something where null is expected.
test.each<[WeekLine, string | null]>([
  [
    {
      kind: 'messages',
      sent: 3,
      received: 2,
      conversations: 1,
      top: [
        { type: 'room', name: 'a' },
        { type: 'room', name: 'b' },
      ],
    },
    '5 messages in one conversation: 3 sent, 2 received. Most with #a and #b.',
  ],
  [{ kind: 'messages', sent: 0 }, null],
  [{ kind: 'recognized_by', names: ['Ann', 'Ben'], count: 5 }, 'Ann and Ben and 3 more recognized you.'],
  [{ kind: 'clip_watched', title: 'T', views: 2, viewers: 1 }, 'Your clip “T” was watched 2 times by one person.'],
  [{ kind: 'clip_watched', title: 'T', views: 1, viewers: 4 }, 'Your clip “T” was watched once.'],
  [{ kind: 'post_acknowledged', acknowledged: 3 }, null],
  [{ kind: 'meetings', meetings: 1, noted: 1 }, 'One meeting this week. Notepad took notes in 1.'],
  [{ kind: 'reactions', received: 1 }, 'Your messages got a reaction.'],
  [{ kind: 'constructor' }, null],
])('converts the line %j of the weekly summary to %j', (line, text) => {
  expect(weekLineText(line)).toBe(text);
});

it('the number of days determines whether a leave needs a document, and whether it can be half a day', () => {
  // Both the first and the last day count: 29, 30 and 31 March and 1 April make 4. An end before
  // the start gives 0, not a negative number.
  expect([leaveDays('2024-03-29', '2024-04-01'), leaveDays('2024-03-29', '2024-03-28'), leaveDays('', '')]).toEqual([
    4, 0, 0,
  ]);
  const type: LeaveType = {
    id: 1,
    name: 'Sick',
    half_day: true,
    documentation_required: true,
    documentation_threshold_days: 2,
  };
  // The threshold itself is still allowed: with 2, a document is needed from the third day on.
  expect([1, 2, 3].map((days) => needsDocument(type, days))).toEqual([false, false, true]);
  expect([1, 2].map((days) => canBeHalfDay(type, days))).toEqual([true, false]);
});

const status = (own: Partial<OwnStatus>): OwnStatus => ({
  emoji: null,
  text: null,
  expiresAt: null,
  dnd: false,
  dndUntil: null,
  outOfOffice: false,
  ...own,
});
const monday = { start_date: '2024-09-09', end_date: '2024-09-20' };
const lunch = { text: 'Lunch', updatedAt: Date.parse('2024-09-04T10:00:00Z') };

// The leave is suggested four days before it starts, but not five days before or once it has
// begun. It also stays away if the user is out of office or the status already lasts until the
// leave's end. An old status turns stale by the next day, not after two hours, and a coming leave
// takes precedence over it.
test.each<[string, Partial<OwnStatus>, object | null, string | undefined]>([
  ['2024-09-04', {}, monday, undefined],
  ['2024-09-05', {}, monday, 'leave'],
  ['2024-09-09', {}, monday, undefined],
  ['2024-09-05', { outOfOffice: true }, monday, undefined],
  ['2024-09-05', { text: 'On leave', expiresAt: Date.parse('2024-09-20T23:59:00Z') }, monday, undefined],
  ['2024-09-05', lunch, null, 'stale'],
  ['2024-09-05', lunch, monday, 'leave'],
  ['2024-09-04', lunch, null, undefined],
])('on %s, with the status %j and the coming leave %j, the status suggestion is: %s', (date, own, next, kind) => {
  const now = Date.parse(`${date}T12:00:00Z`);
  const schedule = { date, zone: 'UTC' } as ScheduleView;
  const you = { time_off: { next_approved: next } } as never;
  const suggested = suggestStatus({ own: status(own), schedule, you, now });
  expect(suggested?.kind).toBe(kind);
  // The server rejects a Do Not Disturb time of a week or more. So Do Not Disturb ends earlier than the leave.
  if (suggested?.kind === 'leave') {
    // Do Not Disturb ends one minute short of seven days after `now`, which is 5 September at
    // 12:00.
    expect([suggested.expiresAt, suggested.dndUntil]).toEqual(['2024-09-20T23:59:00.000Z', '2024-09-12T11:59:00.000Z']);
  }
});

// Both ends are 23:59 on 6 September in the schedule's zone, which is 12 hours ahead of UTC in
// Auckland and 7 behind in Los Angeles. The leave is over in under a week, so both times are
// equal.
test.each([
  ['Pacific/Auckland', '2024-09-06T11:59:00.000Z'],
  ['America/Los_Angeles', '2024-09-07T06:59:00.000Z'],
])('in %s, notifications are paused until the last day of the leave is over', (zone, end) => {
  const schedule = { date: '2024-09-04', zone } as ScheduleView;
  const you = { time_off: { next_approved: { start_date: '2024-09-05', end_date: '2024-09-06' } } } as never;
  const suggested = suggestStatus({ own: status({}), schedule, you, now: Date.parse('2024-09-04T12:00:00Z') });
  expect(suggested).toMatchObject({ expiresAt: end, dndUntil: end });
});
