// @vitest-environment jsdom
import { Notifications, notificationsStore } from '@mantine/notifications';
import { act, createElement } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { recordPointer } from '../inputGuard/pointerActivity';
import { pageForTest } from '../testing/pageForTest';
import { dismissToasts, showToast } from './showToast';

/**
 * Stands in for the window's focus. Dispatching a focus or blur event doesn't change
 * document.hasFocus(), so tests set this flag before they send the event.
 */
let isFocused = true;
/**
 * A toast with an action takes the path that holds it open while the window has no focus.
 */
const undo = { action: { label: 'Undo', onClick() {} } };
const shown = () => [...document.querySelectorAll('.kv-toaster')].map(({ textContent }) => textContent);
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const movePointer = (clientX: number) =>
  recordPointer({ clientX, clientY: 0, timeStamp: performance.now() } as MouseEvent);

beforeEach(async () => {
  isFocused = true;
  vi.spyOn(document, 'hasFocus').mockImplementation(() => isFocused);
  // The limit of 2 puts a third toast in the queue, which one of the tests relies on.
  await pageForTest()(createElement(Notifications, { limit: 2, transitionDuration: 0 }));
  vi.useFakeTimers();
  movePointer(0);
});

afterEach(async () => {
  // Toasts live in a store outside the page, so without this they would carry over into the next
  // test.
  await act(async () => dismissToasts());
  vi.useRealTimers();
});

it('keeps a toast with a button open until the user returns to the window', () => {
  act(() => void showToast('Deleted', 'success', undo));
  act(() => void showToast('Saved', 'success'));
  const closesAfter = () => notificationsStore.getState().notifications.map(({ autoClose }) => autoClose);
  expect(closesAfter()).toEqual([3000, 3000]);
  isFocused = false;
  act(() => void dispatchEvent(new Event('blur')));
  // Only the toast with a button carries 'data-closes-after', so the other one keeps its 3000.
  expect(closesAfter()).toEqual([false, 3000]);
  isFocused = true;
  act(() => void dispatchEvent(new Event('focus')));
  expect(closesAfter()).toEqual([3000, 3000]);
});

it('leaves the keyboard focus where it is when the user clicks a button in a toast', async () => {
  await act(async () => void showToast('Moved', 'success', undo));
  const buttons = [...document.querySelectorAll('.kv-toaster button')];
  const movesFocus = (button: Element) =>
    button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  // dispatchEvent returns false when a handler has prevented the default action. The two buttons
  // are the action and the close button.
  expect(buttons.map(movesFocus)).toEqual([false, false]);
});

it.each([
  ['closes in time', false],
  ['stays open while the user moves the mouse over it', true],
])('a toast that appears below the mouse pointer %s', async (_title, isMoved) => {
  // Puts time between the last pointer movement and the toast, so that the movement can't count as
  // one made after the toast appeared.
  await wait(500);
  await act(async () => void showToast('Note saved.'));
  const toast = document.querySelector('.kv-toaster');
  await act(async () => toast?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true })));
  // The waits add up to 3500 ms, which is past the 3000 ms after which the toast checks whether
  // the pointer has moved.
  await wait(1000);
  if (isMoved) movePointer(5);
  await wait(2500);
  expect(shown()).toHaveLength(isMoved ? 1 : 0);
});

it('a toast that waits until others have closed still appears', async () => {
  await act(async () => {
    // These two fill both places, so "Three" appears only when they close after 6000 ms.
    for (const text of ['One', 'Two']) showToast(text, 'error', { autoClose: 6000 });
    showToast('Three', 'error');
  });
  // At 7000 ms, "Three" has been visible for about 1000 of its 3000 ms. Had its time started in
  // the queue, it would be gone.
  await wait(7000);
  expect(shown()).toEqual(['Three']);
});

it('a toast with a button stays open for its whole time after the user has returned', async () => {
  await act(async () => void showToast('Deleted', 'success', undo));
  isFocused = false;
  await act(async () => void dispatchEvent(new Event('blur')));
  await wait(2500);
  isFocused = true;
  await act(async () => void dispatchEvent(new Event('focus')));
  // 5000 ms have passed in all, but only 2500 since the return. The toast survives because the
  // return starts its 3000 ms again.
  await wait(2500);
  expect(shown()).toHaveLength(1);
});

it.each([
  ['when the app has just come to the front by itself', 0, 0],
  ['when the user had left the window for a second', 500, 1000],
  ['when the user was away until its time was over', 500, 4000],
])('a toast without a button closes below the resting mouse pointer %s', async (_title, leftAfter, awayMs) => {
  await wait(500);
  // A leftAfter of 0 means that the window has no focus when the toast appears, and the step with
  // the blur is skipped.
  isFocused = leftAfter > 0;
  await act(async () => void showToast('Note saved.'));
  const toast = document.querySelector('.kv-toaster');
  await act(async () => toast?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true })));
  await wait(500);
  if (leftAfter) {
    isFocused = false;
    await act(async () => void dispatchEvent(new Event('blur')));
    // In the last case, the 500 + 4000 ms exceed the toast's 3000, so its time runs out while the
    // user is away.
    await wait(awayMs);
  }
  isFocused = true;
  await act(async () => void dispatchEvent(new Event('focus')));
  await wait(10000);
  expect(shown()).toEqual([]);
});

it('a toast with a button that appears while the user is away stays open for its whole time after they have returned', async () => {
  await wait(500);
  isFocused = false;
  // No blur event follows here, so showToast itself has to hold the toast open when it is created
  // without focus.
  await act(async () => void showToast('Deleted', 'success', undo));
  await wait(2500);
  isFocused = true;
  await act(async () => void dispatchEvent(new Event('focus')));
  // 3500 ms after its creation the toast is still open, because its time counts from the return.
  await wait(1000);
  expect(shown()).toHaveLength(1);
});
