import type { EventActions } from '../actions/todayActions';
import type { ScheduleEvent } from '../homeSchemas';

interface NextEventLineProps {
  events: readonly ScheduleEvent[];
  zone: string;
  now: number;
  actions: EventActions;
}

/** The next event, where the schedule stands far below. */
export function NextEventLine(_props: NextEventLineProps) {
  return null;
}
