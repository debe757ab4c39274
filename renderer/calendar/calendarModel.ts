import { resolveTimeZone } from '../foundation/dates/timeZones';
import { translator } from '../foundation/text/translator';
import type { CalendarConfig, CalendarEventRow, CalendarViewName } from './calendarSchemas';
import { type CalendarState, calendarRangeKey } from './calendarSlice';
import { type CalendarDays, calendarRangeFor } from './views/calendarRangeFor';

/**
 * The state of one of the user's calendars, for example "Public holidays", in the visible range. The server calls these
 * calendars sources.
 */
export interface SourceRow {
  id: string;
  label: string;
  selected: boolean;
  loading: boolean;
  error: string | null;
  /** True when some of the calendar's events may be missing. */
  partial: boolean;
  /** True when loading has failed and there are no events from an earlier request to show. */
  unread: boolean;
}

export interface CalendarModel {
  config: CalendarConfig | null;
  view: CalendarViewName;
  zone: string;
  anchor: string;
  range: CalendarDays;
  sources: SourceRow[];
  /** The events of the selected calendars. All-day events come first, and the others are sorted by time. */
  events: CalendarEventRow[];
  /** True when all events of the selected calendars have been loaded. */
  complete: boolean;
}

/**
 * The time zone of the calendar, under the name that the browser uses. The server may use another name for the same
 * zone.
 */
export const calendarZone = ({ config }: CalendarState): string => resolveTimeZone(config.data?.time_zone) ?? 'UTC';

/** Returns the view to show. In narrow windows, `narrow_view` replaces the week and month views. */
function viewFor({ view, config }: CalendarState, isNarrow: boolean): CalendarViewName {
  const needsRoom = view === 'week' || view === 'month';
  return isNarrow && needsRoom ? (config.data?.narrow_view ?? 'agenda') : view;
}

/**
 * Puts all-day events first and sorts the others by time. The times can't be compared as texts, because their UTC
 * offsets differ.
 */
function inOrder(events: readonly CalendarEventRow[]): CalendarEventRow[] {
  const timed = events.map((event) => ({
    event,
    at: Date.parse(event.all_day ? event.start.slice(0, 10) : event.start),
  }));
  timed.sort(
    (one, other) =>
      Number(other.event.all_day) - Number(one.event.all_day) ||
      one.at - other.at ||
      (one.event.key < other.event.key ? -1 : Number(one.event.key > other.event.key)),
  );
  return timed.map(({ event }) => event);
}

/**
 * Returns the events of a calendar. While a range loads for the first time, its events are taken from a larger one, for
 * example when the user clicks on a day in the week view.
 */
function eventsIn({ ranges }: CalendarState, source: string, { from, to }: CalendarDays): CalendarEventRow[] {
  const own = ranges[calendarRangeKey(source, from, to)];
  if (own?.data || own?.error) return own.data?.events ?? [];
  const larger = Object.entries(ranges).filter(([key, { data }]) => {
    const [first = '', end = ''] = key.split('|').slice(-2);
    return data && key === calendarRangeKey(source, first, end) && first <= from && end >= to;
  });
  const [latest] = larger.sort(([, one], [, other]) => other.updatedAt - one.updatedAt);
  return latest?.[1].data?.events ?? [];
}

/**
 * Returns the data that the calendar displays. `today` is the date in the calendar's time zone, and is selected by
 * default.
 */
export function calendarModel(calendar: CalendarState, isNarrow: boolean, today: string): CalendarModel {
  const { data } = calendar.config;
  const view = viewFor(calendar, isNarrow);
  const zone = calendarZone(calendar);
  const config = data && { ...data, time_zone: zone };
  const anchor = calendar.anchor || today;
  const range = calendarRangeFor(anchor, view, zone, config?.week_start ?? 'monday');
  const rangeOf = (id: string) => calendar.ranges[calendarRangeKey(id, range.from, range.to)];
  const sources = (config?.sources ?? []).map(({ id, label }) => {
    const record = rangeOf(id);
    return {
      id,
      label,
      selected: calendar.filters?.includes(id) ?? true,
      loading: record?.loading ?? true,
      error: record?.error ? translator.__(record.error) : null,
      partial: record?.data?.complete === false,
      unread: Boolean(record?.error) && !record?.data,
    };
  });
  const selected = sources.filter((source) => source.selected);
  return {
    config,
    view,
    zone,
    anchor,
    range,
    sources,
    events: inOrder(selected.flatMap(({ id }) => eventsIn(calendar, id, range))),
    complete: selected.every(({ loading, error, partial }) => !loading && !error && !partial),
  };
}
