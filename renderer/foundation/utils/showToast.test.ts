// @vitest-environment jsdom
import { Notifications, notifications, notificationsStore } from '@mantine/notifications';
import { act, createElement } from 'react';
import { expect, it, vi } from 'vitest';
import { recordPointer } from '../inputGuard/pointerActivity';
import { pageForTest } from '../testing/pageForTest';
import { dismissToasts, showToast } from './showToast';

it('keeps a toast with a button open until the user returns to the window', () => {
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  showToast('Deleted', 'success', { action: { label: 'Undo', onClick() {} } });
  showToast('Saved', 'success');
  const closesAfter = () => notificationsStore.getState().notifications.map(({ autoClose }) => autoClose);
  expect(closesAfter()).toEqual([3000, 3000]);
  hasFocus.mockReturnValue(false);
  dispatchEvent(new Event('blur'));
  expect(closesAfter()).toEqual([false, 3000]);
  hasFocus.mockReturnValue(true);
  dispatchEvent(new Event('focus'));
  expect(closesAfter()).toEqual([3000, 3000]);
});

it('leaves the keyboard focus where it is when the user clicks a button in a toast', async () => {
  dismissToasts();
  await pageForTest()(createElement(Notifications));
  await act(async () => void showToast('Moved', 'success', { action: { label: 'Undo', onClick() {} } }));
  const buttons = [...document.querySelectorAll('.kv-toaster button')];
  const movesFocus = (button: Element) =>
    button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  expect(buttons.map(movesFocus)).toEqual([false, false]);
});

it.each([
  ['closes in time', false],
  ['stays open while the user moves the mouse over it', true],
])('a toast that appears below the mouse pointer %s', (_title, isMoved) => {
  vi.useFakeTimers();
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const hide = vi.spyOn(notifications, 'hide').mockReset();
  const id = showToast('Note saved.');
  vi.advanceTimersByTime(1000);
  if (isMoved) recordPointer(new MouseEvent('pointermove', { clientX: 5 }));
  vi.advanceTimersByTime(2000);
  expect(hide.mock.calls).toEqual(isMoved ? [] : [[id]]);
});
