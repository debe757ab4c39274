// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aChat } from '../../server/chatAdapters/testRecords';
import { toScrolledChat } from './scrollPositions';
import { useShownLines } from './useShownLines';

/**
 * Holds `isAtEnd` from each render in order. The first value is the one under test, because the
 * scroll object receives the setter and can change the state later.
 */
const firstAtEnd: boolean[] = [];

function List({ highlight }: { highlight: string | null }) {
  const chat = aChat({ id: 'G5', messageIds: ['5_1', '5_2'], highlightMessageId: highlight });
  firstAtEnd.push(useShownLines('G5', toScrolledChat(chat)).isAtEnd);
  return null;
}

it('doesn’t count as being at the end when a chat opens at an old message from a search', async () => {
  store.dispatch(addChats({ G5: aChat({ id: 'G5' }) }));
  await pageForTest()(<List highlight={null} />);
  // `splice(0)` also empties the array, so index 0 below belongs to the first render of the second
  // page.
  expect(firstAtEnd.splice(0)[0]).toBe(true);
  await pageForTest()(<List highlight="5_1" />);
  expect(firstAtEnd[0]).toBe(false);
});
