/*
 * Turns the events of a day into what the schedule shows: one merged and sorted list, its division
 * around the present moment, and short texts. Times stay ISO strings and are parsed for each
 * comparison, while callers pass in `now` as milliseconds. `splitDayEvents` and
 * `calendarSummaryLines` don't sort, so they need events in order of their start, as `mergeEvents`
 * returns them. The end of an event is exclusive: one that ends at 11:00 is over at 11:00.
 */
import { appLanguageLocale, formatInZone } from '../../foundation/dates/formatInZone';
import { fillTemplate } from '../../foundation/text/fillTemplate';

/** Milliseconds. A meeting can be joined this long before its start. */
const JOIN_EARLY = 900_000;

/** The fields of an event that the functions in this file need. Times are ISO strings. */
export interface DayEvent {
  key: string;
  title: string;
  start: string;
  end: string;
  all_day?: boolean;
  join_url?: string | null;
  can_respond?: boolean | null;
  response?: string | null;
}

interface DaySchedule<Event extends DayEvent = DayEvent> {
  /** For example 2024-09-06. */
  date?: string | null;
  zone?: string | null;
  events: readonly Event[];
}

type Zone = string | null | undefined;

const parseTime = (text: string): number => Date.parse(text);
const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

export const formatClockTime = (time: string, zone: Zone): string =>
  formatInZone(time, zone, { hour: 'numeric', minute: '2-digit' });

/** Formats a date as a heading. Uses UTC, because another time zone could show the next or the previous day. */
export const dayHeading = (date: string): string =>
  formatInZone(`${date}T12:00:00Z`, 'UTC', { weekday: 'long', day: 'numeric', month: 'long' });

export function reviewChangedLabel(time: string, zone: Zone, now: number): string | null {
  // `Date.parse` gives NaN for unreadable text, and such a page gets no label.
  if (!isFiniteNumber(parseTime(time))) return null;
  // Both years are read in the same zone, because around New Year the same moment can belong to
  // different years in different zones.
  const [year, thisYear] = [time, now].map((moment) => formatInZone(moment, zone, { year: 'numeric' }));
  const when = formatInZone(time, zone, { month: 'long', year: year === thisYear ? undefined : 'numeric' });
  return fillTemplate('home_review_changed', { when });
}

/** Merges lists of events. If two have the same key, the first one is used. */
export function mergeEvents<Event extends DayEvent>(...lists: (readonly Event[] | null | undefined)[]): Event[] {
  const byKey = new Map<string, Event>();
  for (const event of lists.flatMap((list) => list ?? [])) {
    // Without this check, `set` would let a later list replace the event of an earlier one.
    if (!byKey.has(event.key)) byKey.set(event.key, event);
  }
  const language = appLanguageLocale();
  const timedLast = (event: Event) => Number(event.all_day === false);
  // The spread creates a new array, so sorting in place leaves the callers' lists as they are.
  return [...byKey.values()].sort(
    (a, b) =>
      timedLast(a) - timedLast(b) ||
      parseTime(a.start) - parseTime(b.start) ||
      a.title.localeCompare(b.title, language),
  );
}

const hasEnded = (event: DayEvent, now: number) => parseTime(event.end) <= now;

export function splitDayEvents<Event extends DayEvent>(events: readonly Event[], now: number) {
  const timed = events.filter((event) => !event.all_day);
  // `focal` is the first event in the list that hasn't ended, whether it is running or still to
  // come. Once all have ended, it is null and `later` is empty.
  const [focal = null, ...later] = timed.filter((event) => !hasEnded(event, now));
  return {
    allDay: events.filter((event) => event.all_day),
    earlier: timed.filter((event) => hasEnded(event, now)),
    focal,
    later,
  };
}

export const isOngoing = (event: DayEvent, now: number): boolean =>
  !event.all_day && parseTime(event.start) <= now && parseTime(event.end) > now;

export function joinableUrl(event: DayEvent, now: number): string | null {
  // A meeting that starts at 10:00 opens at 09:45, which is 900,000 milliseconds earlier, and
  // closes at its end.
  const isOpen = !event.all_day && now >= parseTime(event.start) - JOIN_EARLY && !hasEnded(event, now);
  // Passes on web links only, in any letter case. A `javascript:` link gives null, even during the
  // meeting.
  return isOpen && event.join_url && /^https?:\/\//i.test(event.join_url) ? event.join_url : null;
}

export const needsResponse = ({ can_respond, response }: DayEvent): boolean =>
  can_respond === true && response !== 'yes';

export function calendarSummaryLines({ date, zone, events }: DaySchedule, now: number): string[] {
  if (!date) return [];
  const { focal } = splitDayEvents(events, now);
  // Counts the whole day, including all-day events and those that are over.
  const count = events.length;
  // A running event can be `focal` too, but its start has passed, so the text then leaves out the
  // time.
  const summary =
    focal && !isOngoing(focal, now)
      ? fillTemplate('home_summary_calendar_next', { count, time: formatClockTime(focal.start, zone) })
      : fillTemplate('home_summary_calendar', { count });
  return [dayHeading(date), summary];
}
