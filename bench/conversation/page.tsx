import '@mantine/core/styles.layer.css';
import '../../renderer/app/page.css';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import '../../renderer/app/lateBoundBundles';
import { setProgress, updateChat } from '../../renderer/chats/lifecycle/chatUpdates';
import { ChatNavPanelContainer } from '../../renderer/chats/navigation/ChatNavPanelContainer';
import { addMessages } from '../../renderer/conversation/operations/messageUpdates';
import { ChatPanelContainer } from '../../renderer/conversation/panel/ChatPanelContainer';
import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { AppNav } from '../../renderer/foundation/session/AppNav';
import { store } from '../../renderer/foundation/store/store';
import { ToolkitProvider } from '../../renderer/foundation/theme/ToolkitProvider';
import { selectChatId } from '../../renderer/navigation/selectChatId';
import type { Message } from '../../renderer/server/chatAdapters/records';
import { toMessage } from '../../renderer/server/chatAdapters/toMessage';
import { type Comparison, compare } from '../compare';
import { fillStore } from '../page/events';
import { messagesOf } from './messagesOf';

logFile?.init();
fileLogger.transports.console.level = 'error';
AppNav.Set('domain', location.host);

/** Answers at once, so that nothing but the page's own time is measured. */
globalThis.fetch = async () => new Response('{}', { headers: { 'Content-Type': 'application/json' } });

const root = createRoot(document.body.appendChild(document.createElement('div')));

const Home = () => (
  <Provider store={store}>
    <ToolkitProvider>
      <div className="home-page" style={{ display: 'flex', height: '100vh' }}>
        <div style={{ width: 280, overflow: 'auto' }}>
          <ChatNavPanelContainer />
        </div>
        <main style={{ display: 'flex', flex: 1, minWidth: 0 }}>
          <ChatPanelContainer />
        </main>
      </div>
    </ToolkitProvider>
  </Provider>
);

const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));
const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** The rooms `count` begin at 1; the person is in the client, with no chat open. */
async function showHome(rooms: number): Promise<void> {
  fillStore(rooms);
  flushSync(() => root.render(<Home />));
  await wait(300);
}

/** Loads messages into a room as if the person had read so far back. */
function load(roomId: number, count: number): void {
  const messages = messagesOf(roomId, count).map(
    (payload) => toMessage(payload, { teamId: roomId, isGroupChat: true, chatId: `G${roomId}` }) as Message,
  );
  store.dispatch(addMessages(Object.fromEntries(messages.map((message) => [message.id, message]))));
  const messageIds = messages.map(({ id }) => id);
  store.dispatch(updateChat({ id: `G${roomId}`, messageIds, isDirty: false, isTopScroll: false }));
}

const open = (roomId: number) => flushSync(() => store.dispatch(selectChatId(`G${roomId}`)));

/** Milliseconds until the page has laid out what the work put into it. */
function timeUntilLaidOut(page: Document, work: () => void): number {
  globalThis.gc?.();
  const start = performance.now();
  work();
  void page.body.offsetHeight;
  return performance.now() - start;
}

/** The messages that the open chat shows, as HTML that is ready, in a page with nothing else. */
async function copyOfMessages() {
  await wait(2000);
  const html = document.getElementById('scrollbarchatitem')?.outerHTML ?? '';
  const frame = document.body.appendChild(document.createElement('iframe'));
  frame.style.cssText = 'position: fixed; width: 1000px; height: 720px; left: -2000px';
  const page = frame.contentDocument as Document;
  for (const style of document.querySelectorAll('link[rel="stylesheet"], style'))
    page.head.append(style.cloneNode(true));
  await wait(500);
  return () => {
    const time = timeUntilLaidOut(page, () => {
      page.body.innerHTML = html;
    });
    page.body.innerHTML = '';
    return time;
  };
}

async function opening(rooms: number): Promise<string[]> {
  await showHome(rooms);
  for (let room = 1; room <= 50; room += 1) load(room, 50);
  open(50);
  const measureFloor = await copyOfMessages();
  let room = 0;
  const measure = async () => {
    await wait(200);
    room += 1;
    return timeUntilLaidOut(document, () => open(room));
  };
  const name = `open a chat, 50 messages, ${rooms.toLocaleString('en')} rooms`;
  return compare([{ name, unit: 'ms', floorName: 'as ready HTML', measure, measureFloor }], 21);
}

Object.assign(globalThis, {
  conversation: {
    showHome,
    load,
    open,
    frame,
    wait,
    store,
    setProgress,
    compare,
    opening,
    timeUntilLaidOut,
    copyOfMessages,
  },
});
