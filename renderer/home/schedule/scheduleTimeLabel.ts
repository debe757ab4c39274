import { MINUTE_MS } from '../../../common/durations';
import { translateFormat } from '../../foundation/text/translateFormat';
import type { ScheduleEvent } from '../homeSchemas';
import { formatClockTime, isOngoing } from '../rules/dayEvents';

const NEAR_MINUTES = 60;

/**
 * Returns the time of an event, for example "Now · until 11:00 AM", "In 16 min · 10:00 AM" or "10:00 AM – 11:00 AM".
 */
export function scheduleTimeLabel(event: ScheduleEvent, zone: string, now: number): string {
  const [start, end] = [event.start, event.end].map((time) => formatClockTime(time, zone)) as [string, string];
  if (isOngoing(event, now)) return translateFormat('home_schedule_now', { time: end });
  const minutes = Math.max(0, Math.ceil((Date.parse(event.start) - now) / MINUTE_MS));
  if (minutes < NEAR_MINUTES) return translateFormat('home_schedule_in', { minutes, time: start });
  return `${start} – ${end}`;
}
