// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../../auth/authSlice';
import { addChats } from '../../../chats/lifecycle/chatUpdates';
import { store } from '../../../foundation/store/store';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../../navigation/navigationSlice';
import { aChat, messagePayload } from '../../../server/chatAdapters/testRecords';
import { chatService } from '../../../server/chatService/chatService';
import { failingChanged } from '../../../server/connectivity/commonSlice';
import { selectRoomPins } from '../../pins/pinsSlice';
import { PinnedBarContainer } from './PinnedBarContainer';

const { dispatch } = store;

// Plays through an outage in order: the load fails, the outage is reported, it ends, and the bar
// must then fill without any action by the user.
it('shows the pinned messages after an outage if they could not be loaded when the chat was opened', async () => {
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat() }));
  // The container takes its chat from the store, so the chat has to be there and selected before
  // the render.
  dispatch(navigationSliceActions.selectChat('G5'));
  const pins = [messagePayload({ id: 1, pinned: true, body: 'The plan' })];
  const list = vi.spyOn(chatService, 'listPins').mockRejectedValue({ status: 503 });
  await pageForTest()(<PinnedBarContainer />);
  // Waits until the failure is recorded. Otherwise the outage could end while the first load was
  // still under way, and the test wouldn't prove a retry.
  await vi.waitFor(() => expect(selectRoomPins(store.getState(), 5).status).toBe('failed'));
  list.mockResolvedValue({ pins, pinned_count: 1 } as never);
  // Each change gets its own `act`, so that React renders the outage before it ends. In one batch
  // the two could cancel out.
  for (const isFailing of [true, false]) await act(async () => void dispatch(failingChanged({ isFailing })));
  await vi.waitFor(() => expect(document.body.textContent).toContain('The plan'));
});
