import type { ScheduleEvent } from '../homeSchemas';

/** When an event is, counted from now while it is near. */
export function scheduleTimeLabel(_event: ScheduleEvent, _zone: string, _now: number): string {
  return '';
}
