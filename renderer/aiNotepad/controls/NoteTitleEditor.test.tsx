// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { NoteTitleEditor } from './NoteTitleEditor';

test('Escape gives up a new title, not the dialog around it', async () => {
  const onClose = vi.fn();
  await pageForTest()(
    <Dialog opened onClose={onClose} title="Note">
      <NoteTitleEditor id="title" title="Plan" onRename={() => {}} />
    </Dialog>,
  );
  // The dialog takes the focus a moment after it is drawn.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  await act(async () => document.querySelector<HTMLElement>('#title button')?.click());
  const field = document.querySelector('#title input') as HTMLInputElement;
  await act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  expect([field.isConnected, onClose.mock.calls]).toEqual([false, []]);
});
