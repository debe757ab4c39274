import { DAY_MS } from '../../common/durations';
import type { NotepadActionItem } from '../aiNotepad/records/actionItemRecords';
import { getUserTimeZone } from '../foundation/dates/timeZones';
import { desanitize } from '../foundation/messageText/htmlEntities';
import { markdownToPlainText } from '../foundation/messageText/markdownToPlainText';
import { translator } from '../foundation/text/translator';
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

/** The schedule, merged from the company's calendar and the user's connected calendars. */
export interface ScheduleView {
  /** For example 2024-09-06. Null before the schedule has loaded. */
  date: string | null;
  zone: string;
  events: ScheduleEvent[];
  nextDayFirst: ScheduleEvent | null;
  invites: { total: number; items: ScheduleInvite[] } | null;
  /** The possible replies to an invitation, for example yes and no. */
  states: string[];
  requireDeclineReason: boolean;
  loading: boolean;
  /** True when there is no schedule because it could not be loaded. */
  failed: boolean;
  /** True when some calendars are missing or outdated. */
  someFailed: boolean;
  hasConnected: boolean;
  integrationsPath: string | null;
  teamOut: TeamOut | null;
}

export interface TodayReminderEntry {
  reminder: ReminderItem;
  /** The time at which the reminder was or will be delivered. */
  at: string;
  delivered: boolean;
  text: string;
}

/** The row whose details are open. */
export type TodaySelection = { kind: 'request'; row: DecisionRequest } | { kind: 'focus'; row: FocusItem };

export const selectionKey = (selection: TodaySelection): string =>
  selection.kind === 'request' ? requestRowKey(selection.row) : focusRowKey(selection.row);

export interface WeekView {
  lines: WeekLine[];
  /** True if this is the first weekly summary that was ever shown on this device. */
  firstTime: boolean;
}

const DEFAULT_STATES = ['yes', 'no'];
const PICK_UP_COUNT = 3;
const PICK_UP_MS = 14 * DAY_MS;
const REMINDER_LENGTH = 140;

/**
 * Returns the schedule as it is shown. Null when the user has no access to it, or when the data belongs to another
 * user.
 */
export function scheduleViewOf({ account, schedule, connected }: HomeState, ownAccount: string): ScheduleView | null {
  if (account !== ownAccount || schedule.forbidden) return null;
  const { data } = schedule;
  const degraded = [data, connected.data].some((response) => Boolean(response?.degraded.length));
  return {
    date: data?.date ?? null,
    zone: data?.time_zone ?? getUserTimeZone(),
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

/**
 * Returns up to three open action items from meetings of the last two weeks. Those from the latest meetings come first.
 */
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
  const text =
    markdownToPlainText(desanitize(messageOneLineText(message ?? {}))) || translator.__('chat_sent_an_attachment');
  return [{ reminder, at, delivered, text: [...text].slice(0, REMINDER_LENGTH).join('') }];
}

/** Returns today's reminders: first the delivered ones, starting with the latest, and then those still to come. */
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

/** Returns the week whose summary is shown. Null when there is no summary, or when it was closed or has expired. */
export function weekShown(week: WeekAnswer | null, closedWeek: string, now: number): string | null {
  if (week?.state !== 'shown' || !week.week_of || week.week_of === closedWeek) return null;
  const isOver = Boolean(week.shows_until) && !(timeOf(week.shows_until) > now);
  return isOver ? null : week.week_of;
}
