import { MINUTE_MS } from '../../../common/durations';
import { translateFormat } from '../../foundation/text/translateFormat';
import type { ScheduleEvent } from '../homeSchemas';
import { formatClockTime, isOngoing } from '../rules/dayEvents';

const NEAR_MINUTES = 60;

/** When an event is, counted from now while it is near. */
export function scheduleTimeLabel(event: ScheduleEvent, zone: string, now: number): string {
  const [start, end] = [event.start, event.end].map((time) => formatClockTime(time, zone)) as [string, string];
  if (isOngoing(event, now)) return translateFormat('home_schedule_now', { time: end });
  const minutes = Math.max(0, Math.ceil((Date.parse(event.start) - now) / MINUTE_MS));
  if (minutes < NEAR_MINUTES) return translateFormat('home_schedule_in', { minutes, time: start });
  return `${start} – ${end}`;
}
