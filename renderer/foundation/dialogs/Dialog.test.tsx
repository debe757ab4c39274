// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { Dialog } from './Dialog';

test('Escape closes the topmost dialog alone', async () => {
  const show = pageForTest();
  const close = { below: vi.fn(), above: vi.fn() };
  const dialogs = (isAboveOpen: boolean) => (
    <>
      <Dialog opened={isAboveOpen} onClose={close.above} title="Above" />
      <Dialog opened onClose={close.below} title="Below" />
    </>
  );
  const press = () => act(async () => void window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  await show(dialogs(false));
  await show(dialogs(true));
  await press();
  expect([close.above.mock.calls.length, close.below.mock.calls.length]).toEqual([1, 0]);
  await show(dialogs(false));
  await press();
  expect([close.above.mock.calls.length, close.below.mock.calls.length]).toEqual([1, 1]);
});
