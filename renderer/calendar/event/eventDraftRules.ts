import { DAY_MS, HOUR_MS } from '../../../common/durations';
import { resolveTimeZone } from '../../foundation/dates/timeZones';
import { translator } from '../../foundation/text/translator';
import type { CalendarEventDetail } from '../calendarSchemas';
import { asText, htmlToText } from '../looseFields';
import { dateAt, formatZonedDateTime, instantOfLocal, plusDays } from '../views/calendarDates';
import { isDate } from '../views/calendarRangeFor';
import type { EventDraft, ProposedEvent } from './eventDraft';

const isKnownZone = (zone: string): boolean => resolveTimeZone(zone) === zone;

const FIRST_HOUR = 9;

/**
 * Returns the hour at which a new event starts by default: 9, or the next full hour if the date is today and 9 o'clock
 * has passed. After 23:00, this is 24, the midnight at the end of the day.
 */
export function proposedHour(date: string, timeZone: string): number {
  const [today, time = ''] = formatZonedDateTime(Date.now(), timeZone).split('T');
  return date === today ? Math.max(Number.parseInt(time, 10) + 1, FIRST_HOUR) : FIRST_HOUR;
}

/**
 * Returns the date of a new event by default: the selected date, or today if the selected date has passed and today is
 * visible too.
 */
export function proposedDate(selected: string, days: readonly string[], timeZone: string): string {
  const today = dateAt(Date.now(), timeZone);
  return selected < today && days.includes(today) ? today : selected;
}

/** Returns an event of one hour that starts at the given time. */
export function slotDraft(date: string, hour: number, timeZone: string): ProposedEvent {
  const startsAt = instantOfLocal(`${date}T${String(hour).padStart(2, '0')}:00`, timeZone);
  const [start = '', end = ''] = [startsAt, startsAt + HOUR_MS].map((instant) =>
    formatZonedDateTime(instant, timeZone),
  );
  return { title: '', description: '', start, end, allDay: false, timeZone };
}

/**
 * When the clocks are set back, an event can end at the same local time at which it starts. The editor can't show this,
 * so the end is moved by an hour.
 */
const endOf = ({ start, end, allDay }: ProposedEvent) =>
  allDay || end > start ? end : formatZonedDateTime(Date.parse(`${start}Z`) + HOUR_MS, 'UTC');

export const draftOfProposal = (event: ProposedEvent, visibility: string, calendarZone: string): EventDraft => ({
  ...event,
  end: endOf(event),
  timeZone: isKnownZone(event.timeZone) ? event.timeZone : calendarZone,
  location: '',
  visibility,
  inviteeIds: [],
});

export function draftOfDetail(detail: CalendarEventDetail, calendarZone: string): EventDraft {
  const { title, all_day: allDay } = detail;
  const timeZone = resolveTimeZone(detail.time_zone) ?? resolveTimeZone(detail.tz) ?? calendarZone;
  const localTime = (time: string) => formatZonedDateTime(Date.parse(time), timeZone);
  return {
    title,
    description: htmlToText(detail.description_rich),
    start: allDay ? detail.start.slice(0, 10) : localTime(detail.start),
    end: allDay ? plusDays(detail.end.slice(0, 10), -1) : localTime(detail.end),
    allDay,
    timeZone,
    location: asText(detail.location_physical),
    visibility: asText(detail.visibility),
    inviteeIds: [],
  };
}

/**
 * Returns the instant of a local time or date. Null for an invalid text, or for a time that is skipped when the clocks
 * change.
 */
function readTime(text: string, { allDay, timeZone }: EventDraft): number | null {
  if (allDay) return isDate(text) ? Date.parse(text) : null;
  const isTime = /^\d{4}-\d\d-\d\dT\d\d:\d\d$/.test(text) && !Number.isNaN(Date.parse(`${text}Z`));
  const instant = isTime ? instantOfLocal(text, timeZone) : Number.NaN;
  return !Number.isNaN(instant) && formatZonedDateTime(instant, timeZone) === text ? instant : null;
}

/**
 * Moves an unsaved new event to a future time if its start has passed since the user entered it. The length of the
 * event stays the same.
 */
export function withFutureTime(draft: EventDraft, writtenAt: number): EventDraft {
  const { allDay, timeZone } = draft;
  const [start, end] = [readTime(draft.start, draft), readTime(draft.end, draft)];
  if (start === null || end === null) return draft;
  const clockAt = (instant: number) => formatZonedDateTime(instant, timeZone).slice(0, draft.start.length);
  // An event that the user has deliberately entered for a time in the past keeps its time.
  if (draft.start < clockAt(writtenAt) || draft.start >= clockAt(Date.now())) return draft;
  const [today = '', time = ''] = formatZonedDateTime(Date.now(), timeZone).split('T');
  if (allDay) return { ...draft, start: today, end: plusDays(today, (end - start) / DAY_MS) };
  const date = time < '23' ? today : plusDays(today, 1);
  const next = slotDraft(date, proposedHour(date, timeZone), timeZone).start;
  return { ...draft, start: next, end: clockAt(instantOfLocal(next, timeZone) + end - start) };
}

function errorKey(draft: EventDraft, hadNoPlace: boolean): string | null {
  if (!draft.title.trim()) return 'calendar_error_title';
  if (!isKnownZone(draft.timeZone)) return 'calendar_error_zone';
  const [start, end] = [readTime(draft.start, draft), readTime(draft.end, draft)];
  if (start === null || end === null) return 'calendar_error_times';
  if (draft.allDay ? end < start : end <= start) return 'calendar_error_order';
  return draft.location.trim() || hadNoPlace ? null : 'calendar_error_location';
}

/**
 * Returns the error message for an invalid draft, or null. An existing event that had no location, for example an
 * online meeting, can be saved without one.
 */
export function eventDraftError(draft: EventDraft, existing: CalendarEventDetail | null = null): string | null {
  const key = errorKey(draft, existing !== null && !asText(existing.location_physical).trim());
  return key && translator.__(key);
}
