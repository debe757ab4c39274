// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { announce } from '../../realtime/featureHooks';
import { aChat, aMessage, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { addMessages } from '../store/messageUpdates';
import './joinRealtime';
import { markSingleConvAsRead } from './markConversationsRead';
import { readReceiptReportActions } from './readReceiptReportActions';
import { unreadImportantMessagesActions } from './unreadImportantMessagesActions';

/**
 * Checks how confirmations of single messages reach the store: the dialog with the readers, the
 * list of important messages and the counts kept with chats and messages. The tests run the real
 * actions, and each one mocks the server responses it needs. `announce` imitates events from the
 * push connection, and `report` and `important` read the resulting state of the two dialogs.
 * Because reloads wait on timers, a test has to advance the fake clock before it checks their
 * result.
 */
const { dispatch, getState } = store;
const reader = { user_id: 9, name: 'Ana', acknowledged_at: 1_700_000_000_000 };
const report = () => getState().modals.readReceiptReportModal;
const important = () => getState().modals.unreadImportantMessagesModal;
/**
 * The spy alone still calls the real function, so the caller must set a response before anything
 * is loaded.
 */
const askReport = () => vi.spyOn(chatService, 'getAcknowledgementReport');
/**
 * Returns the result of the dispatch, so a test can wait for the handlers before it checks the
 * state.
 */
const acked = (serverId: number, roomId = 5) =>
  dispatch(announce('messageAcknowledged', { roomId, serverId, isBySelf: true }));

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The count of 3 is the starting value that tests expect to fall to 2 or 0.
  dispatch(addChats({ G5: aChat({ hasImportantMessages: true, importantMessageCount: 3 }) }));
  dispatch(addMessages({ a: aMessage({ id: 'a', serverId: 1 }), b: aMessage({ id: 'b', serverId: 2 }) }));
});
afterEach(() => vi.useRealTimers());

/**
 * The order matters: the first action opens the dialog and stores which message it shows, and the
 * second reads both from the state and does nothing if the dialog is closed.
 */
const open = (messageId: string) => {
  dispatch(readReceiptReportActions.initReadReceiptReportModal({ messageId, roomId: 5 }));
  return dispatch(readReceiptReportActions.fetchReportAsync());
};

it('if the user opens the list of readers for two messages, shows the second list, even if its response arrives first', async () => {
  const resolvers: Array<(response: object) => void> = [];
  askReport().mockImplementation(() => new Promise((resolve) => resolvers.push(resolve as never)));
  // Both requests are sent before the first `await`, so both resolvers exist below. Each `open`
  // raises the sequence number by 2, once in each action. The request for "a" therefore holds a
  // number 2 below the latest, and its response is ignored.
  const reading = [open('a'), open('b')];
  resolvers[1]?.({ acknowledged: [], pending: [reader] });
  resolvers[0]?.({ acknowledged: [reader], pending: [] });
  await Promise.all(reading);
  expect(report().report).toMatchObject({ acknowledged: [], pending: [{ name: 'Ana' }] });
});

it('updates the list of readers when somebody reads the message, and keeps the old list if loading fails', async () => {
  const ask = askReport().mockResolvedValue({ acknowledged: [], pending: [reader] } as never);
  await open('a');
  ask.mockResolvedValue({ acknowledged: [reader], pending: [] } as never);
  // All four events are dispatched while the array is built. The two for message 1 share one
  // timer, and the other two name a different message or room. So there is one reload, which makes
  // 2 requests in total.
  for (const event of [acked(1), acked(1), acked(2), acked(1, 6)]) await event;
  await vi.advanceTimersByTimeAsync(400);
  expect(report().report?.acknowledged).toHaveLength(1);
  expect(ask).toHaveBeenCalledTimes(2);
  ask.mockRejectedValue(new Error('no network'));
  // This reload is silent. Its failure must neither set `error` nor remove Ana from the list.
  await acked(1);
  await vi.advanceTimersByTimeAsync(400);
  expect(report()).toMatchObject({ error: false, loading: false, report: { acknowledged: [{ name: 'Ana' }] } });
});

it('keeps an important message in the list until it is confirmed', async () => {
  const messages = [1, 2, 3, 4].map((id) => ({ id, body: `Text ${id}`, user_id: 9, created_at: 5 }));
  vi.spyOn(chatService, 'listImportantMessages').mockResolvedValue(messages as never);
  const acknowledge = vi.spyOn(chatService, 'acknowledgeMessage').mockImplementation(async (_token, _room, id) => {
    // Only message 2 is refused. Message 3 must still be tried after it, which the recorded order
    // 1, 2, 3 confirms.
    if (id === 2) throw { status: 403 };
    return {} as never;
  });
  dispatch(unreadImportantMessagesActions.initUnreadImportantMessagesModal(5));
  await dispatch(unreadImportantMessagesActions.fetchAsync());
  // Message 4 is confirmed outside the dialog. The event alone must take it off the list, which is
  // why it is missing from the requests below.
  await acked(4);
  expect(important().messages).toHaveLength(3);
  await dispatch(unreadImportantMessagesActions.acknowledgeAllAsync());
  expect(acknowledge.mock.calls.map(([, , id]) => id)).toEqual([1, 2, 3]);
  expect(important()).toMatchObject({ acking: false, messages: [{ id: 2 }] });
  // Installed only now, so it counts just the toast of the single confirmation that follows.
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  await dispatch(unreadImportantMessagesActions.acknowledgeOneAsync(2));
  expect([important().messages.length, toast.mock.calls]).toEqual([1, [['something_went_wrong', 'error']]]);
});

it('hides the banner about important messages when the server has no more unconfirmed ones', async () => {
  // The chat still claims 3 important messages. The empty response from the server must correct
  // that to 0.
  vi.spyOn(chatService, 'listImportantMessages').mockResolvedValue([] as never);
  dispatch(unreadImportantMessagesActions.initUnreadImportantMessagesModal(5));
  await dispatch(unreadImportantMessagesActions.fetchAsync());
  expect(getState().chats.byId.get('G5')).toMatchObject({ hasImportantMessages: false, importantMessageCount: 0 });
});

it('when the user marks a conversation as read, also confirms its messages that ask for a confirmation', async () => {
  dispatch(navigationSliceActions.selectChat('G5'));
  // Message 3 is known to the client, while message 2 comes from the server's list of important
  // ones. Both must be confirmed, the known one first.
  dispatch(addMessages({ c: aMessage({ id: 'c', serverId: 3, userId: 9, isReadReceipt: true }) }));
  dispatch(updateChat({ id: 'G5', messageIds: ['a', 'b', 'c'] }));
  vi.spyOn(chatService, 'listImportantMessages').mockResolvedValue([{ id: 2 }] as never);
  const acknowledge = vi.spyOn(chatService, 'acknowledgeMessage').mockResolvedValue({} as never);
  // The server refuses to mark the room as read. The confirmations must go ahead anyway, and the
  // user sees the server's own text in a notice.
  const mark = vi.spyOn(chatService, 'markRead').mockRejectedValueOnce({ status: 403, error: 'Not yours.' });
  const marking = dispatch(markSingleConvAsRead());
  // The room is marked as read before the confirmations have ended, so that messages that arrive in the meantime stay
  // unread.
  expect(mark).toHaveBeenCalledOnce();
  await marking;
  await vi.advanceTimersByTimeAsync(0);
  expect(acknowledge.mock.calls.map(([, , id]) => id)).toEqual([3, 2]);
  // Of the two confirmations, only one lowers the number of important messages: 3 - 1 = 2.
  expect(getState().chats.byId.get('G5')?.importantMessageCount).toBe(2);
  expect(getState().modals.confirmDialog.notice).toMatchObject({ message: 'Not yours.' });
});

it('updates how many people must confirm the user’s own messages when members join or leave', async () => {
  // The server counts 2 people, the stored message only 1. The difference shows whether the
  // message was really updated.
  const list = vi.spyOn(chatService, 'listMessages').mockResolvedValue({
    messages: [messagePayload({ id: 1, user_id: 7, ack_type: 'T', ack_eligible_count: 2 })] as never,
    hasMore: false,
  });
  const show = (userId: number) => {
    const message = aMessage({ id: 'a', serverId: 1, userId, isImportant: true, ackEligibleCount: 1 });
    dispatch(addMessages({ a: message }));
    dispatch(updateChat({ id: 'G5', messageIds: ['a'], isDirty: false }));
  };
  // Two events in quick succession must lead to one request at most. The returned number is a
  // running total, as the calls are never cleared.
  const changes = async () => {
    await dispatch(announce('roomMembersChanged', { roomId: 5 }));
    await dispatch(announce('memberRemoved', { roomId: 5, userId: 9 }));
    await vi.advanceTimersByTimeAsync(1000);
    return list.mock.calls.length;
  };
  // The message is from user 9, not from the signed-in user 7, so nothing has to be loaded.
  show(9);
  expect(await changes()).toBe(0);
  show(7);
  expect(await changes()).toBe(1);
  // The key is taken from the chat, so the check also works if the reloaded message is stored
  // under a key other than "a".
  const [key] = getState().chats.byId.get('G5')?.messageIds ?? [];
  expect(getState().messages.byId.get(key)?.ackEligibleCount).toBe(2);
});
