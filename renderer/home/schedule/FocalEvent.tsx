import type { EventActions } from '../actions/todayActions';
import type { ScheduleEvent } from '../homeSchemas';

interface FocalEventProps {
  event: ScheduleEvent;
  zone: string;
  now: number;
  states: readonly string[];
  notes: boolean;
  online: boolean;
  busy: boolean;
  actions: EventActions;
}

/** The event that runs now or comes next. */
export function FocalEvent(_props: FocalEventProps) {
  return null;
}
