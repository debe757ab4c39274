// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aboveText } from './writeOn';

// The columns are the focused element, the pressed one and whether the press is cancelled.
// Cancelling `mousedown` stops the browser from moving the focus, so `true` means that the keys
// stay where they were.
it.each([
  ['leaves the keys with who writes', 'textarea', 'button', true],
  ['takes them from who doesn’t', 'a', 'button', false],
  ['lets a field above the text have them', 'textarea', 'input', false],
  ['ends the title that is written there', 'input', 'button', false],
])('a click above a text %s', async (_what, focused, pressed, isKept) => {
  await pageForTest()(
    <>
      <header {...aboveText}>
        <button type="button" />
        <input />
      </header>
      <textarea />
      <a href="#other">Other</a>
    </>,
  );
  document.querySelector<HTMLElement>(focused)?.focus();
  // The event must bubble to reach the header, and `defaultPrevented` would stay false if it
  // weren't cancelable.
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
  document.querySelector(pressed)?.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(isKept);
});
