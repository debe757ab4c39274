import { type FocusEvent, type KeyboardEvent, useState } from 'react';

const DAY = 'data-day';
const WEEK = 7;

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -WEEK, ArrowDown: WEEK };

/**
 * Returns the index of the day to which this key moves the focus. Home and End move it to the first and last day of the
 * week.
 */
function dayFor(key: string, at: number): number | undefined {
  const start = at - (at % WEEK);
  if (key === 'Home') return start;
  if (key === 'End') return start + WEEK - 1;
  const step = steps[key];
  return step && at + step;
}

/**
 * Keyboard control of the month: arrow keys move between the days, and Tab moves through the content of the current
 * day. Each day must have `data-day`, and its first button gets the focus.
 */
export function useDayKeys(days: readonly string[], today: string) {
  const [reached, setReached] = useState(today);
  const current = [reached, today].find((date) => days.includes(date)) ?? days[0];
  return {
    current,
    gridProps: {
      onFocus({ target }: FocusEvent) {
        const date = target.closest(`[${DAY}]`)?.getAttribute(DAY);
        if (date) setReached(date);
      },
      onKeyDown(event: KeyboardEvent<HTMLElement>) {
        const cell = (event.target as Element).closest(`[${DAY}]`);
        const at = days.indexOf(cell?.getAttribute(DAY) ?? '');
        const next = at < 0 ? undefined : dayFor(event.key, at);
        if (next === undefined) return;
        event.preventDefault();
        event.currentTarget.querySelector<HTMLElement>(`[${DAY}="${days[next]}"] button`)?.focus();
      },
    },
  };
}
