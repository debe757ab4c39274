import type { ReminderActions } from '../actions/todayActions';
import type { TodayReminderEntry } from '../todayModel';

interface ReminderRowProps {
  item: TodayReminderEntry;
  zone: string;
  online: boolean;
  busy: boolean;
  actions: ReminderActions;
}

export function ReminderRow(_props: ReminderRowProps) {
  return null;
}
