/*
 * Runs two windows against a fake `navigator.locks`: the other window holds its lock until the
 * test calls `close`, and the callback then has to find no other window open.
 */
import { expect, it, vi } from 'vitest';
import { onOtherWindowClosed, otherOpenWindows } from './windows';

it('when a window has closed, it no longer counts as open, so its changes are sent', async () => {
  const held = new Set(['notepad-window-closing']);
  let close = () => {};
  const closing = new Promise<void>((resolve) => {
    close = () => resolve(void held.clear());
  });
  vi.stubGlobal('navigator', {
    locks: {
      query: async () => ({ held: [...held].map((name) => ({ name })) }),
      async request(name: string, use: () => Promise<void>) {
        await closing;
        // The name is held again while `use` runs, so calling back from inside `use` would still
        // count the window.
        held.add(name);
        await use();
        held.delete(name);
      },
    },
  });
  const open = new Promise((resolve) => onOtherWindowClosed(() => resolve(otherOpenWindows())));
  await vi.waitFor(async () => expect(await otherOpenWindows()).toEqual(new Set(['closing'])));
  close();
  expect(await open).toEqual(new Set());
});
