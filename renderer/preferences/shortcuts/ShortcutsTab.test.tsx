// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { featureEnabledSet } from '../../recorder/recorderSlice';
import { ShortcutsTab } from './ShortcutsTab';

it('while the field for a new shortcut waits for keys, all shortcuts are disabled, and Escape does not close the dialog', async () => {
  let held: Record<string, string> = {};
  const invoke = async (_channel: string, bindings: Record<string, string>) => {
    held = bindings;
    return {};
  };
  vi.stubGlobal('KV_API', { ipc: { invoke } });
  store.dispatch(featureEnabledSet(true));
  const close = vi.fn();
  await pageForTest()(
    <Dialog opened onClose={close}>
      <ShortcutsTab />
    </Dialog>,
  );
  const usual = held;
  expect(usual['clips.captureRegion']).toBeTruthy();

  const field = document.querySelector<HTMLButtonElement>('button[aria-pressed]');
  await act(async () => field?.click());
  expect(held).toEqual({});
  await act(async () => field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  expect(held).toEqual(usual);
  expect(close).not.toHaveBeenCalled();
});
