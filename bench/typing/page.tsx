/*
 * Draws the chat list and an open chat with its composer, and measures how long a pressed key
 * takes to become a painted letter. The client is drawn once when the page loads, and all rounds
 * share it. A round sets the draft or adds a plain text field, types a series of letters into it
 * and returns the median time. One comparison also lets messages arrive during the typing, with
 * the quiet composer as its floor.
 */
import '@mantine/core/styles.layer.css';
import '../../renderer/app/page.css';
import '../../renderer/app/lateBoundBundles';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { updateChat } from '../../renderer/chats/lifecycle/chatUpdates';
import { ChatNavPanelContainer } from '../../renderer/chats/navigation/ChatNavPanelContainer';
import { draftHandedOff } from '../../renderer/composer/composerSlice';
import { MentionSuggestionsPopup } from '../../renderer/composer/mentions/MentionSuggestionsPopup';
import { ChatPanelContainer } from '../../renderer/conversation/panel/ChatPanelContainer';
import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { AppNav } from '../../renderer/foundation/session/AppNav';
import { store } from '../../renderer/foundation/store/store';
import { ToolkitProvider } from '../../renderer/foundation/theme/ToolkitProvider';
import { selectChatId } from '../../renderer/navigation/selectChatId';
import { type Comparison, compare, medianOf } from '../compare';
import { fillStore, receiveMessage } from '../page/events';
import { painted } from '../painted';

const ROOMS = 5000;
const OPEN_ROOM = 3;
const BUSY_ROOMS = 50;
const LETTERS = 15;
/** Milliseconds between two letters, less than for any real user. */
const LETTER_EVERY_MS = 25;
const LENGTH = 4000;

/**
 * The sentence has 64 characters. 4000 / 64 = 62.5 is cut to 62 repeats, which give 3968
 * characters, and the slice leaves 3950. With the 15 typed letters, the text stays below `LENGTH`.
 */
const longText = 'The release went out on time, and nobody has complained so far. '
  .repeat(LENGTH / 64)
  .slice(0, LENGTH - 50);

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Returns the milliseconds from a key press until the letter is painted. */
async function timeKey(field: HTMLElement): Promise<number> {
  const key = { key: 'e', code: 'KeyE', bubbles: true, cancelable: true };
  const start = performance.now();
  // A key event made by a script runs the handlers but inserts no text. The command on the next
  // line does that and raises the input events of real typing.
  field.dispatchEvent(new KeyboardEvent('keydown', key));
  document.execCommand('insertText', false, 'e');
  await painted();
  // Taken before the key is released, so that handlers of `keyup` aren't counted.
  const time = performance.now() - start;
  field.dispatchEvent(new KeyboardEvent('keyup', key));
  return time;
}

async function typeInto(field: HTMLElement): Promise<number> {
  field.focus();
  const times: number[] = [];
  for (let letter = 0; letter < LETTERS; letter += 1) {
    times.push(await timeKey(field));
    // Lies outside the measured time. It lets timers and work left over from the last letter run
    // before the next one.
    await wait(LETTER_EVERY_MS);
  }
  // With the median, a single slow letter hardly changes the result.
  return medianOf(times);
}

const client = document.body.appendChild(document.createElement('div'));
const chatId = `G${OPEN_ROOM}`;

function drawClient(): void {
  fillStore(ROOMS);
  // Needs the chat that `fillStore` has just added, as does the selection on the next line.
  store.dispatch(updateChat({ id: chatId, isDirty: false }));
  store.dispatch(selectChatId(chatId));
  const view = (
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
    </Provider>
  );
  // Draws synchronously, so the page is complete when the module has finished loading.
  flushSync(() => createRoot(client).render(view));
}

async function typeInComposer(text: string, messagesEachSecond = 0): Promise<number> {
  // Replaces the letters of the previous round, so that the rounds start from the same text.
  store.dispatch(updateChat({ id: chatId, messageBody: text }));
  store.dispatch(draftHandedOff(chatId));
  // Lets the composer take over the draft before the first letter is typed.
  await wait(100);
  let count = 0;
  // Goes through the rooms 1 to 50 and then starts again. Room 3 is among them, so some messages
  // arrive in the open chat.
  const receive = () => receiveMessage((count++ % BUSY_ROOMS) + 1);
  // 100 messages a second give an interval of 10 ms, so about two fall into the pause between
  // letters. With 0 there is no timer, and `clearInterval` accepts `undefined`.
  const messages = messagesEachSecond ? setInterval(receive, 1000 / messagesEachSecond) : undefined;
  const time = await typeInto(document.getElementById('editableDiv') as HTMLElement);
  clearInterval(messages);
  return time;
}

/** Types into a plain text field without the client, for comparison. */
async function typeInPlainField(text: string): Promise<number> {
  // The client stays mounted but is not laid out, so its size doesn't add to the time of the plain
  // field. It has to be shown again for the next round.
  client.hidden = true;
  const field = document.body.appendChild(document.createElement('textarea'));
  field.style.cssText = 'width: 900px; height: 300px';
  field.value = text;
  const time = await typeInto(field);
  field.remove();
  client.hidden = false;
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
    // The floor is the same composer, so the difference comes from the messages alone.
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
drawClient();
