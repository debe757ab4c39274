// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { logout } from '../auth/actions/signOut';
import { authSliceActions } from '../auth/authSlice';
import { addChats } from '../chats/lifecycle/chatUpdates';
import { guardInput } from '../foundation/inputGuard/guardInput';
import { endWriting } from '../foundation/inputGuard/writing';
import { AppNav } from '../foundation/session/AppNav';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { aChat, aMessage } from '../server/chatAdapters/testRecords';
import { readReplyDraft, saveReplyDraft } from './replyDrafts';
import { ThreadComposer } from './ThreadComposer';
import { ThreadPanel as ThreadPanelView } from './ThreadPanel';
import type { ThreadPanel } from './threadsSlice';

/** Called by the microphone button for each dictated text. */
let say: (words: string) => void;
// Replaces the microphone button with one that draws nothing. Each render stores the latest onText
// callback in `say`, so a test can deliver dictated words whenever it likes.
vi.mock('../composer/toolbar/ComposerDictationButton', () => ({
  ComposerDictationButton({ onText }: { onText: typeof say }) {
    say = onText;
    return null;
  },
}));

/** Signs in to one of two companies. The user has the same ID in both. */
function signIn(domain: string): void {
  // The domain and the user are set both in AppNav and in the auth slice. AppNav holds the ID as
  // text, the slice as a number.
  AppNav.Set('domain', domain);
  AppNav.Set('UserID', '7');
  store.dispatch(authSliceActions.setCredentials({ domain, sessionId: 't', currentUserId: 7, isLoggedIn: true }));
}

/**
 * The tests find the draft of this thread under '5:1', which is the room ID followed by the root's
 * server ID.
 */
const panel = { chatId: 'G5', roomId: 5, rootServerId: 1, replies: [] } as unknown as ThreadPanel;

it('saves an unsent reply when the user signs out, and restores it only when they sign in to the same company again', async () => {
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  signIn('acme');
  const draw = pageForTest();
  await draw(<ThreadComposer panel={panel} />);
  // The text is put into the element directly, without an input event. The test thus relies on the
  // save that the composer makes when it is removed.
  (document.getElementById('threadReplyDiv') as HTMLElement).innerHTML = 'I think that';
  // The order matters: the user is already signed out when the composer is removed. The draft can
  // still be filed under the right account because the composer noted the account when it was
  // mounted.
  store.dispatch(logout());
  await draw(null);
  // User ID, room and root are the same as before, and only the domain differs. An empty draft
  // here shows that companies are kept apart.
  signIn('other');
  expect(store.dispatch(readReplyDraft('5:1'))).toBe('');
  signIn('acme');
  expect(store.dispatch(readReplyDraft('5:1'))).toBe('I think that');
});

it('adds the last dictated words after the text, even if the user has closed the thread and opened it again', async () => {
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  signIn('acme');
  const draw = pageForTest();
  store.dispatch(saveReplyDraft('5:1', 'We need'));
  await draw(<ThreadComposer panel={panel} />);
  // Keeps the callback of the first composer. The second mount overwrites `say`, so calling the
  // old one imitates words that arrive after the thread was closed.
  const sayLate = say;
  await draw(null);
  await draw(<ThreadComposer panel={panel} />);
  sayLate('a tent');
  // The draft 'We need' was loaded into the new box, and 'a tent' was inserted there with a space
  // before and after it.
  expect(document.getElementById('threadReplyDiv')?.textContent).toBe('We need a tent ');
});

it('returns keyboard focus to the text after a click on "Also send to #channel", so that Enter sends the reply', async () => {
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  await pageForTest()(<ThreadComposer panel={panel} />);
  const box = document.querySelector<HTMLElement>('[data-testid="thread-also-send"]');
  box?.focus();
  // A detail of 1 stands for a mouse click. A click made with the keyboard has 0, and the composer
  // then leaves the focus alone.
  box?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  expect(document.activeElement?.id).toBe('threadReplyDiv');
});

it('moves keyboard focus to the text when the user has picked a file, so that Enter sends the reply', async () => {
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  await pageForTest()(<ThreadComposer panel={panel} />);
  // Focus starts on the attach button, so the last check can pass only if picking a file moves it.
  document.getElementById('thread-attach')?.focus();
  const input = document.querySelector('[data-testid="thread-file-input"]') as HTMLInputElement;
  // A script can't assign a plain array to an input's files, so the property is defined anew on
  // this element.
  Object.defineProperty(input, 'files', { value: [new File(['a'], 'a.txt')] });
  input.dispatchEvent(new Event('change', { bubbles: true }));
  expect(document.activeElement?.id).toBe('threadReplyDiv');
});

it('when the user types before a thread has loaded, ignores only these letters, and then focuses its reply box', async () => {
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  // jsdom does no layout and reports no rectangles. One fake rectangle makes elements count as
  // visible for code that looks at them.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as never);
  guardInput();
  store.dispatch(addChats({ G5: aChat({ canReplyInThread: true }) }));
  const draw = pageForTest();
  const chat = (
    <section key="chat" data-composer="editableDiv">
      <button type="button">Search</button>
      <textarea id="editableDiv" />
    </section>
  );
  await draw([chat]);
  document.getElementById('editableDiv')?.focus();
  const press = (key: string) =>
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  // The same thread is drawn twice: first while loading and without a root message, then ready
  // with one.
  for (const state of [
    { status: 'loading', root: null },
    { status: 'ready', root: aMessage() },
  ]) {
    const thread = { ...panel, openings: 1, ...state } as unknown as ThreadPanel;
    await draw([chat, <ThreadPanelView key="thread" panel={thread} onRequestDelete={vi.fn()} />]);
    press('a');
    // The checks below concern the loading state. Once the root is there, just the key press above
    // is needed.
    if (state.root) continue;
    const opened = document.activeElement as HTMLElement;
    document.querySelector('button')?.focus();
    // dispatchEvent returns false if a handler cancels the event. True means that Enter still
    // works on a button outside the thread while it loads.
    expect(press('Enter')).toBe(true);
    // Puts the focus back where opening the thread had left it, before the loaded thread is drawn.
    opened.focus();
  }
  expect(document.activeElement?.id).toBe('threadReplyDiv');
});

it('keeps the focus in the chat when a view that covered the chat and its thread closes', async () => {
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  guardInput();
  endWriting();
  store.dispatch(addChats({ G5: aChat({ canReplyInThread: true }) }));
  const draw = pageForTest();
  const chat = <textarea key="chat" id="editableDiv" />;
  // The number of openings tells a thread that is merely mounted again from one that the user has
  // opened again.
  const threadOf = (openings: number) => {
    const thread = { ...panel, openings, status: 'ready', root: aMessage() } as unknown as ThreadPanel;
    return <ThreadPanelView key="thread" panel={thread} onRequestDelete={vi.fn()} />;
  };
  await draw([chat, threadOf(1)]);
  const focused = [document.activeElement?.id];
  // With 1, the number is unchanged since the first draw, so the returning thread must leave the
  // focus in the chat. With 2, it counts as newly opened and takes the focus.
  for (const openings of [1, 2]) {
    document.getElementById('editableDiv')?.focus();
    // Drawing the chat alone removes the thread, as a covering view would.
    await draw([chat]);
    await draw([chat, threadOf(openings)]);
    focused.push(document.activeElement?.id);
  }
  expect(focused).toEqual(['threadReplyDiv', 'editableDiv', 'threadReplyDiv']);
});
