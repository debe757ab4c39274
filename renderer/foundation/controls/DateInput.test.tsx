// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { DateInput } from './DateInput';
import { focusHalfTyped } from './focusHalfTyped';

const onChange = vi.fn();

function Form() {
  const [date, setDate] = useState('2026-09-06');
  onChange.mockImplementation(setDate);
  return (
    <form>
      <DateInput type="date" required value={date} onChange={onChange} />
    </form>
  );
}

it('tells of a date once it is whole, and holds back the form until then', async () => {
  await pageForTest()(<Form />);
  const field = document.querySelector('input') as HTMLInputElement;
  const type = (value: string) =>
    act(async () => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, value);
      field.dispatchEvent(new Event('input', { bubbles: true }));
    });
  // A field that is half typed holds nothing, and while its year is typed that is the year 2.
  for (const value of ['', '0002-10-06']) {
    await type(value);
    expect([field.value, onChange.mock.calls, focusHalfTyped(field.form)]).toEqual([value, [], true]);
    expect(document.activeElement).toBe(field);
  }
  await type('2027-10-06');
  expect([field.value, onChange.mock.calls, focusHalfTyped(field.form)]).toEqual([
    '2027-10-06',
    [['2027-10-06']],
    false,
  ]);
});
