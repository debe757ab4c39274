import { DAY_MS } from '../../common/durations';
import type { NotepadActionItem } from '../aiNotepad/records/actionItemRecords';
import { messageOneLineText } from '../server/chatAdapters/listRows';
import type {
  DecisionRequest,
  FocusItem,
  ReminderItem,
  ScheduleEvent,
  ScheduleInvite,
  TeamOut,
  WeekAnswer,
  WeekLine,
} from './homeSchemas';
import type { HomeState } from './homeSlice';
import { mergeEvents } from './rules/dayEvents';
import { focusRowKey, requestRowKey } from './rules/rowKeys';
import { zonedDayNumber } from './rules/todayLabels';

/** The day as Today shows it, of the company's calendar and of those that the person has connected. */
export interface ScheduleView {
  /** Year, month and day joined by hyphens; null before the first answer. */
  date: string | null;
  zone: string;
  events: ScheduleEvent[];
  nextDayFirst: ScheduleEvent | null;
  invites: { total: number; items: ScheduleInvite[] } | null;
  /** What one can answer to an invitation. */
  states: string[];
  requireDeclineReason: boolean;
  loading: boolean;
  /** Nothing is known of the day. */
  failed: boolean;
  /** Some calendars are missing, or as they were a while ago. */
  someFailed: boolean;
  hasConnected: boolean;
  integrationsPath: string | null;
  teamOut: TeamOut | null;
}

export interface TodayReminderEntry {
  reminder: ReminderItem;
  /** When it was delivered, or will be. */
  at: string;
  delivered: boolean;
  text: string;
}

/** The row whose drawer is open. */
export type TodaySelection = { kind: 'request'; row: DecisionRequest } | { kind: 'focus'; row: FocusItem };

export const selectionKey = (selection: TodaySelection): string =>
  selection.kind === 'request' ? requestRowKey(selection.row) : focusRowKey(selection.row);

export interface WeekView {
  lines: WeekLine[];
  /** The first week that was ever shown on this device. */
  firstTime: boolean;
}

const DEFAULT_STATES = ['yes', 'no'];
const PICK_UP_COUNT = 3;
const PICK_UP_MS = 14 * DAY_MS;
const REMINDER_LENGTH = 140;

/** Null where the person has no schedule, or what is known is another person's. */
export function scheduleViewOf({ account, schedule, connected }: HomeState, ownAccount: string): ScheduleView | null {
  if (account !== ownAccount || schedule.forbidden) return null;
  const { data } = schedule;
  const degraded = [data, connected.data].some((answer) => Boolean(answer?.degraded.length));
  return {
    date: data?.date ?? null,
    zone: data?.time_zone ?? 'UTC',
    events: mergeEvents(data?.events, connected.data?.events),
    nextDayFirst: data?.next_day_first ?? null,
    invites: data?.invites ?? null,
    states: data?.rsvp?.states ?? DEFAULT_STATES,
    requireDeclineReason: data?.rsvp?.require_decline_reason === true,
    loading: schedule.loading,
    failed: schedule.error !== null && !data,
    someFailed:
      degraded || (data !== null && schedule.error !== null) || (connected.error !== null && !connected.forbidden),
    hasConnected: data?.has_connected_calendar !== false,
    integrationsPath: data?.integrations_path ?? null,
    teamOut: data?.team_out ?? null,
  };
}

const timeOf = (text: string | null | undefined): number => Date.parse(text ?? '') || 0;

/** What was left to do in the meetings of the last two weeks, the latest first. */
export function pickUpItems(items: readonly NotepadActionItem[], now: number): NotepadActionItem[] {
  const metAt = ({ meeting, created_at: createdAt }: NotepadActionItem) =>
    timeOf(meeting?.occurred_at) || timeOf(createdAt);
  return items
    .filter((item) => !item.done && item.status !== 'completed' && metAt(item) >= now - PICK_UP_MS)
    .sort((a, b) => metAt(b) - metAt(a))
    .slice(0, PICK_UP_COUNT);
}

function toReminderEntry(reminder: ReminderItem, now: number, isToday: (time: number) => boolean) {
  const { state, delivered_at: deliveredAt, remind_at: remindAt, message } = reminder;
  const delivered = state === 'completed' && Boolean(deliveredAt);
  const at = (delivered ? deliveredAt : remindAt) ?? '';
  const time = timeOf(at);
  if (!time || !isToday(time) || (!delivered && time < now)) return [];
  const text = messageOneLineText(message ?? {});
  return [{ reminder, at, delivered, text: [...text].slice(0, REMINDER_LENGTH).join('') }];
}

/** The reminders of the day: those that came, the last one first, then those to come. */
export function todaysReminders(
  reminders: readonly ReminderItem[],
  { zone, now, hidden }: { zone: string; now: number; hidden: ReadonlySet<number> },
): TodayReminderEntry[] {
  const today = zonedDayNumber(now, zone);
  const entries = reminders
    .filter(({ available, message, id }) => available !== false && message && !hidden.has(id))
    .flatMap((reminder) => toReminderEntry(reminder, now, (time) => zonedDayNumber(time, zone) === today));
  const byTime = (a: TodayReminderEntry, b: TodayReminderEntry) => timeOf(a.at) - timeOf(b.at);
  const [came, toCome] = [true, false].map((delivered) => entries.filter((entry) => entry.delivered === delivered));
  return [...(came ?? []).sort(byTime).reverse(), ...(toCome ?? []).sort(byTime)];
}

/** The week that is to be shown; null when there is none, or the person has closed it. */
export function weekShown(week: WeekAnswer | null, closedWeek: string, now: number): string | null {
  if (week?.state !== 'shown' || !week.week_of || week.week_of === closedWeek) return null;
  const isOver = Boolean(week.shows_until) && !(timeOf(week.shows_until) > now);
  return isOver ? null : week.week_of;
}
