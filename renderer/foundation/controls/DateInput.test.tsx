// @vitest-environment jsdom
import { act, useState } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { DateInput } from './DateInput';
import { focusHalfTyped } from './focusHalfTyped';

const onChange = vi.fn();
beforeEach(() => onChange.mockClear());

function Field({ required = true }: { required?: boolean }) {
  const [date, setDate] = useState('2026-09-06');
  onChange.mockImplementation(setDate);
  return <DateInput type="date" required={required} value={date} onChange={onChange} />;
}

const fieldOf = (page: ParentNode) => page.querySelector('input') as HTMLInputElement;
const type = (field: HTMLInputElement, value: string) =>
  act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, value);
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });

it('tells of a date once it is whole, and holds back the form until then', async () => {
  await pageForTest()(
    <form>
      <Field />
    </form>,
  );
  const field = fieldOf(document);
  // A field that is half typed holds nothing, and while its year is typed that is the year 2.
  for (const value of ['', '0002-10-06']) {
    await type(field, value);
    expect([field.value, onChange.mock.calls, focusHalfTyped(field.form)]).toEqual([value, [], true]);
    expect(document.activeElement).toBe(field);
  }
  await type(field, '2027-10-06');
  expect([field.value, onChange.mock.calls, focusHalfTyped(field.form)]).toEqual([
    '2027-10-06',
    [['2027-10-06']],
    false,
  ]);
});

it('forgets a date that was typed only on the way to none', async () => {
  await pageForTest()(
    <form>
      <Field />
    </form>,
  );
  const field = fieldOf(document);
  await act(async () => field.focus());
  // April 3 on the way to April 31.
  for (const value of ['2026-04-06', '2026-04-03', '']) await type(field, value);
  expect(onChange.mock.lastCall).toEqual(['2026-09-06']);
  expect([field.value, focusHalfTyped(field.form)]).toEqual(['', true]);
});

it('holds no date once the last of its parts has been taken out', async () => {
  await pageForTest()(
    <form>
      <Field required={false} />
    </form>,
  );
  const field = fieldOf(document);
  const releaseKey = () => act(async () => field.dispatchEvent(new KeyboardEvent('keyup', { bubbles: true })));
  // The browser tells of the first part alone, and then the field is half typed.
  Object.defineProperty(field, 'validity', { configurable: true, value: { valid: false } });
  await type(field, '');
  await releaseKey();
  expect(onChange).not.toHaveBeenCalled();
  Reflect.deleteProperty(field, 'validity');
  await releaseKey();
  expect([field.value, onChange.mock.calls]).toEqual(['', [['']]]);
});

it('takes two digits for a year of this century, once people go on', async () => {
  await pageForTest()(
    <form>
      <Field />
      <button type="button">Next</button>
    </form>,
  );
  const field = fieldOf(document);
  field.focus();
  await type(field, '0027-10-06');
  expect(field.value).toBe('0027-10-06');
  document.querySelector('button')?.focus();
  await act(() => vi.waitFor(() => expect(onChange).toHaveBeenCalledWith('2027-10-06')));
  expect(field.value).toBe('2027-10-06');
});

it('shows the last whole date again to whoever leaves one half typed that is in no form', async () => {
  await pageForTest()(<Field />);
  const field = fieldOf(document);
  field.focus();
  await type(field, '');
  await act(async () => field.blur());
  expect(field.value).toBe('2026-09-06');
});
