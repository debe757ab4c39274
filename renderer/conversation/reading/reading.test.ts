// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, setIsShowUnreadChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { showUnread } from '../../chats/store/unreadState';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { announce } from '../../realtime/featureHooks';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import '../../chats/lifecycle/ChatsActions';
import './joinRealtime';
import { addMessages } from '../store/messageUpdates';
import { sendFullAckOfSelectedChat } from './fullAck';
import { markAllConvsAsRead } from './markConversationsRead';
import { markUnreadAsync } from './markUnreadAsync';
import { flushAllReads, flushRoomRead, markRoomReadAsync, readRoomNow } from './readMarking';
import { resetRoomReadState } from './roomReadState';
import { holdRoomRead } from './unreadMarks';

/**
 * Runs the real store actions for marking rooms as read and checks which reports leave the client.
 * `beforeEach` fills the store with one group and one direct chat, and replaces the server calls
 * and the push trigger with mocks that write to `told`. A test dispatches actions, moves the fake
 * clock with `pass` and empties the record with `tellings`, so each check covers only what was
 * reported since the previous one. The store and `KV` are shared by all tests, so the setup ends
 * the previous session and resets the state before it signs in again.
 */
const { dispatch, getState } = store;
const GROUP = 5;
const DIRECT = 6;
/**
 * Also lets promises settle, so `pass(0)` runs pending async work without moving the clock.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

/**
 * What the client has reported as read. "5" is a request to the server about room 5, and "6:60" an event to the other
 * person about message 60 in room 6.
 */
let told: string[];
/**
 * Emptying the array here is what lets a test call this several times and compare only new
 * reports.
 */
const tellings = async () => {
  await pass(0);
  return told.splice(0);
};

/**
 * Appends a message to the end of the chat. `receive('G5', 5, 51)` stores it as "5_51". The unread
 * count isn't touched and no event is announced, so tests that depend on these set them
 * themselves.
 */
function receive(chatId: string, teamId: number, serverId: number): void {
  const message = aMessage({ id: `${teamId}_${serverId}`, chatId, teamId, serverId });
  const messageIds = getState().chats.byId.get(chatId)?.messageIds ?? [];
  dispatch(addMessages({ [message.id]: message }));
  dispatch(updateChat({ id: chatId, messageIds: [...messageIds, message.id] }));
}

// The fake clock comes first, so that timers started by the setup already run on it.
beforeEach(() => {
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  localStorage.clear();
  // A request that isn't mocked stays pending forever instead of reaching the network.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  KV.api = { ipc: { send() {}, on: () => () => {} } } as never;
  Object.assign(KV, { isOnFocus: true, isServerDown: false });
  // Must come before `told` is replaced below: what the teardown still reports for the previous
  // test is then thrown away.
  dispatch(TarnisRealtimeActions.teardown());
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The direct chat is called P8 after user 8, but its room number is 6. That is why its reports
  // read "6" and "6:60".
  dispatch(
    addChats({
      G5: aChat({ isDirty: false, lastMsgId: '' }),
      P8: aChat({ isDirty: false, lastMsgId: '', id: 'P8', userId: 8, teamId: DIRECT, isGroupChat: false }),
    }),
  );
  // Messages 50 and 60 are the starting point. Tests use higher numbers, such as 51 or 61, for
  // messages that arrive later.
  receive('G5', GROUP, 50);
  receive('P8', DIRECT, 60);
  told = [];
  // By default the response has neither a last message nor an unread count. Tests that need the
  // server to know more override it.
  vi.spyOn(chatService, 'getRoom').mockImplementation(async (_token, room) => ({ id: Number(room) }));
  // Throws before recording anything, so `told` lists only requests that the server has accepted,
  // not failed attempts.
  vi.spyOn(chatService, 'markRead').mockImplementation(async (_token, room) => {
    if (KV.isServerDown) throw new Error('the server is down');
    told.push(`${room}`);
  });
  vi.spyOn(tarnisPusher, 'triggerRead').mockImplementation((room, message) => {
    told.push(`${room}:${message}`);
    return true;
  });
});
afterEach(() => vi.useRealTimers());

it('tells the other person in a direct chat at once that messages were read, but the server only if the chat was unread, and otherwise once a minute', async () => {
  // Three calls in a row must lead to one event and one request, not three. The group gets no
  // event for the other person, only the request "5".
  for (let times = 0; times < 3; times += 1) dispatch(markRoomReadAsync(DIRECT));
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  expect(await tellings()).toEqual(['6:60', '6', '5']);
  // Message 60 has already been reported and nothing has arrived since, so another call has
  // nothing to tell.
  dispatch(markRoomReadAsync(DIRECT));
  await pass(20);
  expect(await tellings()).toEqual([]);
  // Both messages arrive 21 to 22 seconds after the first report. The other person hears of each
  // at once, while the request to the server is still held back.
  for (const id of [61, 62]) {
    receive('P8', DIRECT, id);
    dispatch(markRoomReadAsync(DIRECT));
    await pass(1);
  }
  expect(await tellings()).toEqual(['6:61', '6:62']);
  // Now 83 seconds have passed since the start. A single "6" covers both 61 and 62.
  await pass(60);
  expect(await tellings()).toEqual(['6']);
  // Messages that arrived while the user was away are still unread on the user's other devices. So the server is told
  // at once that they were read.
  receive('P8', DIRECT, 63);
  dispatch(updateChat({ id: 'P8', unreadCount: 1, isUnread: true }));
  dispatch(markRoomReadAsync(DIRECT));
  await pass(1);
  expect(await tellings()).toEqual(['6:63', '6']);
});

it('reports a room as read only if the user is looking at the window and has not marked the room as unread', async () => {
  // Both sources of focus must say no here, otherwise the room could still count as being looked
  // at.
  KV.isOnFocus = false;
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  dispatch(markRoomReadAsync(GROUP));
  dispatch(flushRoomRead(GROUP));
  KV.isOnFocus = true;
  // This read is still waiting when the hold begins in the next line, and it must not be sent
  // afterwards either.
  dispatch(markRoomReadAsync(GROUP));
  dispatch(holdRoomRead(GROUP));
  // The hold must outlast this reset: marking and flushing the room below still reports nothing.
  resetRoomReadState();
  dispatch(markRoomReadAsync(GROUP));
  dispatch(flushRoomRead(GROUP));
  await pass(100);
  expect(await tellings()).toEqual([]);
  // An explicit request by the user overrides the hold, unlike `markRoomReadAsync` and
  // `flushRoomRead`.
  dispatch(readRoomNow(GROUP));
  expect(await tellings()).toEqual(['5']);
});

it('when the user stops reading a room, tells the server at once that it was read, or after the outage if the server is down', async () => {
  dispatch(markRoomReadAsync(GROUP));
  // Without the flush the report would wait for a timer. `tellings` moves the clock by 0 seconds,
  // so "5" can only come from the flush.
  dispatch(flushRoomRead(GROUP));
  expect(await tellings()).toEqual(['5']);
  // Attempts made now fail without leaving a trace in `told`. The read must be kept for 100
  // seconds until `flushAllReads` sends it.
  KV.isServerDown = true;
  dispatch(readRoomNow(GROUP));
  await pass(100);
  expect(await tellings()).toEqual([]);
  KV.isServerDown = false;
  dispatch(flushAllReads());
  expect(await tellings()).toEqual(['5']);
});

it('tries again to mark a room as read if the server was busy, but not if the server has refused', async () => {
  // Only the first attempt is rejected. The next one reaches the recording mock, so "5" proves
  // that there was a second attempt within 10 seconds.
  vi.mocked(chatService.markRead).mockRejectedValueOnce({ status: 503 });
  dispatch(readRoomNow(GROUP));
  await pass(10);
  expect(await tellings()).toEqual(['5']);
  // Here a second attempt would succeed and show up as "5". The empty record after 100 seconds
  // therefore proves that 403 ends the matter.
  vi.mocked(chatService.markRead).mockRejectedValueOnce({ status: 403 });
  dispatch(readRoomNow(GROUP));
  await pass(100);
  expect(await tellings()).toEqual([]);
});

it('marks a room as read even if the server refuses to say whether the room has new messages', async () => {
  // Rejects each call, not just the first, so the report can't be the result of a later successful
  // check.
  vi.mocked(chatService.getRoom).mockRejectedValue({ status: 403 });
  dispatch(readRoomNow(GROUP));
  expect(await tellings()).toEqual(['5']);
});

it('leaves messages unread that the user has not seen', async () => {
  const chat = () => getState().chats.byId.get('G5');
  // While `isBottomScroll` is true, marking must have no effect at all: no request, and the count
  // stays at 3.
  dispatch(updateChat({ id: 'G5', isBottomScroll: true, unreadCount: 3, isUnread: true }));
  dispatch(markRoomReadAsync(GROUP));
  await pass(100);
  expect([await tellings(), chat()?.unreadCount]).toEqual([[], 3]);

  // With the flag off, the chat is shown as read immediately, although the server can't be reached
  // and the report has to wait.
  dispatch(updateChat({ id: 'G5', isBottomScroll: false }));
  KV.isServerDown = true;
  dispatch(markRoomReadAsync(GROUP));
  expect(chat()).toMatchObject({ unreadCount: 0, isUnread: false });
  await pass(1);
  // Message 90 arrives after the user has read the room, but before the report could be sent.
  // Sending the old report now would also mark 90 as read, so it must be dropped.
  receive('G5', GROUP, 90);
  KV.isServerDown = false;
  dispatch(flushAllReads());
  await pass(100);
  expect(await tellings()).toEqual([]);
});

it("reports all read rooms to the server when the user signs out, and none of them in the next user's session", async () => {
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  // The first report has just gone out, so the one for message 51 has to wait. Together with the
  // direct chat below, two rooms are then pending at sign-out.
  receive('G5', GROUP, 51);
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  dispatch(markRoomReadAsync(DIRECT));
  // Removes the "5" of the first report. The "5" expected after the teardown is therefore the one
  // for message 51.
  await tellings();
  dispatch(TarnisRealtimeActions.teardown());
  expect(await tellings()).toEqual(['5', '6:60', '6']);
  // Saving the read rooms starts a short timer. It must end before the test checks that no timer is left.
  await pass(0.001);
  expect(vi.getTimerCount()).toBe(0);
  // Another user signs in. A read left over from user 7 would be sent under the wrong account
  // within these 100 seconds.
  dispatch(authSliceActions.setCredentials({ currentUserId: 9 }));
  await pass(100);
  expect(await tellings()).toEqual([]);
});

it("doesn't mark a room as read after the user was removed from it", async () => {
  dispatch(markRoomReadAsync(GROUP));
  // The read is still waiting at this point. The teardown normally sends waiting reads, so the
  // empty record shows that the removal has discarded this one.
  dispatch(TarnisRealtimeActions.roomDeleted({ room_id: GROUP }));
  dispatch(TarnisRealtimeActions.teardown());
  expect(await tellings()).toEqual([]);
});

// Each row gives the server's view of the room, the newest message the client has, and the
// expected reports. In the first row the server has 99 and the client only 50, so something was
// missed. In the second both have 50, so the unread count of 1 can't come from a new message. In
// the third the client has 51 as well, and the count of 1 is merely out of date.
it.each([
  ['a message that the user has not seen keeps it unread', { last_message_id: 99, unread_count: 1 }, 50, []],
  ['a message marked as unread keeps it unread', { last_message_id: 50, unread_count: 1 }, 50, []],
  ['a new message that the user already sees does not', { last_message_id: 51, unread_count: 1 }, 51, ['5']],
])(
  'after sleep or an outage, asks the server for new messages before marking a room as read: %s',
  async (_what, there, newest, lines) => {
    dispatch(navigationSliceActions.selectChat('G5'));
    dispatch(markRoomReadAsync(GROUP));
    await pass(1);
    await tellings();
    // Stands for the sleep or outage: what was known about the room no longer holds, so the next
    // read has to be checked with `getRoom`.
    resetRoomReadState();
    vi.mocked(chatService.getRoom).mockResolvedValue({ id: GROUP, ...there });
    if (newest > 50) receive('G5', GROUP, newest);
    dispatch(markRoomReadAsync(GROUP));
    dispatch(flushRoomRead(GROUP));
    expect(await tellings()).toEqual(lines);
    // The decision must be final. A read that was rejected by the check, or already sent, must not
    // be waiting for a later flush.
    dispatch(flushAllReads());
    expect(await tellings()).toEqual([]);
  },
);

/**
 * Simulates a new message in the group, which the user sees at once. It is received over the push connection with the
 * ID `socketId`.
 */
function hear(serverId: number, socketId: string): void {
  // An ID that differs from the previous one stands for a new connection, during whose setup
  // messages may have been missed.
  vi.spyOn(tarnisPusher, 'getSocketId').mockReturnValue(socketId);
  receive('G5', GROUP, serverId);
  dispatch(announce('messageArrived', { chatId: 'G5', key: `${GROUP}_${serverId}` }));
  dispatch(markRoomReadAsync(GROUP));
}

// With the IDs 1.1, 1.1, 1.2, 1.2, only the third read is preceded by a question to the server.
// The first ID isn't a change, and after one check the new connection counts as known.
it('asks the server for new messages when a room is first marked as read after a connection loss', async () => {
  const asked: number[] = [];
  for (const [index, socketId] of ['1.1', '1.1', '1.2', '1.2'].entries()) {
    hear(51 + index, socketId);
    dispatch(flushRoomRead(GROUP));
    expect(await tellings()).toEqual(['5']);
    // Empties the list of calls, so that each entry of `asked` counts one round only.
    asked.push(vi.mocked(chatService.getRoom).mock.calls.splice(0).length);
  }
  expect(asked).toEqual([0, 0, 1, 0]);
});

it('asks the server for new messages if the connection was lost while a room was being marked as read', async () => {
  // The placeholder is replaced as soon as the promise below is created, because its executor runs
  // synchronously.
  let respond = () => {};
  const taken = new Promise<void>((resolve) => {
    respond = resolve;
  });
  // This response replaces the recording mock for one call, so the first request doesn't appear in
  // `told`. The single "5" at the end belongs to the second request.
  vi.mocked(chatService.markRead).mockReturnValueOnce(taken);
  hear(51, '1.1');
  dispatch(flushRoomRead(GROUP));
  await pass(0);
  // The connection changes while the request for message 51 is still open. Its success must not
  // make the new connection count as checked.
  hear(52, '1.2');
  respond();
  await pass(0);
  expect(chatService.getRoom).not.toHaveBeenCalled();
  dispatch(flushRoomRead(GROUP));
  expect([await tellings(), vi.mocked(chatService.getRoom).mock.calls.length]).toEqual([['5'], 1]);
});

it('drops a waiting request to mark a room as read when the user marks the room as unread on another device', async () => {
  let respond = () => {};
  const taken = new Promise<void>((resolve) => {
    respond = resolve;
  });
  vi.mocked(chatService.markRead).mockReturnValueOnce(taken);
  // The request for 51 gets no response yet, so the one for 52 has to wait behind it.
  for (const serverId of [51, 52]) {
    hear(serverId, '1.1');
    dispatch(flushRoomRead(GROUP));
  }
  // Must arrive before `respond`, while the second request is still waiting. If that request were
  // sent afterwards, it would undo the mark from the other device and appear as "5".
  dispatch(TarnisRealtimeActions.inboxUnreadChanged({ room_id: GROUP, unread_count: 2, reason: 'marked_unread' }));
  respond();
  expect(await tellings()).toEqual([]);
});

/** Delays the response with the state of the room until the returned function is called. */
function slowRoom(there: object): () => void {
  // Applies to the next `getRoom` call only. Fields in `there` are merged into the room, so `{}`
  // means that the server reports nothing new.
  let respond = () => {};
  vi.mocked(chatService.getRoom).mockReturnValueOnce(
    new Promise((resolve) => {
      respond = () => resolve({ id: GROUP, ...there });
    }),
  );
  return () => respond();
}

it('marks a room as read when the user signs out, even if the server has not said yet whether there are new messages', async () => {
  const respond = slowRoom({});
  dispatch(markRoomReadAsync(GROUP));
  dispatch(flushRoomRead(GROUP));
  // The flush alone isn't enough: the report waits for the response about the room. At sign-out
  // there is no time for that, so it goes out unchecked.
  expect(await tellings()).toEqual([]);
  dispatch(TarnisRealtimeActions.teardown());
  expect(await tellings()).toEqual(['5']);
  dispatch(authSliceActions.setCredentials({ sessionId: 'other', currentUserId: 9 }));
  // The late response belongs to the session of user 7 and must not cause a report now that user 9
  // is signed in.
  respond();
  expect(await tellings()).toEqual([]);
});

it('leaves messages unread that arrive while the app asks the server for new messages', async () => {
  const respond = slowRoom({ last_message_id: 50 });
  dispatch(markRoomReadAsync(GROUP));
  dispatch(flushRoomRead(GROUP));
  // The response will name 50 as the last message, which matches what the user has read. Still, 51
  // is already in the store and hasn't been marked, so a report would cover an unseen message.
  receive('G5', GROUP, 51);
  respond();
  expect(await tellings()).toEqual([]);
});

it('ignores an outdated unread count if the user has read the room on another device in the meantime', async () => {
  dispatch(navigationSliceActions.selectChat('G5'));
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  receive('G5', GROUP, 51);
  dispatch(markRoomReadAsync(GROUP));
  const respond = slowRoom({ last_message_id: 51, unread_count: 1 });
  dispatch(flushRoomRead(GROUP));
  // The event is newer than the response, whose count of 1 was taken before the other device read
  // the room. If the response won, the chat would become unread again.
  dispatch(TarnisRealtimeActions.inboxUnreadChanged({ room_id: GROUP, unread_count: 0, reason: 'read' }));
  respond();
  // Called only to let the response be processed; what it returns doesn't matter here.
  await tellings();
  expect(getState().chats.byId.get('G5')?.isUnread).toBe(false);
});

it('marks a room as read again if it is unclear whether a failed "mark as unread" has reached the server', async () => {
  dispatch(markRoomReadAsync(GROUP));
  dispatch(flushRoomRead(GROUP));
  // A network error, unlike a response with status 403, leaves open whether the server has carried
  // out the request. The unread count of 1 from `getRoom` below fits the case that it has.
  vi.spyOn(chatService, 'markMessageUnread').mockRejectedValue(new TypeError('Failed to fetch'));
  vi.spyOn(chatService, 'getRoom').mockResolvedValue({ id: GROUP, unread_count: 1 } as never);
  dispatch(navigationSliceActions.selectChat('G5'));
  await dispatch(markUnreadAsync({ roomId: GROUP, serverId: 50 }));
  // Discards the report from the start of the test, so the "5" found 100 seconds later must be a
  // new one.
  await tellings();
  await pass(100);
  expect(await tellings()).toEqual(['5']);
});

it('keeps a room unread if the user marks it as unread a second time and this request fails', async () => {
  // The first request succeeds and the second is refused. The refusal may only undo the second
  // attempt, so the mark from the first stays in force.
  vi.spyOn(chatService, 'markMessageUnread')
    .mockResolvedValueOnce({ unread_count: 1 })
    .mockRejectedValue({ status: 403 });
  dispatch(navigationSliceActions.selectChat('G5'));
  for (const serverId of [50, 49]) await dispatch(markUnreadAsync({ roomId: GROUP, serverId }));
  await pass(100);
  expect(await tellings()).toEqual([]);
  // Reading the room on another device lifts the mark. Only then is message 51 reported as usual.
  dispatch(TarnisRealtimeActions.inboxUnreadChanged({ room_id: GROUP, unread_count: 0, reason: 'read' }));
  receive('G5', GROUP, 51);
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  expect(await tellings()).toEqual(['5']);
});

it('after "Mark all as read", shows only those chats as read that the server has marked as read', async () => {
  for (const id of ['G5', 'P8']) dispatch(updateChat({ id, unreadCount: 2, isUnread: true, hasSelfMention: true }));
  // The list mixes types and contains an unknown room: "5" must match the numeric room 5, and 99
  // must be skipped. P8 is missing from it, so it keeps its count of 2.
  vi.spyOn(chatService, 'markAllRoomsRead').mockResolvedValue({ room_ids: ['5', 99] });
  await dispatch(markAllConvsAsRead());
  const { byId } = getState().chats;
  expect(byId.get('G5')).toMatchObject({ unreadCount: 0, isUnread: false, hasSelfMention: false });
  expect(byId.get('P8')).toMatchObject({ unreadCount: 2, isUnread: true });
  expect(getState().common.unreadChatsCount).toBe(1);
});

it('"Mark all as read" removes the read chats from the list if it shows only unread ones', async () => {
  dispatch(setIsShowUnreadChats(true));
  // The filter lives in the shared store. Resetting it this way works even if a check fails, so
  // later tests don't start with a filtered list.
  onTestFinished(() => void dispatch(setIsShowUnreadChats(false)));
  for (const id of ['G5', 'P8']) dispatch(showUnread(id, 2));
  vi.spyOn(chatService, 'markAllRoomsRead').mockResolvedValue({ room_ids: [GROUP] });
  await dispatch(markAllConvsAsRead());
  expect(['G5', 'P8'].map((id) => getState().chats.byId.get(id)?.isShowChat)).toEqual([false, true]);
});

it('a chat that was read on another device leaves the list of unread chats, unless it is open', () => {
  dispatch(setIsShowUnreadChats(true));
  onTestFinished(() => void dispatch(setIsShowUnreadChats(false)));
  // Runs the same steps with a different open chat. `showUnread` sets the count to 2 again,
  // because the previous round has left G5 read.
  const isListedAfter = (selected: string) => {
    dispatch(navigationSliceActions.selectChat(selected));
    dispatch(showUnread('G5', 2));
    dispatch(TarnisRealtimeActions.inboxUnreadChanged({ room_id: GROUP, unread_count: 0, reason: 'read' }));
    return getState().chats.byId.get('G5')?.isShowChat;
  };
  expect([isListedAfter('G5'), isListedAfter('P8')]).toEqual([true, false]);
});

it('reports a room as read after the next start if the window was closed before the server responded', async () => {
  dispatch(readRoomNow(GROUP));
  await pass(1);
  // Message 51 is read right after a report, so its own report is still waiting when the page
  // closes.
  receive('G5', GROUP, 51);
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  await tellings();
  dispatchEvent(new Event('pagehide'));
  // Imitates a closed page: the request fails, and everything in memory is lost.
  vi.spyOn(chatService, 'markRead').mockRejectedValueOnce(new Error('closed'));
  // Clears what is held in memory. From here on, the read can only come from what was saved.
  endSession();
  dispatch(flushAllReads());
  expect(await tellings()).toEqual([]);
  dispatchEvent(new Event('pagehide'));
  endSession();
  // The restarted app is closed at once, before it knows which messages have arrived. So it must not report the room as
  // read.
  dispatch(flushAllReads(true));
  dispatchEvent(new Event('pagehide'));
  expect(await tellings()).toEqual([]);
  // The saved read has survived two closings and a start that ended early. Called without `true`,
  // the flush finally sends it.
  dispatch(flushAllReads());
  expect(await tellings()).toEqual(['5']);
});

it('if the session ends right after an outage, reports a room as read only after the next start, because messages may have been missed', async () => {
  KV.isServerDown = true;
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  KV.isServerDown = false;
  // The server is reachable again, but with `true` the waiting read is kept instead of sent, since
  // it isn't known yet what arrived during the outage.
  dispatch(flushAllReads(true));
  endSession();
  // This comes after the end of the session, when nothing is in memory any more. It must not
  // overwrite the saved read with an empty state.
  dispatchEvent(new Event('pagehide'));
  expect(await tellings()).toEqual([]);
  dispatch(flushAllReads());
  expect(await tellings()).toEqual(['5']);
});

it('after a restart, reports a room that was read during an outage, even if the user reads another room first', async () => {
  KV.isServerDown = true;
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  KV.isServerDown = false;
  endSession();
  // Room 6 is handled before the saved reads are flushed. Its own bookkeeping must not displace
  // the saved read of room 5.
  dispatch(readRoomNow(DIRECT));
  expect(await tellings()).toEqual(['6:60', '6']);
  dispatch(flushAllReads());
  expect(await tellings()).toEqual(['5']);
});

it('shows a room as read if the user chooses "Mark all as read" while "Mark as unread" is still being sent', async () => {
  let respond = (_value: object) => {};
  const response = new Promise<object>((resolve) => {
    respond = resolve;
  });
  vi.spyOn(chatService, 'markMessageUnread').mockReturnValue(response as never);
  vi.spyOn(chatService, 'markAllRoomsRead').mockResolvedValue({ room_ids: [GROUP] });
  // Not awaited, so the request is still open when "Mark all as read" runs and completes.
  const marking = dispatch(markUnreadAsync({ roomId: GROUP, serverId: 50 }));
  await dispatch(markAllConvsAsRead());
  // The response to the older action arrives last and says 1 unread. The later choice of the user
  // must win, so the count stays at 0.
  respond({ unread_count: 1 });
  await marking;
  expect(getState().chats.byId.get('G5')).toMatchObject({ unreadCount: 0, isUnread: false });
});

// The second row has no reason, so the mark must be recognized from the numbers: the count rises
// from 0 to 2 although no message has arrived.
it.each([
  ['the server says that the user has marked the room', { reason: 'marked_unread' }],
  ['the room has unread messages again after everything was read', {}],
])('keeps a room unread that the user has marked as unread on another device: %s', async (_what, reason) => {
  const count = (unread_count: number, more = {}) =>
    dispatch(TarnisRealtimeActions.inboxUnreadChanged({ room_id: GROUP, unread_count, ...more }));
  const unread = () => getState().chats.byId.get('G5')?.unreadCount;
  dispatch(navigationSliceActions.selectChat('G5'));
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  await tellings();
  count(2, reason);
  // The room is open and would normally be read by this call. The mark from the other device must
  // prevent that, so the count stays at 2.
  dispatch(markRoomReadAsync(GROUP));
  await pass(100);
  expect([unread(), await tellings()]).toEqual([2, []]);
  // Ends the mark, after which a new message is read and reported as usual.
  count(0, { reason: 'read' });
  receive('G5', GROUP, 51);
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  expect([unread(), await tellings()]).toEqual([0, ['5']]);
});

it('keeps showing the open chat as read when the server counts a new message in it as unread', async () => {
  dispatch(navigationSliceActions.selectChat('G5'));
  dispatch(markRoomReadAsync(GROUP));
  await pass(1);
  receive('G5', GROUP, 51);
  // Unlike in the previous test, message 51 explains the count of 1. It must not be mistaken for a
  // room that was marked as unread.
  dispatch(TarnisRealtimeActions.inboxUnreadChanged({ room_id: GROUP, unread_count: 1 }));
  expect(getState().chats.byId.get('G5')?.unreadCount).toBe(0);
});

it('when the user returns to the window, leaves it to the message list to mark the open chat as read', () => {
  dispatch(navigationSliceActions.selectChat('G5'));
  dispatch(updateChat({ id: 'G5', unreadCount: 3, isUnread: true, hasImportantMessages: true }));
  // Returning to the window doesn't prove that the missed messages were seen, so this action must
  // leave the count of 3 alone.
  dispatch(sendFullAckOfSelectedChat());
  expect(getState().chats.byId.get('G5')).toMatchObject({ unreadCount: 3, isUnread: true });
});

it.each([
  ['to the window', {}],
  ['down to the end', { isShowNewMessageText: true }],
])('shows a line above the missed messages when the user returns %s', (_where, fields) => {
  // An old line at "5_40" is present, so the test notices if it isn't cleared.
  dispatch(updateChat({ id: 'G5', unreadCount: 3, isUnread: true, newMessagesLineId: '5_40', ...fields }));
  dispatch(markRoomReadAsync(GROUP));
  // The 3 missed messages move to `openUnreadCount`, which still has the number after
  // `unreadCount` has dropped to 0.
  const line = { openUnreadCount: 3, unreadCount: 0, newMessagesLineId: null };
  expect(getState().chats.byId.get('G5')).toMatchObject(line);
});
