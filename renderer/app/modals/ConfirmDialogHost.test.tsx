// @vitest-environment jsdom
import { MantineProvider } from '@mantine/core';
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { expect, it, onTestFinished, vi } from 'vitest';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { store } from '../../foundation/store/store';
import { ConfirmDialogHost } from './ConfirmDialogHost';

it('gives the focus back after the very first question', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  const opener = document.body.appendChild(document.createElement('button'));
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => act(async () => root.unmount()));
  await act(async () =>
    root.render(
      <Provider store={store}>
        <MantineProvider env="test">
          <ConfirmDialogHost />
        </MantineProvider>
      </Provider>,
    ),
  );
  expect(document.querySelector('[role=dialog]')).toBeNull();
  opener.focus();
  await act(async () => store.dispatch(confirmDialogActions.openMarkAllAsReadDialog()));
  await vi.waitFor(() => expect(document.activeElement?.closest('[role=dialog]')).not.toBeNull());
  await act(async () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});
