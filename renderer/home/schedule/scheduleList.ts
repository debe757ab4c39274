import type { ScheduleEvent } from '../homeSchemas';
import type { TodayReminderEntry } from '../todayModel';

type ScheduleListEntry = { event: ScheduleEvent } | { reminder: TodayReminderEntry };

const timeOf = (entry: ScheduleListEntry): number =>
  Date.parse('event' in entry ? entry.event.start : entry.reminder.at);

/** The rest of the day in its order: what the person was reminded of, then all that is to come. */
export function scheduleList(
  later: readonly ScheduleEvent[],
  reminders: readonly TodayReminderEntry[],
): ScheduleListEntry[] {
  const [came, toCome] = [true, false].map((delivered) =>
    reminders.filter((entry) => entry.delivered === delivered).map((reminder) => ({ reminder })),
  );
  // At the same time the event goes first: the order of equals stays.
  const coming = [...later.map((event) => ({ event })), ...(toCome ?? [])].sort((a, b) => timeOf(a) - timeOf(b));
  return [...(came ?? []), ...coming];
}
