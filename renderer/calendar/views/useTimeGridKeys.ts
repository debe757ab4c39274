import { type FocusEvent, type KeyboardEvent, useState } from 'react';

const HOURS = 24;
const FIRST_HOUR = 9;

/** The value of `data-slot` for an hour of a date. */
export const slotKey = (date: string, hour: number): string => `${date} ${hour}`;

const dateOf = (target: EventTarget): string =>
  (target as Element).closest('[data-day]')?.getAttribute('data-day') ?? '';
const hourOf = (target: EventTarget): number => Number((target as Element).getAttribute('data-slot')?.split(' ')[1]);

/**
 * Keyboard control of the time grid: arrow keys move between days and hours, and Tab moves through the content of the
 * current day. The grid must mark each day and its heading with `data-day`, each hour with `data-slot`, and the element
 * around all hours with `data-slots`.
 */
export function useTimeGridKeys(days: readonly string[], today: string) {
  const [reached, setReached] = useState({ date: today, hour: FIRST_HOUR });
  const current = days.includes(reached.date) ? reached : { date: days[0] ?? '', hour: FIRST_HOUR };
  return {
    /**
     * Returns the hour that the Tab key can reach on this date. Null for all dates but one, because the arrow keys
     * reach the others.
     */
    tabStopOn: (date: string): number | null => (date === current.date ? current.hour : null),
    gridProps: {
      onFocus({ target }: FocusEvent) {
        const [date, hour] = [dateOf(target), hourOf(target)];
        if (date) setReached({ date, hour: Number.isNaN(hour) ? current.hour : hour });
      },
      onKeyDown(event: KeyboardEvent<HTMLElement>) {
        const { target, currentTarget, key } = event;
        const [date, hour] = [dateOf(target), hourOf(target)];
        const nextDay = days[days.indexOf(date) + ({ ArrowLeft: -1, ArrowRight: 1 }[key] ?? Number.NaN)];
        const nextHour = hour + ({ ArrowUp: -1, ArrowDown: 1 }[key] ?? Number.NaN);
        const isInHead = (target as Element).closest('[data-slots]') === null;
        let next = '';
        if (date && nextDay) next = isInHead ? `button[data-day="${nextDay}"]` : slotOf(nextDay, current.hour);
        else if (nextHour >= 0 && nextHour < HOURS) next = slotOf(date, nextHour);
        if (!next) return;
        event.preventDefault();
        currentTarget.querySelector<HTMLElement>(next)?.focus();
      },
    },
  };
}

const slotOf = (date: string, hour: number): string => `[data-slot="${slotKey(date, hour)}"]`;
