/*
 * Streams a fixed AI answer through the client's real store and message component and, for
 * comparison, appends the same pieces to plain paragraphs. `AnsweringSocket` stands in for the
 * connection that Action Cable opens, so a question is sent and subscribed to as usual, and
 * `write` then feeds the pieces in at a steady pace. Both measured functions draw into the shared
 * `box`, return the length of its text and empty it again for the next round. The socket class and
 * the sign-in have to be in place before the first question.
 */
import '@mantine/core/styles.layer.css';
import '../../renderer/app/page.css';
import '../../renderer/app/lateBoundBundles';
import { adapters } from '@rails/actioncable';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider, useSelector } from 'react-redux';
import { AskAiMessage } from '../../renderer/askAi/answer/AskAiMessage';
import { selectAskAiMessages } from '../../renderer/askAi/state/askAiSelectors';
import { sendAskAiQuestionAsync } from '../../renderer/askAi/turn/sendAskAiQuestionAsync';
import { authSliceActions } from '../../renderer/auth/authSlice';
import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { AppNav } from '../../renderer/foundation/session/AppNav';
import { store } from '../../renderer/foundation/store/store';
import { ToolkitProvider } from '../../renderer/foundation/theme/ToolkitProvider';
import { answerPieces, answerText } from './answerText';

const PIECE_MS = 5;

/** Replaces the page's `WebSocket`, so that the benchmark can send an AI answer without a server. */
class AnsweringSocket {
  /**
   * Action Cable finds the name of a connection's state by comparing `readyState` with these
   * constants of the adapter class.
   */
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static readonly CLOSED = 3;
  static current: AnsweringSocket | null = null;
  /**
   * Action Cable checks this when the connection opens, and closes a connection whose protocol it
   * doesn't know.
   */
  readonly protocol = 'actioncable-v1-json';
  readyState = AnsweringSocket.CONNECTING;
  identifier = '';
  /**
   * Action Cable assigns its own handlers to these properties after it has constructed the socket.
   */
  onopen = () => {};
  onclose = () => {};
  onmessage = (_message: { data: string }) => {};

  constructor() {
    AnsweringSocket.current = this;
    // The delay gives Action Cable time to assign its handlers. The state has to be open before
    // the welcome, because Action Cable answers the welcome by sending its subscriptions, which it
    // does on open connections only.
    setTimeout(() => {
      this.readyState = AnsweringSocket.OPEN;
      this.onopen();
      this.tell({ type: 'welcome' });
    });
  }

  send(data: string): void {
    const { command, identifier } = JSON.parse(data);
    if (command !== 'subscribe') return;
    // Messages for a channel must carry the identifier with which the client subscribed, so `say`
    // needs it later.
    this.identifier = identifier;
    this.tell({ identifier, type: 'confirm_subscription' });
  }

  close(): void {
    this.readyState = AnsweringSocket.CLOSED;
  }

  tell(message: object): void {
    this.onmessage({ data: JSON.stringify(message) });
  }

  /** Sends a part of the answer to the page. */
  say(message: object): void {
    this.tell({ identifier: this.identifier, message });
  }
}

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Passes the pieces of the answer to `take`, one every `PIECE_MS` milliseconds. */
async function write(take: (piece: string) => void): Promise<void> {
  const start = performance.now();
  for (const [place, piece] of answerPieces.entries()) {
    // Due times count from the start, so a slow `take` doesn't delay the later pieces. Piece 200
    // is due after 1000 ms. If the page is already late, the piece is passed on without a wait.
    const early = start + place * PIECE_MS - performance.now();
    if (early > 0) await wait(early);
    take(piece);
  }
}

function Answers() {
  const messages = useSelector(selectAskAiMessages);
  return messages.map((message, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: messages are only added at the end
    <AskAiMessage key={place} readingKey={String(place)} message={message} agents={[]} onOpenLink={() => {}} />
  ));
}

const box = document.body.appendChild(document.createElement('div'));
box.style.cssText = 'width: 800px; height: 100vh; overflow: auto';

/** Renders an AI answer in the client while it arrives. Returns the length of the visible text. */
async function streamAnswer(): Promise<number> {
  const root = createRoot(box);
  const view = (
    <Provider store={store}>
      <ToolkitProvider>
        <Answers />
      </ToolkitProvider>
    </Provider>
  );
  flushSync(() => root.render(view));
  await store.dispatch(sendAskAiQuestionAsync('What was decided?'));
  // The identifier is empty until a socket has received a subscribe command. Before that, `say`
  // couldn't address the channel.
  while (!AnsweringSocket.current?.identifier) await wait(10);
  const socket = AnsweringSocket.current;
  await write((content) => socket.say({ type: 'chunk', content }));
  socket.say({ type: 'complete', content: answerText, metadata: { turn_id: String(performance.now()) } });
  await wait(100);
  // Has to be read before the unmounting, which empties the box.
  const { length } = box.textContent;
  root.unmount();
  store.dispatch({ type: 'navigation/resetStates' });
  // Comes after the reset, so that the next round has credentials whatever the reset clears.
  signIn();
  return length;
}

/** Shows the same answer as plain HTML without the client's code, for comparison. */
async function appendText(): Promise<number> {
  const page = box.appendChild(document.createElement('div'));
  let paragraph = page;
  await write((piece) => {
    // `paragraph === page` means that there is no paragraph yet. Pieces keep the white space
    // before their first word: the third one is "\n\nThe launch moves" and starts a new paragraph.
    // A blank line in the middle of a piece doesn't.
    if (paragraph === page || piece.startsWith('\n\n')) paragraph = page.appendChild(document.createElement('p'));
    paragraph.append(piece);
  });
  await wait(100);
  const { length } = box.textContent;
  page.remove();
  return length;
}

function signIn(): void {
  const domain = location.host;
  AppNav.Set('domain', domain);
  store.dispatch(authSliceActions.setCredentials({ sessionId: 'bench', currentUserId: 1, isLoggedIn: true, domain }));
}

// Action Cable looks up this class whenever it opens a connection, so the replacement has to
// happen before the first question.
adapters.WebSocket = AnsweringSocket as never;
logFile?.init();
fileLogger.transports.console.level = 'error';
signIn();

const measured = { streamAnswer, appendText };
declare global {
  interface Window {
    measured: typeof measured;
  }
}
window.measured = measured;
