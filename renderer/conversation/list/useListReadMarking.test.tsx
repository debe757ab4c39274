// @vitest-environment jsdom
import { act } from 'react';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, setProgress, updateChat } from '../../chats/lifecycle/chatUpdates';
import { markSelectedChatReadNow } from '../../chats/views/unreads/markChatReadNow';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { handleOpenFromOutside } from '../../foundation/inputGuard/openedFromOutside';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { selectChatId } from '../../navigation/selectChatId';
import { decideChatNotification } from '../../notifications/decideChatNotification';
import { setScreenLocked, setWindowHidden } from '../../realtime/presence/activityTracker';
import { handleUserActivity, startWatchingUser, stopWatchingUser } from '../../realtime/presence/userActivity';
import type { Message } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { addMessages } from '../store/messageUpdates';
import { MessageList } from './MessageList';
import { useListReadMarking } from './useListReadMarking';
import { useStopAtUnread } from './useStopAtUnread';

const { dispatch, getState } = store;
const ROOM = 5;
const keys = () => getState().chats.byId.get('G5')?.messageIds ?? [];

/**
 * Runs both hooks without a real list, so each test decides through isAtEnd what the user can see.
 * The key count is read directly from the store and not through a selector, so a test draws again
 * to pass on a new count.
 */
function List({ isAtEnd }: { isAtEnd: boolean }) {
  useListReadMarking(ROOM, keys().length, isAtEnd);
  useStopAtUnread('G5', keys().length, isAtEnd);
  return null;
}

let draw: (view: React.ReactNode) => Promise<void>;
const reads = () => vi.mocked(chatService.markRead).mock.calls.length;
/**
 * Takes seconds, so 0.1 means 100 ms. The async variant also lets promises settle between timers,
 * and act applies the resulting React updates before the test goes on.
 */
const pass = (seconds: number) => act(async () => void (await vi.advanceTimersByTimeAsync(seconds * 1000)));

async function receive(serverId: number, isAtEnd = true, fields: Partial<Message> = {}): Promise<void> {
  const message = aMessage({ id: `5_${serverId}`, chatId: 'G5', teamId: ROOM, serverId, ...fields });
  dispatch(addMessages({ [message.id]: message }));
  dispatch(updateChat({ id: 'G5', messageIds: [...keys(), message.id] }));
  await draw(<List isAtEnd={isAtEnd} />);
}

beforeEach(async () => {
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  KV.isOnFocus = true;
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ isDirty: false, lastMsgId: '' }) }));
  vi.spyOn(chatService, 'getRoom').mockResolvedValue({ id: ROOM });
  vi.spyOn(chatService, 'markRead').mockReset().mockResolvedValue(undefined);
  draw = pageForTest();
  dispatch(startWatchingUser());
  // Message 50 is read within two seconds, which gives the baseline of one markRead call. The
  // durations in the tests build on these two seconds without user activity.
  await receive(50);
  await pass(2);
  expect(reads()).toBe(1);
});
afterEach(() => {
  // Both calls come before the real timers return, so that they still act on the fake clock.
  stopWatchingUser();
  endSession();
  vi.useRealTimers();
});

it('marks messages as read only when the user is at the computer', async () => {
  // With the two seconds from beforeEach, this makes 62 seconds without activity, so message 51
  // arrives while the user counts as away.
  await pass(60);
  await receive(51);
  await pass(200);
  expect(reads()).toBe(1);
  // Nothing is drawn again here, so the read comes from the hook's personBack handler and not from
  // its message count effect.
  dispatch(handleUserActivity());
  await pass(2);
  expect(reads()).toBe(2);
});

it('marks messages behind a dialog as read only after it has closed', async () => {
  dispatch(navigationSliceActions.selectChat('G5'));
  const notice = () =>
    decideChatNotification(getState(), { message: { user_id: 8 }, chatId: 'G5', chat: aChat({}) }).reason;
  const drawBehind = (isOpen: boolean) =>
    draw(
      <>
        <List isAtEnd />
        <Dialog opened={isOpen} onClose={() => {}} title="Create a channel" />
      </>,
    );
  await pass(61);
  dispatch(handleUserActivity());
  await drawBehind(true);
  dispatch(updateChat({ id: 'G5', unreadCount: 1, isUnread: true }));
  await pass(1);
  expect(getState().chats.byId.get('G5')).toMatchObject({ openUnreadCount: 1, landOnAnchorPending: true });
  // Selecting the chat again must not count as reading it while the dialog covers the list. Ten
  // seconds later, the message is still unread and its notification would still be shown.
  handleOpenFromOutside();
  void dispatch(selectChatId('G5'));
  await pass(10);
  expect([reads(), getState().chats.byId.get('G5')?.unreadCount, notice()]).toEqual([1, 1, 'shown']);
  await drawBehind(false);
  await pass(2);
  expect([reads(), getState().chats.byId.get('G5')?.unreadCount, notice()]).toEqual([2, 0, 'focused-room']);
});

it("stops at new messages behind a dialog, but not at the user's own poll", async () => {
  // The dialog gets a page of its own, because receive draws only the list, and the dialog has to
  // stay open through both messages.
  const drawDialog = pageForTest();
  await drawDialog(<Dialog opened onClose={() => {}} title="Create a poll" />);
  const isStopped = async (serverId: number, userId: number) => {
    // Resets the flag, so that its later value comes from this message. User 7 is signed in, which
    // makes message 52 the user's own.
    dispatch(updateChat({ id: 'G5', unreadCount: 1, isUnread: true, landOnAnchorPending: false }));
    await receive(serverId, true, { userId });
    return getState().chats.byId.get('G5')?.landOnAnchorPending;
  };
  expect([await isStopped(51, 8), await isStopped(52, 7)]).toEqual([true, false]);
  // Closes the dialog while the timers are fake. Otherwise, its last timer would run during the next test.
  await drawDialog(null);
  await pass(1);
});

it('marks messages behind a panel as read only after it has closed', async () => {
  dispatch(navigationSliceActions.selectChat('G5'));
  const notice = () =>
    decideChatNotification(getState(), { message: { user_id: 8 }, chatId: 'G5', chat: aChat({}) }).reason;
  const show = (isOpen: boolean) => act(async () => dispatch(navigationSliceActions.setTeamInfoPanelVisible(isOpen)));
  dispatch(navigationSliceActions.setNarrow(true));
  await pass(58);
  dispatch(handleUserActivity());
  await show(true);
  dispatch(updateChat({ id: 'G5', unreadCount: 1, isUnread: true }));
  await receive(51);
  await pass(2);
  // Two seconds were enough for the read in beforeEach, so the unchanged count shows that the
  // panel holds it back. An explicit request to mark the chat as read returns false too.
  expect([reads(), notice(), dispatch(markSelectedChatReadNow())]).toEqual([1, 'shown', false]);
  expect(getState().chats.byId.get('G5')).toMatchObject({ openUnreadCount: 1, landOnAnchorPending: true });
  await show(false);
  await pass(2);
  expect([reads(), notice()]).toEqual([2, 'focused-room']);
});

it.each([
  ['screen was locked', setScreenLocked],
  ['window was minimised', setWindowHidden],
])('shows the first message that has arrived while the %s', async (_what, setAway) => {
  const opened = () => getState().chats.byId.get('G5')?.landOnAnchorPending;
  const receiveUnread = async (serverId: number) => {
    dispatch(updateChat({ id: 'G5', unreadCount: 1, isUnread: true, landOnAnchorPending: false }));
    await receive(serverId);
  };
  await receiveUnread(51);
  expect(opened()).toBe(false);
  setAway(true);
  // The away state outlives the test, so it is reset even when an expectation fails.
  onTestFinished(() => setAway(false));
  await receiveUnread(52);
  expect(opened()).toBe(true);
});

it.each([
  ['scrolls up', () => draw(<List isAtEnd={false} />)],
  ['has been gone for a minute', () => pass(58)],
])('when the user %s, marks the seen messages as read without the usual delay', async (_what, leave) => {
  await receive(51);
  await pass(1);
  expect(reads()).toBe(1);
  // Scrolling up makes seesNewest false, and the cleanup of the effect flushes the room. In the
  // other case, 2 + 1 + 58 seconds make 61 without activity, and personLeft triggers the flush.
  await leave();
  await pass(0.1);
  expect(reads()).toBe(2);
});

it('when the window closes, marks the room as read without waiting for the response to an earlier request', async () => {
  await receive(51);
  // This promise never settles, so a read that waits for the room can't finish after the list is
  // removed.
  vi.mocked(chatService.getRoom).mockReturnValue(new Promise(() => {}));
  await draw(null);
  await pass(0.1);
  // The hook must be mounted again to listen for beforeunload. With isAtEnd false, it doesn't
  // request a read by itself.
  await draw(<List isAtEnd={false} />);
  expect(reads()).toBe(1);
  // No time passes before the next check, so markRead has to be called synchronously while the
  // event is handled.
  dispatchEvent(new Event('beforeunload'));
  expect(reads()).toBe(2);
});

it('doesn’t mark a chat as read while the old message at which it opens is loading', async () => {
  await pass(61);
  dispatch(handleUserActivity());
  // With isAtEnd false, message 51 stays unread until the real list is drawn.
  await receive(51, false);
  dispatch(updateChat({ id: 'G5', teamId: ROOM, isTopScroll: false }));
  dispatch(setProgress(true, 'G5'));
  // jsdom computes no layout, so all heights are 0 and isNearEnd can't tell that the list is
  // elsewhere. Between the two checks, only the loading progress changes.
  await draw(<MessageList chatId="G5" />);
  await pass(2);
  expect(reads()).toBe(1);
  await act(async () => void dispatch(setProgress(false, 'G5')));
  await pass(2);
  expect(reads()).toBe(2);
});
