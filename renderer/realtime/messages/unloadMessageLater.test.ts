// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { aChat, messagePayload } from '../../server/chatAdapters/testRecords';
import { TarnisRealtimeActions } from '../TarnisRealtimeActions';

const { dispatch, getState } = store;

it('unloads old messages of chats that the user has not opened, except for the last one of each chat', () => {
  KV.api = { ipc: { send() {}, on: () => () => {} } } as never;
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // Chats 1 and 2 are marked dirty, so new messages aren't added to their lists. Chat 3 takes them
  // in, which protects its messages from unloading.
  const chat = (id: number, isDirty: boolean) => aChat({ id: `G${id}`, teamId: id, notifyLevel: 'none', isDirty });
  dispatch(addChats({ G1: chat(1, true), G2: chat(2, true), G3: chat(3, false) }));
  const write = (room: number, id: number) => {
    const message = messagePayload({ id, room_id: room, user_id: 8 });
    dispatch(TarnisRealtimeActions.messageCreated({ roomId: room, message }));
  };
  // Written first, so it is the oldest candidate for unloading and survives only as the last
  // message of its chat.
  write(1, 90_000);
  for (let id = 2; id <= 50; id += 1) write(3, id);
  for (let id = 100; id < 2600; id += 1) write(2, id);
  // Of 2550 messages, about 1000 at most wait for unloading at a time, besides the 49 of chat 3.
  expect(getState().messages.byId.size).toBeLessThan(1200);
  const texts = (room: number) =>
    getState()
      .messages.byId.rows()
      .filter(({ teamId }) => teamId === room).length;
  expect([texts(1), texts(3)]).toEqual([1, 49]);
  // Unloading doesn't lower the count: all 2500 messages from the other user are still unread.
  expect(getState().chats.byId.get('G2')?.unreadCount).toBe(2500);
});
