import { type FocusEvent, type KeyboardEvent, useState } from 'react';

const SLOT = 'data-slot';
const HOURS = 24;
const FIRST_HOUR = 9;

/** Names an hour of a date. */
export const slotKey = (date: string, hour: number): string => `${date} ${hour}`;

/** Makes the hours of all days one stop in the Tab order; arrow keys move between them. They carry `data-slot`. */
export function useSlotKeys(days: readonly string[], today: string) {
  const [reached, setReached] = useState({ date: today, hour: FIRST_HOUR });
  const current = days.includes(reached.date) ? reached : { date: days[0] ?? '', hour: FIRST_HOUR };
  return {
    /** The hour of the date that Tab leads to; null for all other dates. */
    tabStopOn: (date: string): number | null => (date === current.date ? current.hour : null),
    gridProps: {
      onFocus({ target }: FocusEvent) {
        const [date, hour] = target.getAttribute(SLOT)?.split(' ') ?? [];
        if (date) setReached({ date, hour: Number(hour) });
      },
      onKeyDown(event: KeyboardEvent<HTMLElement>) {
        const [date, hour] = (event.target as Element).getAttribute(SLOT)?.split(' ') ?? [];
        if (!date) return;
        const [day, at] = [days.indexOf(date), Number(hour)];
        const places: Record<string, [number, number]> = {
          ArrowUp: [day, Math.max(at - 1, 0)],
          ArrowDown: [day, Math.min(at + 1, HOURS - 1)],
          ArrowLeft: [Math.max(day - 1, 0), at],
          ArrowRight: [Math.min(day + 1, days.length - 1), at],
        };
        const next = places[event.key];
        if (!next) return;
        event.preventDefault();
        const slot = slotKey(days[next[0]] ?? date, next[1]);
        event.currentTarget.querySelector<HTMLElement>(`[${SLOT}="${slot}"]`)?.focus();
      },
    },
  };
}
