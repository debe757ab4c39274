// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { MacWindowButtons, WindowsWindowButtons } from './WindowButtons';

it('leaves the focus where it was when the user clicks a button of the window', async () => {
  await pageForTest()(
    <main>
      <MacWindowButtons />
      <WindowsWindowButtons />
    </main>,
  );
  // Browsers move the focus to a clicked button unless its `mousedown` event is cancelled.
  const press = () => new MouseEvent('mousedown', { bubbles: true, cancelable: true });
  const isFocusMoved = [...document.querySelectorAll('button')].map((button) => button.dispatchEvent(press()));
  expect(isFocusMoved).toEqual(Array(6).fill(false));
});
