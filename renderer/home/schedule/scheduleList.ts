import type { ScheduleEvent } from '../homeSchemas';
import type { TodayReminderEntry } from '../todayModel';

export type ScheduleListEntry = { event: ScheduleEvent } | { reminder: TodayReminderEntry };

/** The rest of the day in its order. */
export function scheduleList(
  _later: readonly ScheduleEvent[],
  _reminders: readonly TodayReminderEntry[],
): ScheduleListEntry[] {
  return [];
}
