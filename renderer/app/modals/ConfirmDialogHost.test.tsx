// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { ConfirmDialogHost } from './ConfirmDialogHost';

it('gives the focus back after the very first question', async () => {
  const opener = document.body.appendChild(document.createElement('button'));
  await pageForTest()(<ConfirmDialogHost />);
  expect(document.querySelector('[role=dialog]')).toBeNull();
  opener.focus();
  await act(async () => store.dispatch(confirmDialogActions.openMarkAllAsReadDialog()));
  await vi.waitFor(() => expect(document.activeElement?.closest('[role=dialog]')).not.toBeNull());
  await act(async () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});
