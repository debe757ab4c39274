/*
 * Times the chat list while it is first drawn, while messages arrive and while a search letter is
 * set, with 5000 rooms and with 50 as the floor. A measurement refills the shared store, mounts a
 * new root, lets postponed work finish and only then runs the action with the clock on. The action
 * changes the store or calls the `draw` that it receives, and a forced layout ends the
 * measurement.
 */
import { MantineProvider } from '@mantine/core';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { setChatSearchString } from '../../renderer/chats/lifecycle/chatUpdates';
import { ChatNavPanelContainer } from '../../renderer/chats/navigation/ChatNavPanelContainer';
import { store } from '../../renderer/foundation/store/store';
import { addTeams, type Team } from '../../renderer/people/teams/teamDataSlice';
import type { Comparison } from '../compare';
import { fillStore, receiveMessage } from './events';

const MANY = 5000;
const FEW = 50;
const MESSAGES = 20;
const words = ['north', 'finance', 'launch', 'people', 'office', 'data', 'release', 'garden'];

/**
 * This page has no style sheets. Without these two rules, the client would render all rows of the chat list, not only
 * the visible ones.
 */
const STYLES = '[data-chat-list] { height: 800px; overflow: auto } [data-chat-list] li { position: absolute }';

/**
 * The second word changes only after eight ids. For id 10, 10 % 8 = 2 and 10 >> 3 = 1 give "launch
 * finance 10". The number at the end keeps the names unique.
 */
const nameOf = (id: number) => `${words[id % words.length]} ${words[(id >> 3) % words.length]} ${id}`;
const teamOf = (id: number) => ({ id, name: nameOf(id), memberCount: 3 }) as Team;

/** Waits for tasks that the page has postponed. */
async function restOfDrawing(): Promise<void> {
  // Background tasks have the lowest priority, so more urgent work normally runs first. Several
  // turns leave room for tasks that are queued by other tasks.
  for (let turn = 0; turn < 3; turn += 1) await scheduler.postTask(() => {}, { priority: 'background' });
}

interface DrawnList {
  draw: () => void;
  rooms: number;
}

/** Returns the milliseconds that an action takes in a page with a chat list. */
async function timeInList(rooms: number, act: (list: DrawnList) => void | Promise<void>, isDrawn = true) {
  fillStore(rooms);
  const ids = Array.from({ length: rooms }, (_, index) => index + 1);
  // `fillStore` gives the chats the team ids 1 to `rooms`, so the teams need the same ids.
  store.dispatch(addTeams({ teams: Object.fromEntries(ids.map((id) => [id, teamOf(id)])) }));
  const box = document.body.appendChild(document.createElement('main'));
  const root = createRoot(box);
  const list = (
    <Provider store={store}>
      <style>{STYLES}</style>
      <MantineProvider>
        <ChatNavPanelContainer />
      </MantineProvider>
    </Provider>
  );
  const draw = () => flushSync(() => root.render(list));
  // When this is skipped, the action's own call of `draw` is the first drawing.
  if (isDrawn) draw();
  await restOfDrawing();
  globalThis.gc?.();
  const start = performance.now();
  await act({ draw, rooms });
  void box.offsetHeight;
  const time = performance.now() - start;
  root.unmount();
  box.remove();
  return time;
}

const inList = (name: string, act: (list: DrawnList) => void | Promise<void>, isDrawn = true): Comparison => ({
  name: `${name}, ${MANY.toLocaleString('en')} rooms`,
  unit: 'ms',
  floorName: `${FEW} rooms`,
  measure: () => timeInList(MANY, act, isDrawn),
  measureFloor: () => timeInList(FEW, act, isDrawn),
});

export const chatList = () => [
  inList('chat list, first drawn', ({ draw }) => draw(), false),
  inList(`chat list, ${MESSAGES} messages one after the other`, async ({ rooms }) => {
    for (let count = 0; count < MESSAGES; count += 1) {
      // Counts down from the last room, so 5000 rooms use 5000 to 4981 and 50 rooms use 50 to 31.
      // No room gets two of these messages.
      receiveMessage(rooms - count);
      // Part of the measured time. Without it, the list could draw several messages at once.
      await restOfDrawing();
    }
  }),
  inList('chat list, a letter in its search', async () => {
    store.dispatch(setChatSearchString('l'));
    await restOfDrawing();
  }),
];
