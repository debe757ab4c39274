// @vitest-environment jsdom
import { act, useState } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { Conf } from '../config/Conf';
import { pageForTest } from '../testing/pageForTest';
import { translator } from '../text/translator';
import { DateInput } from './DateInput';
import { focusHalfTyped } from './focusHalfTyped';

/**
 * Shared by all tests, so the calls are cleared before each one. Otherwise, the exact lists of
 * calls expected below would include those of earlier tests.
 */
const onChange = vi.fn();
beforeEach(() => onChange.mockClear());

/**
 * Keeps the date in state as a real form does, so a reported date comes back to the field as its
 * new `value`. The mock records the call and also sets the state.
 */
function Field({ required = true }: { required?: boolean }) {
  const [date, setDate] = useState('2026-09-06');
  onChange.mockImplementation(setDate);
  return <DateInput type="date" required={required} value={date} onChange={onChange} />;
}

const fieldOf = (page: ParentNode) => page.querySelector('input') as HTMLInputElement;
const type = (field: HTMLInputElement, value: string) =>
  act(async () => {
    // Calls the setter of the prototype, because React replaces the one on the element to track
    // its value. With a plain assignment, React would see no difference at the event and wouldn't
    // call `onChange`.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, value);
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });

// Both values are invalid: the field is required, and the year 2 is below the minimum of 1000. So
// the field shows what was typed while the form keeps the old date.
it('an incomplete date is not reported, and prevents the form from being sent', async () => {
  await pageForTest()(
    <form>
      <Field />
    </form>,
  );
  const field = fieldOf(document);
  // Examples of what the browser reports for an incomplete date: nothing, or the year 2 while the user types 2027.
  for (const value of ['', '0002-10-06']) {
    await type(field, value);
    const explain = vi.spyOn(field, 'reportValidity');
    expect([field.value, onChange.mock.calls, focusHalfTyped(field.form)]).toEqual([value, [], true]);
    // The browser would hide a message that appears while it still handles Enter.
    expect([document.activeElement, explain.mock.calls.length]).toEqual([field, 0]);
    // The message comes from a later task, so the test must wait for it before it removes the spy.
    await vi.waitFor(() => expect(explain).toHaveBeenCalledOnce());
    explain.mockRestore();
  }
  await type(field, '2027-10-06');
  expect([field.value, onChange.mock.calls, focusHalfTyped(field.form)]).toEqual([
    '2027-10-06',
    [['2027-10-06']],
    false,
  ]);
});

it('reports the previous date again when the user types a day that does not exist', async () => {
  await pageForTest()(
    <form>
      <Field />
    </form>,
  );
  const field = fieldOf(document);
  await act(async () => field.focus());
  // While the user types April 31 over September 6, the browser reports April 6, then April 3, and then no date.
  for (const value of ['2026-04-06', '2026-04-03', '']) await type(field, value);
  // The empty text makes the field fall back to the date it had when it got the focus, September
  // 6, not to the last reported one, April 3. The field itself still shows the incomplete input.
  expect(onChange.mock.lastCall).toEqual(['2026-09-06']);
  expect([field.value, focusHalfTyped(field.form)]).toEqual(['', true]);
});

it('reports an empty date only when the day, month and year are all deleted', async () => {
  await pageForTest()(
    <form>
      <Field required={false} />
    </form>,
  );
  const field = fieldOf(document);
  const releaseKey = () => act(async () => field.dispatchEvent(new KeyboardEvent('keyup', { bubbles: true })));
  // When the user deletes the parts of a date one by one, the browser sends a change event only for the first part.
  Object.defineProperty(field, 'validity', { configurable: true, value: { valid: false } });
  // The replaced `validity` imitates a browser in which some parts of the date are still filled
  // in. The text is already empty then, so only `validity` tells this state from a fully deleted
  // date.
  await type(field, '');
  await releaseKey();
  expect(onChange).not.toHaveBeenCalled();
  // Removes the property from the element, which uncovers the real `validity` of the prototype. An
  // empty optional field is valid, so the next key release reports the empty date.
  Reflect.deleteProperty(field, 'validity');
  await releaseKey();
  expect([field.value, onChange.mock.calls]).toEqual(['', [['']]]);
});

it('completes a year of two digits when the user goes to the next field', async () => {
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
  // The focus stays in the form, so the field completes the year, but only in a timer. Hence the
  // wait in the next line.
  document.querySelector('button')?.focus();
  await act(() => vi.waitFor(() => expect(onChange).toHaveBeenCalledWith('2027-10-06')));
  expect(field.value).toBe('2027-10-06');
});

it('outside a form, restores the last complete date when the user leaves an incomplete date field', async () => {
  await pageForTest()(<Field />);
  const field = fieldOf(document);
  field.focus();
  await type(field, '');
  // Without a form, nothing would check the field before sending, so leaving it drops the
  // incomplete input and shows `value` again.
  await act(async () => field.blur());
  expect(field.value).toBe('2026-09-06');
});

// Each row has the app's language, the two configured formats and the expected `lang`. With
// English, the formats select a regional variant, while German stays as it is.
it.each([
  ['en-US', 'DD/MM/YYYY', '24HRS', 'en-GB'],
  ['en-US', 'Day, DD.MM.YYYY', '', 'en-AU'],
  ['en-US', 'YYYY/MM/DD', '24HRS', 'en-ZA'],
  ['en-US', 'YYYY/MM/DD', '', 'en-CA'],
  ['en-US', 'MM/DD/YYYY', '24HRS', 'en-US'],
  ['de', 'DD/MM/YYYY', '24HRS', 'de'],
])('in %s, with the date format "%s" and the time format "%s", the field has the language %s', async (...row) => {
  const [appLanguage, DateFormat, TimeFormat, language] = row;
  translator.changeLanguage(appLanguage);
  const config = vi.spyOn(Conf, 'Get').mockReturnValue({ DateFormat, TimeFormat } as Conf);
  await pageForTest()(<Field />);
  expect(fieldOf(document).lang).toBe(language);
  config.mockRestore();
  translator.changeLanguage();
});
