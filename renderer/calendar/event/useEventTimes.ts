import { useRef } from 'react';
import type { EventDraft } from './eventDraft';

const clockOf = (time: string): number => Date.parse(time.length === 10 ? time : `${time}Z`);

/** Whole days have dates alone; coming back from them the event lasts from nine to ten. */
const withAllDay = (draft: EventDraft, allDay: boolean): EventDraft => ({
  ...draft,
  allDay,
  start: allDay ? draft.start.slice(0, 10) : `${draft.start}T09:00`,
  end: allDay ? draft.end.slice(0, 10) : `${draft.end}T10:00`,
});

/**
 * The times of an event as its editor changes them. When the start moves, the event keeps its length; but an end that was
 * typed stays, unless it would lie before the start. `isHalfTyped` says whether a date in the form still waits for its end:
 * the start known by then is of another day than the one that is meant.
 */
export function useEventTimes(draft: EventDraft, change: (draft: EventDraft) => void, isHalfTyped: () => boolean) {
  /** Tells the event's length. */
  const whole = useRef(draft);
  const typedEnd = useRef('');
  const isAfter = (end: string, start: string) => (draft.allDay ? end >= start : end > start);

  return {
    setStart(start: string): void {
      const { start: before, end } = whole.current;
      const moved = new Date(clockOf(start) + clockOf(end) - clockOf(before));
      const following = Number.isNaN(moved.getTime()) ? draft.end : moved.toISOString().slice(0, start.length);
      change({ ...draft, start, end: isAfter(typedEnd.current, start) ? typedEnd.current : following });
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
