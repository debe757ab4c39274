// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { FocusSafeTooltip } from './FocusSafeTooltip';

it('a tooltip stays hidden when dialogs return the focus after a click, appears when the user tabs to its button, and disappears when they type', async () => {
  // jsdom has no `CSS.escape`, which the tooltip uses to build its selector. The ID `drive` needs
  // no escaping, so it can be returned unchanged.
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  await pageForTest()(
    <>
      <button type="button" id="drive" />
      <FocusSafeTooltip target="drive">From Drive</FocusSafeTooltip>
    </>,
  );
  vi.useFakeTimers();
  const button = document.getElementById('drive') as HTMLButtonElement;
  // Blurs the button first, because focusing an element that already has the focus fires no event.
  // The 300 ms are exactly the tooltip's delay.
  const shownAfterFocus = async () => {
    button.blur();
    button.focus();
    await act(async () => void vi.advanceTimersByTime(300));
    return document.querySelector('[role="tooltip"]')?.textContent;
  };
  expect(await shownAfterFocus()).toBe('From Drive');
  await act(async () => button.click());
  // Checked twice, because the click must suppress the tooltip for every later focus until Tab is
  // pressed, not just for the next one.
  expect([await shownAfterFocus(), await shownAfterFocus()]).toEqual([undefined, undefined]);
  button.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
  expect(await shownAfterFocus()).toBe('From Drive');
  // Sent to `window`, because an open tooltip listens there for keys typed anywhere.
  await act(async () => void window.dispatchEvent(new KeyboardEvent('keydown', { key: 'a' })));
  expect(document.querySelector('[role="tooltip"]')).toBeNull();
  vi.useRealTimers();
});
