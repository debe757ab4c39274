/*
 * Fills the client's store with rooms and feeds message events into it, both for the burst that is
 * timed here and for other benchmarks that import the two helpers. A burst dispatches its events
 * one after the other without waiting. Its floor sends equally many actions to a store whose
 * reducer changes nothing, which leaves the cost of dispatching alone.
 */
import { configureStore } from '@reduxjs/toolkit';
import { authSliceActions } from '../../renderer/auth/authSlice';
import { addChats, setOpenedList } from '../../renderer/chats/lifecycle/chatUpdates';
import { store } from '../../renderer/foundation/store/store';
import { addUsers } from '../../renderer/people/addUpdatePeopleData';
import { TarnisRealtimeActions } from '../../renderer/realtime/TarnisRealtimeActions';
import type { Person } from '../../renderer/server/chatAdapters/records';
import { aChat, messagePayload } from '../../renderer/server/chatAdapters/testRecords';
import type { Comparison } from '../compare';

const EVENTS = 5000;
/**
 * Number of rooms that receive events. The same for a small and a large store, so that only the size of the store
 * affects the time.
 */
const BUSY_ROOMS = 50;

/**
 * Refilling the store doesn't reset this number, so a message never reuses an id. The first one
 * gets 1,000,001.
 */
let lastMessageId = 1_000_000;

export function receiveMessage(roomId: number): void {
  lastMessageId += 1;
  // The user ids 8 and 9 both differ from the signed-in user 7 that `fillStore` sets.
  const message = messagePayload({ id: lastMessageId, room_id: roomId, user_id: 8, body: 'Hi @[Ana](mention:9)' });
  store.dispatch(TarnisRealtimeActions.messageCreated({ roomId, message }));
}

export function fillStore(rooms: number): void {
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 'token', currentUserId: 7, isLoggedIn: true }));
  const ids = Array.from({ length: rooms }, (_, index) => index + 1);
  // Room 3 becomes chat G3 with team 3. The typing benchmark builds the same id to open its chat.
  const chats = ids.map((id) => aChat({ id: `G${id}`, teamId: id, notifyLevel: 'none' }));
  store.dispatch(addChats(Object.fromEntries(chats.map((chat) => [chat.id, chat]))));
  store.dispatch(setOpenedList(chats.map(({ id }) => id)));
  store.dispatch(addUsers(Object.fromEntries(ids.map((id) => [id, { id, name: `Person ${id}` } as Person]))));
  // Comes after the chats and users have been added. The rooms get their messages in ascending
  // order, so the last room has the newest one.
  for (const room of ids) receiveMessage(room);
}

function timeBurst(raise: (roomId: number) => void): number {
  const start = performance.now();
  // Event 0 goes to room 1, event 49 to room 50 and event 50 to room 1 again, so a busy room gets
  // 5000 / 50 = 100 events. The store must hold at least 50 rooms.
  for (let event = 0; event < EVENTS; event += 1) raise((event % BUSY_ROOMS) + 1);
  return performance.now() - start;
}

function burst(rooms: number): Comparison {
  return {
    name: `${EVENTS.toLocaleString('en')} push events, ${rooms.toLocaleString('en')} rooms in the store`,
    unit: 'ms',
    floorName: 'empty reducer',
    measure() {
      fillStore(rooms);
      // Collects the garbage from filling the store, so that it does not affect the measurement.
      globalThis.gc?.();
      return timeBurst(receiveMessage);
    },
    measureFloor() {
      const empty = configureStore({ reducer: (state: object = {}) => state, devTools: false });
      return timeBurst((roomId) => empty.dispatch({ type: 'message', roomId }));
    },
  };
}

export const events = () => [burst(50), burst(5000)];
