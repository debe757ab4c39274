// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, it, vi } from 'vitest';
import { recordLastField } from '../../foundation/inputGuard/intendedTextField';
import { isFocusAllowed } from '../../foundation/inputGuard/writing';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { setLocalPref } from '../../preferences/localPref';
import { aChat } from '../../server/chatAdapters/testRecords';
import { addChats, updateChat } from './chatUpdates';
import { windowEntered, windowLeft } from './switchToNewMessage';

/**
 * Tests share one store, so each test starts from the state that `beforeEach` restores, not from a
 * new store.
 */
const { dispatch, getState } = store;
const opened = () => getState().navigation.selectedChatId;
/**
 * `fields` is spread last, so that a test can override the unread flag, for example for a message
 * read on another device.
 */
const hear = (id: string, lastMsgCreatedAt: number, fields: object = {}) =>
  dispatch(updateChat({ id, lastMsgCreatedAt, isFullAckReceived: false, ...fields }));

// The chats start as read, with the message times 0 to 3. So a message at 10 or later counts as
// news, and G1 is the open chat that a test expects to stay or to be replaced. The returned
// function runs after each test.
beforeEach(() => {
  vi.useFakeTimers();
  dispatch(navigationSliceActions.resetStates());
  setLocalPref({ isAutoSwitchConvs: true });
  const chats = ['G1', 'G2', 'G3', 'G4'].map((id, at) =>
    aChat({ id, teamId: at + 1, isGroupChat: true, isShowChat: true, isFullAckReceived: true, lastMsgCreatedAt: at }),
  );
  dispatch(addChats(Object.fromEntries(chats.map((chat) => [chat.id, chat]))));
  dispatch(navigationSliceActions.selectChat('G1'));
  return () => vi.useRealTimers();
});

/**
 * Runs `meanwhile` after the return but before the wait of 400 ms ends, which is when a key press
 * can still stop the switch. `runAllTimers` then also runs the second timer, which the first one
 * starts.
 */
function comeBack(meanwhile: () => void = () => {}): void {
  dispatch(windowEntered());
  meanwhile();
  vi.runAllTimers();
}

// G4 has the newest message (30) but is muted, so G2 (20) wins over G3 (10).
it('when the user returns to the app, opens the chat with the newest message if this is turned on in the preferences', () => {
  dispatch(windowLeft());
  hear('G3', 10);
  hear('G2', 20);
  hear('G4', 30, { isMuted: true });
  comeBack();
  expect(opened()).toBe('G2');

  // With the preference off, `windowLeft` records no absence. `windowEntered` then returns at
  // once, and the newer message in G3 changes nothing.
  setLocalPref({ isAutoSwitchConvs: false });
  dispatch(windowLeft());
  hear('G3', 40);
  comeBack();
  expect(opened()).toBe('G2');
});

it('lets the user type in the opened chat only once they can have noticed it', () => {
  dispatch(windowLeft());
  hear('G2', 10);
  dispatch(windowEntered());
  // After 500 ms, the wait of 400 ms is over and G2 is open, but the 1000 ms for noticing it end
  // only at 1400. The next step goes to 1500.
  vi.advanceTimersByTime(500);
  expect([opened(), isFocusAllowed(document.body)]).toEqual(['G2', false]);
  vi.advanceTimersByTime(1000);
  expect(isFocusAllowed(document.body)).toBe(true);
});

it('when the user returns to a half-written message, opens no other chat', () => {
  document.body.innerHTML = '<div data-composer="box"><textarea id="box">The delivery arrives on</textarea></div>';
  const box = document.querySelector('textarea') as HTMLTextAreaElement;
  // The listener must be there before `focus()`, or the box is never recorded as the last text
  // field.
  box.addEventListener('focusin', recordLastField);
  box.focus();
  dispatch(windowLeft());
  hear('G2', 10);
  comeBack();
  expect(opened()).toBe('G1');

  // An empty box no longer holds the user back. The next message needs a time after 10, because
  // `windowLeft` now takes 10 as the newest known time.
  box.value = '';
  dispatch(windowLeft());
  hear('G2', 20);
  comeBack();
  expect(opened()).toBe('G2');
});

// `news` runs while the user is away, `meanwhile` right after the return. The click belongs to
// `news`, since `windowLeft` already listens for it on the window. If G1 is among the chats with
// news, G2 stays closed even though it has news too.
it.each<[why: string, news: () => unknown, meanwhile?: () => unknown]>([
  ['no message has arrived', () => {}],
  ['the newest message is in the open chat', () => [hear('G2', 10), hear('G1', 20)]],
  ['the chat with the newest message is muted', () => hear('G2', 10, { isMuted: true })],
  ['the user has read the message on another device', () => hear('G2', 10, { isFullAckReceived: true })],
  [
    'a panel covers the conversation',
    () => [
      hear('G2', 10),
      dispatch(navigationSliceActions.setNarrow(true)),
      dispatch(navigationSliceActions.setTeamInfoPanelVisible(true)),
    ],
  ],
  ['the user returns with a click', () => [hear('G2', 10), dispatchEvent(new Event('pointerdown'))]],
  ['the user types at once', () => hear('G2', 10), () => dispatchEvent(new Event('keydown'))],
])('when the user returns to the app, opens no other chat if %s', (_why, news, meanwhile) => {
  dispatch(windowLeft());
  news();
  comeBack(meanwhile);
  expect(opened()).toBe('G1');
});
