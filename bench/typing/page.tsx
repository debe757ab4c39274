import '@mantine/core/styles.layer.css';
import '../../renderer/app/page.css';
import '../../renderer/app/lateBoundBundles';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { updateChat } from '../../renderer/chats/lifecycle/chatUpdates';
import { ChatNavPanelContainer } from '../../renderer/chats/navigation/ChatNavPanelContainer';
import { MentionSuggestionsPopup } from '../../renderer/composer/mentions/MentionSuggestionsPopup';
import { ChatPanelContainer } from '../../renderer/conversation/panel/ChatPanelContainer';
import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { AppNav } from '../../renderer/foundation/session/AppNav';
import { store } from '../../renderer/foundation/store/store';
import { ToolkitProvider } from '../../renderer/foundation/theme/ToolkitProvider';
import { selectChatId } from '../../renderer/navigation/selectChatId';
import { type Comparison, compare } from '../compare';
import { fillStore, receiveMessage } from '../page/events';

const ROOMS = 5000;
const OPEN_ROOM = 3;
const BUSY_ROOMS = 50;
const LETTERS = 30;
/** Twice as fast as the fastest typists. */
const LETTER_EVERY_MS = 40;
const LENGTH = 4000;

const longText = 'The release went out on time, and nobody has complained so far. '
  .repeat(LENGTH / 64)
  .slice(0, LENGTH - 50);

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Resolves once the next frame has been drawn. */
const painted = () =>
  new Promise<void>((resolve) => {
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve();
      port2.postMessage(null);
    });
  });

/** Milliseconds from a key to its letter in the focused field. */
async function timeKey(field: HTMLElement): Promise<number> {
  const key = { key: 'e', code: 'KeyE', bubbles: true, cancelable: true };
  const start = performance.now();
  field.dispatchEvent(new KeyboardEvent('keydown', key));
  document.execCommand('insertText', false, 'e');
  await painted();
  const time = performance.now() - start;
  field.dispatchEvent(new KeyboardEvent('keyup', key));
  return time;
}

async function typeInto(field: HTMLElement): Promise<number> {
  field.focus();
  let time = 0;
  for (let letter = 0; letter < LETTERS; letter += 1) {
    time += await timeKey(field);
    await wait(LETTER_EVERY_MS);
  }
  return time / LETTERS;
}

/** In the client, with its chat list and an open chat. */
async function typeInComposer(text: string, messagesEachSecond = 0): Promise<number> {
  fillStore(ROOMS);
  const chatId = `G${OPEN_ROOM}`;
  store.dispatch(updateChat({ id: chatId, messageBody: text, isDirty: false }));
  store.dispatch(selectChatId(chatId));
  const box = document.body.appendChild(document.createElement('div'));
  const root = createRoot(box);
  flushSync(() =>
    root.render(
      <Provider store={store}>
        <ToolkitProvider>
          <div className="home-page" style={{ display: 'flex', height: '100vh' }}>
            <div style={{ display: 'flex', width: 280 }}>
              <ChatNavPanelContainer />
            </div>
            <main style={{ display: 'flex', flex: 1, minWidth: 0 }}>
              <ChatPanelContainer />
            </main>
            <MentionSuggestionsPopup />
          </div>
        </ToolkitProvider>
      </Provider>,
    ),
  );
  await wait(300);
  let count = 0;
  const messages = messagesEachSecond
    ? setInterval(() => receiveMessage((count++ % BUSY_ROOMS) + 1), 1000 / messagesEachSecond)
    : undefined;
  const time = await typeInto(document.getElementById('editableDiv') as HTMLElement);
  clearInterval(messages);
  root.unmount();
  box.remove();
  return time;
}

async function typeInPlainField(text: string): Promise<number> {
  const field = document.body.appendChild(document.createElement('textarea'));
  field.style.cssText = 'width: 900px; height: 300px';
  field.value = text;
  const time = await typeInto(field);
  field.remove();
  return time;
}

const rooms = `${ROOMS.toLocaleString('en')} rooms`;
const comparisons: Comparison[] = [
  {
    name: `key to painted letter, ${rooms}`,
    unit: 'ms',
    floorName: 'plain text field',
    measure: () => typeInComposer(''),
    measureFloor: () => typeInPlainField(''),
  },
  {
    name: `key to painted letter, in ${LENGTH.toLocaleString('en')} characters`,
    unit: 'ms',
    floorName: 'plain text field',
    measure: () => typeInComposer(longText),
    measureFloor: () => typeInPlainField(longText),
  },
  {
    name: 'key to painted letter, 100 messages a second',
    unit: 'ms',
    floorName: 'without messages',
    measure: () => typeInComposer('', 100),
    measureFloor: () => typeInComposer(''),
  },
];

declare global {
  var measureTyping: (rounds: number) => Promise<string[]>;
}

logFile?.init();
fileLogger.transports.console.level = 'error';
AppNav.Set('domain', location.host);
globalThis.measureTyping = (rounds) => compare(comparisons, rounds);
