import '@mantine/core/styles.layer.css';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import '../../renderer/app/lateBoundBundles';
import '../../renderer/app/page.css';
import { updateChat } from '../../renderer/chats/lifecycle/chatUpdates';
import { ChatNavPanelContainer } from '../../renderer/chats/navigation/ChatNavPanelContainer';
import { ChatPanelContainer } from '../../renderer/conversation/panel/ChatPanelContainer';
import { addMessages } from '../../renderer/conversation/store/messageUpdates';
import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { store } from '../../renderer/foundation/store/store';
import { ToolkitProvider } from '../../renderer/foundation/theme/ToolkitProvider';
import { selectChatId } from '../../renderer/navigation/selectChatId';
import { addTeams, type Team } from '../../renderer/people/teams/teamDataSlice';
import type { Message } from '../../renderer/server/chatAdapters/records';
import { toMessage } from '../../renderer/server/chatAdapters/toMessage';
import { type Comparison, compare } from '../compare';
import { fillStore, receiveMessage } from '../page/events';
import { messagesOf, responseTo } from './messagesOf';

const PAGE = 50;
const ROOMS = 50;
const WARM_UP = 10;
const ROUNDS = 13;

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

logFile?.init();
fileLogger.transports.console.level = 'error';
/** Duration of the latest request for messages, in milliseconds. */
let responseTime = 0;
/** Simulates typical response times: messages arrive after 80 ms, and everything else after 300 ms. */
globalThis.fetch = async (request) => {
  const start = performance.now();
  const address = String(request instanceof Request ? request.url : request);
  const areMessages = address.includes('/messages');
  await wait(areMessages ? 80 : 300);
  const response = new Response(responseTo(address, PAGE), { headers: { 'Content-Type': 'application/json' } });
  if (areMessages) responseTime = performance.now() - start;
  return response;
};

const home = document.body.appendChild(document.createElement('div'));
const root = createRoot(home);
const listBox = () => document.getElementById('scrollbarchatitem') as HTMLElement;

function Home() {
  return (
    <Provider store={store}>
      <ToolkitProvider>
        <div className="home-page" style={{ display: 'flex', height: '100vh' }}>
          <div style={{ flex: 'none', width: 280 }}>
            <ChatNavPanelContainer />
          </div>
          <main style={{ display: 'flex', flex: 1, minWidth: 0 }}>
            <ChatPanelContainer />
          </main>
        </div>
      </ToolkitProvider>
    </Provider>
  );
}

/** Shows the client without an open chat. The rooms have the IDs from 1 to `rooms`. */
async function showHome(rooms: number): Promise<void> {
  fillStore(rooms);
  const teams = Array.from({ length: rooms }, (_, index) => {
    const team = { id: index + 1, name: `Room ${index + 1}`, isChatEnabled: true, memberCount: 3 };
    return [team.id, team as Team];
  });
  store.dispatch(addTeams({ teams: Object.fromEntries(teams) }));
  flushSync(() => root.render(<Home />));
  await wait(500);
}

/** Adds messages to a room, as if the user had loaded them earlier. */
function loadMessages(roomId: number, count: number): void {
  const chatId = `G${roomId}`;
  const messages = messagesOf(roomId, count).map(
    (payload) => toMessage(payload, { teamId: roomId, isGroupChat: true, chatId }) as Message,
  );
  store.dispatch(addMessages(Object.fromEntries(messages.map((message) => [message.id, message]))));
  const messageIds = messages.map(({ id }) => id);
  store.dispatch(updateChat({ id: chatId, messageIds, isDirty: false, isTopScroll: false }));
}

const openChat = (roomId: number) => flushSync(() => store.dispatch(selectChatId(`G${roomId}`)));

/** Resolves when the open chat shows the messages from the server. */
const untilDrawn = () =>
  new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (document.querySelectorAll('#scrollbarchatitem article').length < 5) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(home, { childList: true, subtree: true });
  });

/** Calls `work`, which changes the page. Returns the milliseconds until the browser has finished the new layout. */
async function timeUntilLaidOut(page: Document, work: () => unknown): Promise<number> {
  globalThis.gc?.();
  const start = performance.now();
  await work();
  void page.body.offsetHeight;
  return performance.now() - start;
}

/**
 * Returns a function that measures how long the browser needs to show the open chat's messages as plain HTML, for
 * comparison.
 */
async function readyMessages() {
  await wait(1500);
  const html = listBox().outerHTML;
  const frame = document.body.appendChild(document.createElement('iframe'));
  frame.style.cssText = `position: fixed; left: -9999px; width: ${listBox().clientWidth}px; height: 600px`;
  const page = frame.contentDocument as Document;
  for (const style of document.querySelectorAll('link, style')) page.head.append(style.cloneNode(true));
  await wait(500);
  return async () => {
    const time = await timeUntilLaidOut(page, () => {
      page.body.innerHTML = html;
    });
    page.body.innerHTML = '';
    return time;
  };
}

async function opening(rooms: number): Promise<string[]> {
  await showHome(rooms);
  // The messages of half of the rooms are already loaded. Opening one of the other rooms includes a request for its
  // messages.
  const loaded = Array.from({ length: ROOMS / 2 }, (_, index) => index + 1);
  const unread = loaded.map((room) => room + ROOMS / 2);
  for (const room of loaded) loadMessages(room, PAGE);
  const openNext = (next: number[]) => openChat(next.shift() as number);
  for (let count = 0; count < WARM_UP; count += 1) {
    for (const next of [loaded, unread]) {
      openNext(next);
      await wait(400);
    }
  }
  const measureFloor = await readyMessages();
  const comparison = (name: string, open: () => unknown, timeOfOthers = () => 0): Comparison => ({
    name: `open a chat, ${PAGE} messages${name}, ${rooms.toLocaleString('en')} rooms`,
    unit: 'ms',
    floorName: 'as ready HTML',
    measure: async () => {
      await wait(600);
      return (await timeUntilLaidOut(document, open)) - timeOfOthers();
    },
    measureFloor,
  });
  const readThenOpen = () => {
    openNext(unread);
    return untilDrawn();
  };
  return compare(
    [comparison('', () => openNext(loaded)), comparison(', not cached', readThenOpen, () => responseTime)],
    ROUNDS,
  );
}

/** Adds messages to a chat. After every `atOnce` messages, gives the page 300 ms to show them. */
async function arrive(roomId: number, count: number, atOnce = 1): Promise<void> {
  for (let left = count; left > 0; left -= atOnce) {
    for (let each = 0; each < atOnce; each += 1) receiveMessage(roomId);
    await wait(300);
  }
}

/** Opens the chats and returns the size of the heap in megabytes. */
async function heapAfter(rooms: readonly number[]): Promise<number> {
  for (const room of rooms) {
    openChat(room);
    await wait(50);
  }
  // Gives the client time to release what it no longer needs, before the garbage collector runs.
  await wait(3000);
  globalThis.gc?.();
  return (performance as unknown as { memory: { usedJSHeapSize: number } }).memory.usedJSHeapSize / 2 ** 20;
}

const drawnRows = () => [...document.querySelectorAll('#scrollbarchatitem article')].map((row) => row.outerHTML);

/** Shows message rows as plain HTML in an otherwise empty page, scrolled to the end, for comparison. */
function showPlainScroller(rows: readonly string[], count: number): void {
  root.unmount();
  const all = Array.from({ length: count }, (_, index) => rows[index % rows.length]);
  document.body.innerHTML = `<div style="height: 100vh; overflow: auto">${all.join('')}</div>`;
  document.body.firstElementChild?.scrollTo(0, 1e9);
}

const conversation = { showHome, loadMessages, openChat, opening, arrive, heapAfter, drawnRows, showPlainScroller };
export type Conversation = typeof conversation;
Object.assign(globalThis, { conversation });
