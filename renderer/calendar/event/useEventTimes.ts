import { useRef } from 'react';
import type { EventDraft } from './eventDraft';

const clockOf = (time: string): number => Date.parse(time.length === 10 ? time : `${time}Z`);
const dateOf = (time: string): string => time.slice(0, 10);

/**
 * An all-day event has only dates. If the user switches off "All day", the event starts at 9 o'clock and ends at 10.
 */
const withAllDay = (draft: EventDraft, allDay: boolean): EventDraft => ({
  ...draft,
  allDay,
  start: allDay ? draft.start.slice(0, 10) : `${draft.start}T09:00`,
  end: allDay ? draft.end.slice(0, 10) : `${draft.end}T10:00`,
});

/**
 * Changes the times of an event in the editor. The end moves with the start, unless the user has typed an end that is
 * later than the new start. If the event ends on the day on which it starts, it still does when the start moves to
 * another day. `isHalfTyped` returns true while a date field is incomplete.
 */
export function useEventTimes(draft: EventDraft, change: (draft: EventDraft) => void, isHalfTyped: () => boolean) {
  /**
   * Times from which the length of the event is calculated. They change with a valid new end or with "All day", but not
   * with a new start.
   */
  const whole = useRef(draft);
  const typedEnd = useRef('');
  const isAfter = (end: string, start: string) => (draft.allDay ? end >= start : end > start);

  return {
    setStart(start: string): void {
      const { start: before, end } = whole.current;
      const moved = new Date(clockOf(start) + clockOf(end) - clockOf(before));
      const following = Number.isNaN(moved.getTime()) ? draft.end : moved.toISOString().slice(0, start.length);
      const isOneDay = start !== '' && !draft.allDay && dateOf(typedEnd.current) === dateOf(before);
      const typed = isOneDay ? dateOf(start) + typedEnd.current.slice(10) : typedEnd.current;
      change({ ...draft, start, end: isAfter(typed, start) ? typed : following });
    },
    setEnd(end: string): void {
      typedEnd.current = end;
      if (isAfter(end, draft.start) && !isHalfTyped()) whole.current = { ...draft, end };
      change({ ...draft, end });
    },
    setAllDay(allDay: boolean): void {
      const next = withAllDay(draft, allDay);
      whole.current = next;
      typedEnd.current &&= next.end;
      change(next);
    },
  };
}
