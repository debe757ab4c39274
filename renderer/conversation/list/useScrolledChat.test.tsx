// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { addMessages } from '../store/messageUpdates';
import type { ScrolledChat } from './scrollPositions';
import { useScrolledChat } from './useScrolledChat';

/**
 * Records the hook's result at every render, so that the test can read the value of the last one
 * through `lastCall`.
 */
const onDraw = vi.fn<(chat: ScrolledChat) => void>();

function List() {
  onDraw(useScrolledChat('G5'));
  return null;
}

it('doesn’t put the "new messages" line above old messages while the new ones are missing after an outage', async () => {
  store.dispatch(addMessages({ '5_1': aMessage({ id: '5_1', chatId: 'G5', serverId: 1, userId: 9 }) }));
  // `isBottomScroll` leads into the branch for outages, which sets the count of 1 back to 0 and
  // adds no line. `isDirty` must be false, because the hook returns a dirty chat before it gets
  // there.
  const chat = { messageIds: ['5_1'], isDirty: false, isBottomScroll: true, openUnreadCount: 1 };
  store.dispatch(addChats({ G5: aChat(chat) }));
  await pageForTest()(<List />);
  expect(onDraw.mock.lastCall?.[0].newMessagesLineId).toBeFalsy();
});
