// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { featureEnabledSet } from '../../recorder/recorderSlice';
import { ShortcutsTab } from './ShortcutsTab';

it('lets the host hold no keys while it listens for some', async () => {
  let held: Record<string, string> = {};
  const invoke = async (_channel: string, bindings: Record<string, string>) => {
    held = bindings;
    return {};
  };
  vi.stubGlobal('KV_API', { ipc: { invoke } });
  store.dispatch(featureEnabledSet(true));
  await pageForTest()(<ShortcutsTab />);
  const usual = held;
  expect(usual['clips.captureRegion']).toBeTruthy();

  const field = document.querySelector<HTMLButtonElement>('button[aria-pressed]');
  await act(async () => field?.click());
  expect(held).toEqual({});
  await act(async () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  expect(held).toEqual(usual);
});
