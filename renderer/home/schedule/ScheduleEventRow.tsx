import type { EventActions } from '../actions/todayActions';
import type { ScheduleEvent } from '../homeSchemas';

interface ScheduleEventRowProps {
  event: ScheduleEvent;
  zone: string;
  now: number;
  muted?: boolean;
  actions: EventActions;
}

export function ScheduleEventRow(_props: ScheduleEventRowProps) {
  return null;
}
