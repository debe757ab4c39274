// @vitest-environment jsdom
import { notificationsStore } from '@mantine/notifications';
import { expect, it, vi } from 'vitest';
import { showToast } from './showToast';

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
