// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { CalendarEventRow } from '../calendarSchemas';
import { TimeGrid } from './TimeGrid';

/**
 * Three neighbouring days, with today set to the middle one by `now`, so that the focus has a day
 * to move to on either side.
 */
const days = ['2026-03-02', '2026-03-03', '2026-03-04'];
const events = days.map(
  (date) =>
    ({ key: date, title: `On ${date}`, start: `${date}T10:00:00Z`, end: `${date}T11:00:00Z` }) as CalendarEventRow,
);
const nothing = () => {};

it('the Tab key reaches only one day of the calendar, and arrow keys move to the others', async () => {
  await pageForTest()(
    <TimeGrid
      {...{ days, events, complete: true, canCreate: true }}
      view="week"
      zone="UTC"
      sources={[]}
      now={Date.parse('2026-03-03T08:00:00Z')}
      select={nothing}
      create={nothing}
      day={nothing}
      dayAgenda={nothing}
      retry={nothing}
    />,
  );
  // Evaluated anew on each call, because the buttons with `tabIndex` 0 change whenever the focus
  // moves to another day.
  const stops = () => [...document.querySelectorAll<HTMLElement>('button')].filter(({ tabIndex }) => tabIndex === 0);
  const ownDays = () => stops().map((each) => each.closest('[data-day]')?.getAttribute('data-day'));
  expect(ownDays()).toEqual(Array(3).fill('2026-03-03'));
  // The event must bubble, because it is dispatched on the focused element. `act` applies the
  // state updates before the next check.
  const press = (key: string) =>
    act(async () => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  await act(async () => stops()[0]?.focus());
  await press('ArrowRight');
  expect(ownDays()).toEqual(Array(3).fill('2026-03-04'));
  expect(stops()[0]).toBe(document.activeElement);
  await act(async () => stops()[1]?.focus());
  await press('ArrowDown');
  await press('ArrowLeft');
  // The focused hour started at 9. ArrowDown made it 10, and ArrowLeft went from 4 to 3 March and
  // kept that hour.
  expect(document.activeElement?.getAttribute('data-slot')).toBe('2026-03-03 10');
});
