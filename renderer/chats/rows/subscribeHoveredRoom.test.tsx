// @vitest-environment jsdom
import { act } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { createTestPushService } from '../../realtime/pusher/testPushService';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import { aChat } from '../../server/chatAdapters/testRecords';
import { fakeServer } from '../../server/chatService/testRequests';
import '../joinRealtime';
import '../lifecycle/ChatsActions';
import { addChats } from '../lifecycle/chatUpdates';
import { ChatSectionRow } from './ChatSectionRow';

const { dispatch } = store;
/**
 * Moves the fake clock inside `act`, so that timers, the promises they start and the resulting
 * React updates are done before the next check.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

afterEach(() => {
  // Runs while the fake clock is still installed, so timers that were started on it can still be
  // cleared on it.
  dispatch(TarnisRealtimeActions.teardown());
  vi.useRealTimers();
});

it('subscribes to a room when the pointer rests on its row, so that a click loads its messages only once', async () => {
  // Must come before the bootstrap and the first render, because timers started earlier would run
  // on the real clock.
  vi.useFakeTimers();
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  const service = createTestPushService();
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  const pusher = { key: 'key', cluster: 'eu', business_id: 3 };
  const sent = fakeServer({ body: { auth: 'key:signature', pusher, messages: [] } });
  await dispatch(TarnisRealtimeActions.bootstrap());
  const chats = [5, 6, 7, 8].map((room) => aChat({ id: `G${room}`, teamId: room, isGroupChat: true, isDirty: true }));
  dispatch(addChats(Object.fromEntries(chats.map((chat) => [chat.id, chat]))));
  const rows = chats.map(({ id }) => <ChatSectionRow key={id} chatId={id} isPinned={false} isSearching={false} />);
  await pageForTest()(rows);
  await pass(1000);

  // The rows keep the order of `chats`: `passed` is room 5, `aimed` is 6, `entered` is 7 and
  // `refused` is 8.
  const [passed, aimed, entered, refused] = document.querySelectorAll<HTMLElement>('[data-chat-id] button:first-child');
  const point = async (type: `pointer${'over' | 'move' | 'out'}`, row: HTMLElement | undefined, ms: number) => {
    row?.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    await pass(ms);
  };
  // 20 ms is shorter than the 60 ms that the pointer must rest, and it leaves before the rest is
  // over. Room 5 must therefore not be subscribed.
  await point('pointermove', passed, 20);
  await point('pointerout', passed, 0);
  // When the list scrolls, a row below a resting pointer gets `pointerover`, but no `pointermove`. The app must not
  // subscribe to its room.
  await point('pointerover', entered, 300);
  // The refusal must be set up before the pointer reaches the row.
  service.refuse('private-room-8', { status: 403 });
  await point('pointermove', refused, 300);
  // Repeats the hover to check that a refused room isn't requested again.
  await point('pointermove', refused, 300);
  await point('pointermove', aimed, 300);
  const rooms = service.subscriptions.filter((channel) => channel.startsWith('private-room'));
  // Room 8 appears once despite two hovers, and rooms 5 and 7 are absent.
  expect(rooms).toEqual(['private-room-8', 'private-room-6']);

  // Room 6 is already subscribed by now, so its messages are read only once.
  aimed?.click();
  await pass(3000);
  entered?.click();
  await pass(3000);
  // Room 7 has no subscription when its chat opens. So its messages are loaded again after the subscription, in case an
  // event was missed.
  const readings = sent.flatMap(({ line }) => /rooms\/(\d)\/messages/.exec(line)?.[1] ?? []);
  expect(readings).toEqual(['6', '7', '7']);
});
