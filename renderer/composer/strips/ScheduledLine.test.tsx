// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import * as service from '../../server/chatService/composerExtras';
import { failingChanged } from '../../server/connectivity/commonSlice';
import { selectScheduledRoom } from '../scheduled/scheduledSelectors';
import { ScheduledLine } from './ScheduledLine';

const { dispatch, getState } = store;

it('shows the scheduled messages after an outage if they could not be loaded when the chat was opened', async () => {
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The chat has to be in the store before it is selected, because the line finds its room through
  // the selected chat.
  dispatch(addChats({ G5: aChat() }));
  dispatch(navigationSliceActions.selectChat('G5'));
  // The request must fail before the line is mounted, since mounting starts the first load.
  const list = vi.spyOn(service, 'listScheduledMessages').mockRejectedValue({ status: 503 });
  await pageForTest()(<ScheduledLine />);
  // Waits for the failure to reach the store. Otherwise the later answer could serve the first
  // load, and the retry would not be tested.
  await vi.waitFor(() => expect(selectScheduledRoom(getState(), 5).status).toBe('failed'));
  const message = { id: 1, room_id: 5, body: 'Later', send_at: '2100-01-01T08:00:00Z', status: 'scheduled' };
  list.mockResolvedValue({ scheduled_messages: [message] } as never);
  // Each change gets its own `act`, so React renders the outage before it renders the recovery.
  for (const isFailing of [true, false]) await act(async () => void dispatch(failingChanged({ isFailing })));
  await vi.waitFor(() => expect(document.querySelector('[data-testid="scheduled-line"]')).not.toBeNull());
});
