// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { featureEnabledSet } from '../../recorder/recorderSlice';
import { ShortcutsTab } from './ShortcutsTab';

let held: Record<string, string> = {};

beforeEach(() => {
  const invoke = async (_channel: string, bindings: Record<string, string>) => {
    held = bindings;
    return {};
  };
  vi.stubGlobal('KV_API', { ipc: { invoke } });
  store.dispatch(featureEnabledSet(true));
});

it('while the field for a new shortcut waits for keys, all shortcuts are disabled, and Escape does not close the dialog', async () => {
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

it('rejects the keys of another shortcut, but not those of a shortcut that has no effect', async () => {
  await pageForTest()(<ShortcutsTab />);
  const field = document.querySelector<HTMLButtonElement>('button[aria-pressed]');
  const press = (code: string) => {
    const keys = { key: 'x', code, ctrlKey: true, shiftKey: true, bubbles: true };
    return act(async () => field?.dispatchEvent(new KeyboardEvent('keydown', keys)));
  };
  await act(async () => field?.click());
  await press('KeyR');
  expect(document.querySelector('[role=alert]')?.textContent).toBe('Already assigned to Capture region');
  await press('KeyW');
  expect(held['clips.captureVideo']).toBe('CommandOrControl+Shift+W');
});

it('a field waits for keys as soon as the mouse button is pressed, even if another field has been waiting', async () => {
  await pageForTest()(<ShortcutsTab />);
  const [first, second] = document.querySelectorAll<HTMLButtonElement>('button[aria-pressed]');
  first?.focus();
  await act(async () => first?.click());
  await act(async () => second?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })));
  expect([first?.ariaPressed, second?.ariaPressed, held]).toEqual(['false', 'true', {}]);
});
