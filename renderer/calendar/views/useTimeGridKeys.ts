import { type FocusEvent, type KeyboardEvent, useState } from 'react';

const HOURS = 24;
const FIRST_HOUR = 9;

/** Names an hour of a date. */
export const slotKey = (date: string, hour: number): string => `${date} ${hour}`;

const dateOf = (target: EventTarget): string =>
  (target as Element).closest('[data-day]')?.getAttribute('data-day') ?? '';
const hourOf = (target: EventTarget): number => Number((target as Element).getAttribute('data-slot')?.split(' ')[1]);

/**
 * Makes the days one place in the Tab order: arrow keys move from day to day and from hour to hour, and Tab goes through what
 * is in the day that was reached. What belongs to a day lies in a `data-day`; its heading is one, and its hours carry `data-slot`.
 */
export function useTimeGridKeys(days: readonly string[], today: string) {
  const [reached, setReached] = useState({ date: today, hour: FIRST_HOUR });
  const current = days.includes(reached.date) ? reached : { date: days[0] ?? '', hour: FIRST_HOUR };
  return {
    /** The hour of the date that Tab leads to; null for all other dates. */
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
