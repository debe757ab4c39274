// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { startIdleWatcher } from '../../realtime/presence/idleWatcher';
import { isWindowWatched } from '../../realtime/presence/userActivity';
import { registerAppIpcListeners } from './registerAppIpcListeners';

it('does not count messages as seen while the screen is locked, even if the window keeps the focus', () => {
  const heard = new Map<string, ((value?: unknown) => void)[]>();
  vi.spyOn(platform.ipc, 'on').mockImplementation((channel, hear) => {
    heard.set(channel, [...(heard.get(channel) ?? []), hear as never]);
    return () => {};
  });
  const tell = (channel: string, value?: unknown) => {
    for (const hear of heard.get(channel) ?? []) hear(value);
    return isWindowWatched();
  };
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', isLoggedIn: true }));
  registerAppIpcListeners();
  store.dispatch(startIdleWatcher());
  expect([tell('focus'), tell('screenlock', true), tell('focus'), tell('screenlock', false)]).toEqual([
    true,
    false,
    false,
    true,
  ]);
  hasFocus.mockReturnValue(false);
  expect([tell('screenlock', true), tell('screenlock', false), tell('focus')]).toEqual([false, false, true]);
});
