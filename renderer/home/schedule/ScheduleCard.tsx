import type { EventActions, ReminderActions } from '../actions/todayActions';
import type { ScheduleView, TodayReminderEntry } from '../todayModel';

interface ScheduleCardProps
  extends Pick<
    ScheduleView,
    'events' | 'zone' | 'nextDayFirst' | 'invites' | 'states' | 'failed' | 'someFailed' | 'hasConnected' | 'teamOut'
  > {
  now: number;
  /** Whether the person has the notepad. */
  notes: boolean;
  online: boolean;
  busy: boolean;
  onRetry: () => void;
  onAllInvites: () => void;
  onConnect: () => void;
  actions: EventActions;
  reminders?: readonly TodayReminderEntry[];
  reminderActions?: ReminderActions;
  onMessage: (userId: number) => void;
}

export function ScheduleCard(_props: ScheduleCardProps) {
  return null;
}
