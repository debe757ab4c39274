// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { LeaveRequestDialog } from './LeaveRequestDialog';

const dates = () => [...document.querySelectorAll<HTMLInputElement>('input[type=date]')];
const write = (place: number, date: string) =>
  act(async () => {
    const field = dates()[place];
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, date);
    field?.dispatchEvent(new Event('input', { bubbles: true }));
  });

it('ends no later than asked for, whatever the start was while it was typed', async () => {
  await pageForTest()(
    <LeaveRequestDialog open types={[]} today="2027-01-04" onClose={() => {}} onSubmit={async () => ({ ok: true })} />,
  );
  await write(0, '2027-01-28');
  await write(1, '2027-01-29');
  // The month stands before the day.
  for (const start of ['2027-02-28', '2027-02-01']) await write(0, start);
  expect(dates().map(({ value }) => value)).toEqual(['2027-02-01', '2027-02-01']);
});
