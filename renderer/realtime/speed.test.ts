// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { addChats, addOpenChat } from '../chats/lifecycle/chatUpdates';
import { KV } from '../foundation/KV';
import { store } from '../foundation/store/store';
import { addUsers } from '../people/addUpdatePeopleData';
import type { Person } from '../server/chatAdapters/records';
import { aChat, messagePayload } from '../server/chatAdapters/testRecords';
import { TarnisRealtimeActions as actions } from './TarnisRealtimeActions';

const { dispatch } = store;
const ROUNDS = 400;

/** Fills the page with this many rooms, people and messages. */
function fill(rooms: number): void {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  const ids = Array.from({ length: rooms }, (_, index) => index + 1);
  const chats = ids.map((id) => aChat({ id: `G${id}`, teamId: id, notifyLevel: 'none' }));
  dispatch(addChats(Object.fromEntries(chats.map((chat) => [chat.id, chat]))));
  dispatch(addUsers(Object.fromEntries(ids.map((id) => [id, { id, name: `Person ${id}` } as Person]))));
  for (const { id } of chats) dispatch(addOpenChat(id));
  for (const room of ids) raise.message(room, room);
}

/** Each function triggers one kind of event. */
const raise = {
  message(roomId: number, id: number) {
    const message = messagePayload({ id, room_id: roomId, user_id: 8, body: 'Hi @[Person 3](mention:3)' });
    dispatch(actions.messageCreated({ roomId, message }));
  },
  edit: (roomId: number, id: number) => dispatch(actions.messageUpdated({ roomId, id, body: 'Hello' })),
  reaction: (roomId: number, id: number) =>
    dispatch(actions.messageReacted({ roomId, message_id: id, reactions: [{ emoji: '👍', user_ids: [id] }] })),
  acknowledgement: (roomId: number, id: number) =>
    dispatch(actions.messageAcknowledged({ roomId, message_id: id, user_id: 9, acknowledged_at: id })),
  count: (roomId: number, id: number) =>
    dispatch(actions.inboxUnreadChanged({ room_id: roomId, unread_count: (id % 3) + 1 })),
  reading: (roomId: number, id: number) => dispatch(actions.messageRead({ roomId, userId: 9, lastReadMessageId: id })),
  // Uses only 50 rooms, because only the latest rooms have typing events.
  typing: (roomId: number) => dispatch(actions.typingChanged(roomId % 50, 9, 'Eve')),
  presence: (roomId: number, id: number) => dispatch(actions.presenceStateChanged(roomId, id % 2 ? 'idle' : 'active')),
  deletion: (roomId: number, id: number) => dispatch(actions.messageDeleted({ roomId, id })),
};

/**
 * Returns the milliseconds that each kind of event takes. On a busy machine, most events have to wait for the
 * processor, so only the fastest tenth counts.
 */
function costWith(rooms: number): Record<string, number> {
  fill(rooms);
  return Object.fromEntries(
    Object.entries(raise).map(([name, event]) => {
      const times = Array.from({ length: ROUNDS }, (_, round) => {
        const start = performance.now();
        event(((round * 37) % rooms) + 1, 10_000 + round);
        return performance.now() - start;
      });
      return [name, times.toSorted((a, b) => a - b)[ROUNDS / 10] as number];
    }),
  );
}

it('handles an event as fast with thousands of rooms as with few', () => {
  const quiet = () => {};
  KV.logger = { error: quiet, warn: quiet, info: quiet, debug: quiet };
  costWith(50);
  const few = costWith(50);
  const many = costWith(5000);
  // Fails if an event copies a table of all rooms, people or messages, because that takes more than a millisecond.
  for (const name of Object.keys(raise)) expect(many[name], name).toBeLessThan(2 * (few[name] as number) + 0.2);
});
