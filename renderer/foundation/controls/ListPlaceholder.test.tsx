// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { ListPlaceholder } from './ListPlaceholder';

it('when the user clicks the retry button of a list, the focus returns to the search field', async () => {
  const draw = pageForTest();
  const show = (hasFailed: boolean) =>
    draw(
      <>
        <input />
        {hasFailed ? <ListPlaceholder state="failed" onRetry={() => {}} /> : <ListPlaceholder state="loading" />}
      </>,
    );
  // The field must have the focus before the retry button appears, because that is the element to
  // which the focus should return.
  await show(false);
  const field = document.querySelector('input');
  field?.focus();
  await show(true);
  document.querySelector('button')?.focus();
  // `onRetry` does nothing here, so the test itself switches the list to loading, which removes
  // the button.
  await show(false);
  expect(document.activeElement).toBe(field);
});
