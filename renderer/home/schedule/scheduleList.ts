import type { ScheduleEvent } from '../homeSchemas';
import type { TodayReminderEntry } from '../todayModel';

type ScheduleListEntry = { event: ScheduleEvent } | { reminder: TodayReminderEntry };

const timeOf = (entry: ScheduleListEntry): number =>
  Date.parse('event' in entry ? entry.event.start : entry.reminder.at);

/**
 * Returns the entries of the schedule: first delivered reminders, then events and coming reminders in order of time.
 */
export function scheduleList(
  later: readonly ScheduleEvent[],
  reminders: readonly TodayReminderEntry[],
): ScheduleListEntry[] {
  const [came, toCome] = [true, false].map((delivered) =>
    reminders.filter((entry) => entry.delivered === delivered).map((reminder) => ({ reminder })),
  );
  // `sort` keeps the order of entries with the same time. Events are first here, so they stay before reminders.
  const coming = [...later.map((event) => ({ event })), ...(toCome ?? [])].sort((a, b) => timeOf(a) - timeOf(b));
  return [...(came ?? []), ...coming];
}
