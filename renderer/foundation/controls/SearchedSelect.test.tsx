// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { SearchedSelect } from './SearchedSelect';

/**
 * "ber" matches two of these names, "bern" only one, and "new york" must find a name with a sign
 * and a hyphen.
 */
const cities = ['Oslo', 'Berlin', 'Bern', '#new-york'].map((name) => ({ value: name, label: name }));

function City() {
  const [city, setCity] = useState<string | null>('Oslo');
  return <SearchedSelect aria-label="City" data={cities} value={city} onChange={setCity} />;
}

test('Enter, Tab and a click elsewhere select the option that the user has typed, and Enter then does not send the form', async () => {
  // jsdom doesn't implement this method, so the test supplies an empty one.
  Element.prototype.scrollIntoView = vi.fn();
  await pageForTest()(<City />);
  const field = document.querySelector('[aria-label="City"]') as HTMLInputElement;
  /** Presses a key. Resolves to true if the browser would handle the key too: Enter would then send the form. */
  const press = (key: string) =>
    act(async () =>
      field.dispatchEvent(new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true })),
    );
  const type = (text: string) =>
    act(async () => {
      // Calls the setter of the prototype, because React replaces the one on the element to track
      // the value. With a plain assignment, React would see no change and skip `onChange`.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
      field.dispatchEvent(new Event('input', { bubbles: true }));
    });
  await act(async () => field.focus());
  await act(async () => field.click());
  // Waits, because the field selects its text in a timeout after the click. The range 0 to 4
  // covers all of "Oslo".
  await vi.waitFor(() => expect([field.selectionStart, field.selectionEnd]).toEqual([0, 4]));
  // Each row gives the typed text, the key, whether the browser still handles the key, and the
  // text shown afterwards. The rows build on each other: Escape after "Rom" brings back "Berlin",
  // which the first row selected.
  for (const [text, key, isSent, shown] of [
    ['ber', 'Enter', false, 'Berlin'],
    ['Rom', 'Enter', false, 'Rom'],
    ['Rom', 'Escape', true, 'Berlin'],
    ['new york', 'Enter', false, '#new-york'],
    ['berl', 'Enter', false, 'Berlin'],
    ['', 'Enter', false, ''],
    ['', 'Escape', true, 'Berlin'],
    ['os', 'Tab', true, 'Oslo'],
    ['', 'Tab', true, ''],
    ['berl', 'Tab', true, 'Berlin'],
  ] as const) {
    await type(text);
    const isLeft = await press(key);
    expect([text, isLeft, field.value]).toEqual([text, isSent, shown]);
  }
  // The text now equals the choice, so Enter is left to the browser and can send the form.
  expect(await press('Enter')).toBe(true);

  await type('CET');
  expect(document.body.textContent).toContain('No results found');

  // The user clicks elsewhere. "ber" matches Berlin and Bern, so the previous choice remains.
  for (const [text, shown] of [
    ['osl', 'Oslo'],
    ['ber', 'Oslo'],
    ['Rom', 'Oslo'],
    ['bern', 'Bern'],
  ] as const) {
    await act(async () => field.focus());
    await type(text);
    // The select only takes a single match if the list closes during a mousedown event, so a blur
    // alone wouldn't be enough here.
    await act(async () => document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })));
    await act(async () => field.blur());
    expect([text, field.value]).toEqual([text, shown]);
  }
});
