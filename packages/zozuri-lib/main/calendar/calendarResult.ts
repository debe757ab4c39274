import { isPlainObject } from '../../../../common/isRecord';
import { textOrEmpty } from '../../../../common/textOrEmpty';

interface CalendarEvent {
  id: string;
  title: string;
  start: string;
  end: string;
  location: string;
  isAllDay: false;
}

export interface CalendarResult {
  events: CalendarEvent[];
  /** "ok", or the reason why the calendar couldn't be read, for example "denied". */
  status: string;
  error?: string | null;
}

export const CALENDAR_TIMEOUT_MS = 15_000;

export const failedCalendar = (status: string): CalendarResult => ({ events: [], status });

/** Parses the output of the program that reads the calendar. Throws for invalid JSON. */
export function parseCalendarOutput(text: string): { result: CalendarResult; allDay: number } {
  const record: unknown = JSON.parse(text);
  const { events, status, error } = isPlainObject(record) ? record : {};
  const listed = Array.isArray(events) ? events.filter(isPlainObject) : [];
  const timed = listed.filter(({ isAllDay, AllDay }) => !isAllDay && !AllDay);
  return {
    allDay: listed.length - timed.length,
    result: {
      events: timed.map(({ id, title, start, end, location }) => ({
        id: textOrEmpty(id),
        title: textOrEmpty(title),
        start: textOrEmpty(start),
        end: textOrEmpty(end),
        location: textOrEmpty(location),
        isAllDay: false,
      })),
      status: textOrEmpty(status) || 'ok',
      error: textOrEmpty(error) || null,
    },
  };
}
