// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { LeaveType } from '../homeSchemas';
import { LeaveRequestDialog } from './LeaveRequestDialog';

/**
 * The start date is at place 0 and the end date at place 1.
 */
const dates = () => [...document.querySelectorAll<HTMLInputElement>('input[type=date]')];
const write = (place: number, date: string) =>
  act(async () => {
    const field = dates()[place];
    // React tracks the value through a setter on the element itself. Calling the prototype's
    // setter goes round it, so React sees a difference at the input event and calls `onChange`.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, date);
    field?.dispatchEvent(new Event('input', { bubbles: true }));
  });

it('the end date of a leave follows the complete start date, not a half-typed one', async () => {
  await pageForTest()(
    <LeaveRequestDialog open types={[]} today="2027-01-04" onClose={() => {}} onSubmit={async () => ({ ok: true })} />,
  );
  await write(0, '2027-01-28');
  // This makes January 29 the end date that the dialog remembers as chosen by the user.
  await write(1, '2027-01-29');
  // The user types the month before the day, so the start date is February 28 for a moment.
  for (const start of ['2027-02-28', '2027-02-01']) await write(0, start);
  // February 28 first pulls the end date along. At February 1 the dialog starts again from the
  // chosen January 29, which is still too early, so the end becomes February 1 and doesn't stay at
  // February 28.
  expect(dates().map(({ value }) => value)).toEqual(['2027-02-01', '2027-02-01']);
});

it('moves the start date to the new day when midnight passes while the form is open', async () => {
  const draw = pageForTest();
  const onSubmit = vi.fn(async () => ({ ok: true as const }));
  // The form takes the first type when it begins. With an empty list, it could not be sent.
  const types = [{ id: 3, name: 'Vacation' }] as LeaveType[];
  const open = (today: string) =>
    draw(<LeaveRequestDialog open types={types} today={today} onClose={() => {}} onSubmit={onSubmit} />);
  await open('2027-03-04');
  await write(1, '2027-03-15');
  // Only `today` changes here. The start moves from March 4 to March 5, and the later end on March
  // 15 stays.
  await open('2027-03-05');
  await act(async () => document.querySelector<HTMLElement>('[type=submit]')?.click());
  // The second argument is the key that `send` hands to `onSubmit`. Its value doesn't matter here.
  expect(onSubmit).toHaveBeenCalledWith(
    expect.objectContaining({ start_date: '2027-03-05', end_date: '2027-03-15' }),
    expect.anything(),
  );
});

it('the leave form keeps a start date in the past that the user has typed', async () => {
  await pageForTest()(
    <LeaveRequestDialog open types={[]} today="2026-12-28" onClose={() => {}} onSubmit={async () => ({ ok: true })} />,
  );
  await write(1, '2027-01-08');
  // A date field holds the year 0026 when the user has typed just "26".
  await write(0, '0026-01-05');
  await act(async () => dates()[0]?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  // The year is completed to 2026. The start is then before `today` but isn't replaced, because
  // the dialog moves past dates only when the day changes or the form is unlocked.
  expect(dates().map(({ value }) => value)).toEqual(['2026-01-05', '2027-01-08']);
});

it('says why a leave that ends before it starts, or that starts in the past, is not sent', async () => {
  const onSubmit = vi.fn(async () => ({ ok: true as const }));
  const types = [{ id: 3, name: 'Vacation' }] as LeaveType[];
  await pageForTest()(
    <LeaveRequestDialog open types={types} today="2027-03-04" onClose={() => {}} onSubmit={onSubmit} />,
  );
  const alert = () => document.querySelector('[role=alert]')?.textContent;
  const send = () => act(async () => document.querySelector<HTMLElement>('[type=submit]')?.click());
  await write(0, '2027-03-15');
  await write(1, '2027-03-14');
  await send();
  // The end field has the start date as its minimum, so March 14 is refused and gets the focus.
  expect([alert(), document.activeElement]).toEqual(['The end must be after the start.', dates()[1]]);
  await write(1, '2027-03-16');
  // A change in any field of the form clears the date error.
  expect(alert()).toBeUndefined();
  await write(0, '2027-03-03');
  await send();
  expect(alert()).toBe('Choose today or a later date.');
  await write(0, '2027-03-15');
  await send();
  // Proves that the two refused attempts did not reach `onSubmit`.
  expect(onSubmit).toHaveBeenCalledOnce();
});
