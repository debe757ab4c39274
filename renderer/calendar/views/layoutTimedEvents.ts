import { clamp } from '../../../common/clamp';
import { MINUTE_MS } from '../../../common/durations';
import { zonedClock } from '../../foundation/dates/zonedClock';
import type { CalendarEventRow } from '../calendarSchemas';
import { clockOfDate } from './calendarDates';
import { eventsOnDay } from './eventsOnDay';

/** An event with its position in the day. `top` and `height` are in minutes. */
interface PlacedEvent {
  event: CalendarEventRow;
  top: number;
  height: number;
  /** Index among overlapping events, from 0. */
  column: number;
  columns: number;
}

const DAY_MINUTES = 1440;
/** Height in pixels. A shorter event is drawn this high, because it could not be read or clicked otherwise. */
const LEAST_HEIGHT = 20;

const byStart = (one: CalendarEventRow, other: CalendarEventRow): number =>
  Date.parse(one.start) - Date.parse(other.start) || (one.key < other.key ? -1 : Number(one.key > other.key));

export function layoutTimedEvents(events: readonly CalendarEventRow[], date: string, zone: string): PlacedEvent[] {
  const midnight = clockOfDate(date);
  const minuteOf = (time: string) => {
    const minute = Math.floor((zonedClock(Date.parse(time), zone) - midnight) / MINUTE_MS);
    return clamp(minute, 0, DAY_MINUTES);
  };
  const timed = eventsOnDay(events, date, zone).filter(({ all_day: allDay }) => !allDay);

  const placed: PlacedEvent[] = [];
  /**
   * The current group of overlapping events, which are shown side by side. `ends` contains the minute at which each
   * column is free again.
   */
  let group: PlacedEvent[] = [];
  let ends: number[] = [];
  const closeGroup = () => {
    for (const each of group) each.columns = ends.length;
    [group, ends] = [[], []];
  };
  for (const event of timed.sort(byStart)) {
    const top = minuteOf(event.start);
    const height = Math.max(LEAST_HEIGHT, minuteOf(event.end) - top);
    if (top >= Math.max(...ends)) closeGroup();
    const free = ends.findIndex((end) => end <= top);
    const column = free < 0 ? ends.length : free;
    ends[column] = top + height;
    const place = { event, top, height, column, columns: 1 };
    group.push(place);
    placed.push(place);
  }
  closeGroup();
  return placed;
}
