// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { notificationsStore } from '@mantine/notifications';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { startIdleWatcher } from '../../realtime/presence/idleWatcher';
import { isWindowWatched } from '../../realtime/presence/userActivity';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { createTestPushService } from '../../realtime/pusher/testPushService';
import { registerAppIpcListeners } from './registerAppIpcListeners';

/** Sends an event of the host to the page. */
let tell: (channel: string, value?: unknown) => boolean;

beforeEach(() => {
  // Keeps a list per channel, so that several listeners on one channel are all called.
  const heard = new Map<string, ((value?: unknown) => void)[]>();
  vi.spyOn(platform.ipc, 'on').mockImplementation((channel, hear) => {
    heard.set(channel, [...(heard.get(channel) ?? []), hear as never]);
    return () => {};
  });
  // Returns whether the window counts as watched after the event, so that a sequence of calls
  // yields a list of states.
  tell = (channel, value) => {
    for (const hear of heard.get(channel) ?? []) hear(value);
    return isWindowWatched();
  };
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', isLoggedIn: true }));
  // Must run after `platform.ipc.on` is replaced. Otherwise, `heard` would stay empty and `tell`
  // would reach no handler.
  registerAppIpcListeners();
});

it('does not count messages as seen while the screen is locked, even if the window keeps the focus', () => {
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  store.dispatch(startIdleWatcher());
  // The elements are evaluated in order: focus, lock, focus while locked, unlock. The second focus
  // must not lift the lock, and unlocking is enough because the document still has the focus.
  expect([tell('focus'), tell('screenlock', true), tell('focus'), tell('screenlock', false)]).toEqual([
    true,
    false,
    false,
    true,
  ]);
  // Without the focus, unlocking alone doesn't make the window watched. Only the next focus event
  // does.
  hasFocus.mockReturnValue(false);
  expect([tell('screenlock', true), tell('screenlock', false), tell('focus')]).toEqual([false, false, true]);
});

it('replaces the push connection after a sleep, because the old one may be lost although it still seems open', async () => {
  vi.useFakeTimers();
  const service = createTestPushService();
  const person = { sessionId: 't', currentUserId: 7, currentBusinessId: 3 };
  tarnisPusher.init({ key: 'key', ...person, dispatch: store.dispatch });
  // Lets the first connection open, because the handler only reconnects if there was a socket id
  // when the system woke up.
  await vi.advanceTimersByTimeAsync(100);
  tell('suspendsystem', true);
  tell('suspendsystem', false);
  // Longer than the 2100 ms that the handler waits after the system wakes up.
  await vi.advanceTimersByTimeAsync(3000);
  // One address for the first connection and one for its replacement.
  expect(service.addresses).toHaveLength(2);
  expect(tarnisPusher.getConnectionState()).toBe('connected');
  tarnisPusher.disconnect();
  vi.useRealTimers();
});

it('shows until the user closes it that a download has failed, because the screen may be locked', () => {
  tell('screenlock', true);
  // Sent without a reason or a file name, so the handler shows the general message instead of
  // trying a new address.
  tell('downloadFileError');
  expect(notificationsStore.getState().notifications).toMatchObject([
    { message: 'Downloading failed. Please try again later', autoClose: false },
  ]);
});
