// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { failingChanged } from '../../server/connectivity/commonSlice';
import { useHomeEffects } from './homeEffects';

/**
 * `vi.mock` calls are moved above the imports, so their factories run before ordinary constants
 * are initialised. `vi.hoisted` creates this mock early enough for the factory below to use it.
 */
const refreshChats = vi.hoisted(() => vi.fn(() => ({ type: 'chats refreshed' })));
vi.mock('../../chats/rooms/loadRoomList', () => ({ refreshChats }));
vi.mock('../../auth/profile/getMe', () => ({ getMe: () => ({ type: 'profile loaded' }) }));
vi.mock('./useChatHistoryWorker', () => ({ useChatHistoryWorker() {} }));
vi.mock('./useSleepWakeWorker', () => ({ useSleepWakeWorker() {} }));

function Page() {
  useHomeEffects();
  return null;
}

it('loads the chat list as soon as the server responds again, if the app was started during an outage', async () => {
  // Without a current user ID, the effect under test returns before it requests the chat list.
  store.dispatch(authSliceActions.setCredentials({ isLoggedIn: true, currentUserId: 7 }));
  await pageForTest()(<Page />);
  await act(async () => store.dispatch(failingChanged({ isFailing: true })));
  // This forgets the calls made so far, but not the hook's own count. The load at the first render
  // passed `failures: 0` and raised the count to 1. The mock loads nothing, so the chats still
  // count as missing when the outage ends.
  refreshChats.mockClear();
  await act(async () => store.dispatch(failingChanged({ isFailing: false })));
  // The number of failed loads makes the next retry wait longer.
  expect(refreshChats.mock.calls).toEqual([[{ failures: 1 }]]);
});
