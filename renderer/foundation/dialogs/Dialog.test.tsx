// @vitest-environment jsdom
import { act, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { Dialog } from './Dialog';

let openAbove = () => {};
const closeBelow = vi.fn();

function Dialogs() {
  const [isAboveOpen, setAboveOpen] = useState(false);
  openAbove = () => setAboveOpen(true);
  // A browser draws anew between two listeners of one key.
  const close = () => flushSync(() => setAboveOpen(false));
  return (
    <>
      <Dialog opened={isAboveOpen} onClose={close} title="Above" />
      <Dialog opened onClose={closeBelow} title="Below" />
    </>
  );
}

test('Escape closes the topmost dialog alone', async () => {
  const press = () => act(async () => void window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  await pageForTest()(<Dialogs />);
  await act(async () => openAbove());
  await press();
  expect(closeBelow).not.toHaveBeenCalled();
  await vi.waitFor(async () => {
    await press();
    expect(closeBelow).toHaveBeenCalled();
  });
});
