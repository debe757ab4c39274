// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { addChats } from '../chats/lifecycle/chatUpdates';
import { KV } from '../foundation/KV';
import { store } from '../foundation/store/store';
import { addUsers } from '../people/addUpdatePeopleData';
import type { Person } from '../server/chatAdapters/records';
import { aChat, messagePayload } from '../server/chatAdapters/testRecords';
import { TarnisRealtimeActions as actions } from './TarnisRealtimeActions';

const quiet = () => {};
let nextId = 1;

function fill(rooms: number): void {
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  const ids = Array.from({ length: rooms }, (_, index) => index + 1);
  store.dispatch(
    addChats(Object.fromEntries(ids.map((id) => [`G${id}`, aChat({ id: `G${id}`, teamId: id, notifyLevel: 'none' })]))),
  );
  store.dispatch(addUsers(Object.fromEntries(ids.map((id) => [id, { id, name: `Person ${id}` } as Person]))));
  for (const room_id of ids)
    store.dispatch(
      actions.messageCreated({ roomId: room_id, message: messagePayload({ id: nextId++, room_id, user_id: 8 }) }),
    );
}

const events = {
  message: (room: number) => {
    const message = messagePayload({ id: nextId++, room_id: room, user_id: 8, body: 'Hi @[Person 3](mention:3)' });
    store.dispatch(actions.messageCreated({ roomId: room, message: { ...message, unread_count: 2 } }));
    store.dispatch(actions.messageCreated({ roomId: room, message }));
  },
  edit: (room: number) => store.dispatch(actions.messageUpdated({ roomId: room, id: nextId - 1, body: `${nextId}` })),
  reaction: (room: number) =>
    store.dispatch(
      actions.messageReacted({ roomId: room, message_id: nextId - 1, reactions: [{ emoji: 'x', user_ids: [nextId] }] }),
    ),
};

function cost(rooms: number, raise: (room: number) => void): number {
  const times: number[] = [];
  for (let run = 0; run < 2000; run += 1) {
    const room = ((run * 37) % rooms) + 1;
    const start = performance.now();
    raise(room);
    times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[1000] as number;
}

it('costs', () => {
  KV.logger = { error: quiet, warn: quiet, info: quiet, debug: quiet };
  const out: Record<string, number[]> = {};
  for (const rooms of [50, 5000]) {
    fill(rooms);
    for (const [name, raise] of Object.entries(events)) (out[name] ??= []).push(cost(rooms, raise));
  }
  process.stdout.write(`${JSON.stringify(out)}\n`);
});
