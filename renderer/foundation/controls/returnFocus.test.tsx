// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { useReturnFocus } from './useReturnFocus';

function Panel() {
  useReturnFocus();
  return <input />;
}

it('returns the focus to the button that opened a panel, even if the button is still disabled when the panel closes', async () => {
  const draw = pageForTest();
  const page = (isOpen: boolean) => (
    <>
      <button type="button">Files</button>
      {isOpen && <Panel />}
    </>
  );
  await draw(page(false));
  const opener = document.querySelector('button') as HTMLButtonElement;
  opener.focus();
  await draw(page(true));
  await act(async () => document.querySelector('input')?.focus());
  opener.disabled = true;
  await draw(page(false));
  expect(document.activeElement).toBe(document.body);
  opener.disabled = false;
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});
