// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapUnsupported } from '../../bootstrap/desktopBootstrapSlice';
import * as dialogs from '../../foundation/dialogs/useIsTopDialog';
import { KV } from '../../foundation/KV';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { runOwnRemoval } from '../../foundation/session/runOwnRemoval';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import * as toasts from '../../foundation/utils/showToast';
import { announce } from '../../realtime/featureHooks';
import * as userActivity from '../../realtime/presence/userActivity';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import { chatPayload, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import '../lifecycle/ChatsActions';
import { leftRooms } from '../../composer/drafts/leftRooms';
import { restoreLeftRoomDraft } from '../../composer/drafts/saveLeftRoomDraft';
import { unfinishedEdits } from '../../composer/edit/unfinishedEdits';
import { setMessageBody } from '../../composer/send/draftActions';
import { readRoomNow } from '../../conversation/reading/readMarking';
import { recordOf } from '../../conversation/reading/roomReadState';
import { markedUnreadRooms } from '../../conversation/store/markedUnreadRooms';
import { openChatAt, selectChatId } from '../../navigation/selectChatId';
import { rereadRoomListFields } from '../../realtime/rooms/refreshRoom';
import { readThreadDrafts, writeThreadDraft } from '../../threads/threadDrafts';
import { setChatsAreDirty, setIsLockPinnedChats, updateChat } from '../lifecycle/chatUpdates';
import { lockPinnedChats, movePinnedChat } from '../panel/movePinnedChat';
import { setChatOverlay } from '../store/chatOverlay';
import { showRead } from '../store/unreadState';
import { draftEntries } from '../views/drafts/draftEntries';
import { loadChatNavigationPanelDataAsync, refreshOnReturn } from './loadRoomList';

/**
 * The tests drive the app's one shared store and replace just the server calls. State therefore
 * carries over from test to test unless `beforeEach` resets it, and module variables such as
 * `newestRun` in loadRoomList.ts keep counting.
 */
const { dispatch, getState } = store;
/**
 * Start of the fake clock. Message times, closing times and retry delays are measured from here,
 * so results don't depend on the real date.
 */
const START = Date.parse('2024-06-01T12:00:00Z');
const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1);
/**
 * Converts server room numbers to chat IDs, for example 3 to `G3`. This fits the plain rooms of
 * `payloadOf`; a direct room gets another ID, such as `P8` for user 8 in a test below.
 */
const idsOf = (rooms: number[]) => rooms.map((id) => `G${id}`);

/** IDs of the user's rooms on the server, latest first. */
let rooms: number[];
/**
 * Fields that replace the defaults of `payloadOf`, by room ID. They are read when a response is
 * built, so changing them between two loads acts like a change on the server.
 */
let details: Record<number, object>;
/** Called while the fake server loads a page, so that a test can change something at that moment. */
let meanwhile: (page: number) => unknown;
/**
 * Pages requested from the fake `listRooms`, in order, as `page/perPage`. A call answered by a
 * one-time mock isn't recorded.
 */
let asked: string[];

/**
 * `details` is spread last so that it wins. By default, the last message ID equals the room ID,
 * which lets a test name the last message of room 2 as 2. That message is one second older than
 * `START`.
 */
const payloadOf = (id: number) =>
  chatPayload({ id, display_name: `Room ${id}`, last_message_at: START - 1000, last_message_id: id, ...details[id] });
/**
 * The thunk resolves after the first page and leaves the remaining pages running. Advancing the
 * fake clock by 0 ms lets that work finish without firing later retries.
 */
const load = async () => {
  await dispatch(loadChatNavigationPanelDataAsync());
  await vi.advanceTimersByTimeAsync(0);
};
const lists = () => {
  const { openChatIds, pinnedChatIds } = getState().chats;
  return { openChatIds, pinnedChatIds };
};

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  localStorage.clear();
  // A request that a test hasn't mocked stays pending forever, so it can neither reach a network
  // nor fail in the middle of a test.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  KV.api = { ipc: { send() {}, on: () => () => {} } } as never;
  rooms = upTo(3);
  details = {};
  meanwhile = () => {};
  asked = [];
  // The previous session has to end before the new sign-in. Otherwise its timers and chats could
  // show up in the next test.
  dispatch(TarnisRealtimeActions.teardown());
  dispatch({ type: 'navigation/resetStates' });
  // Both IDs are needed: without either of them, `loadRoomList` returns before it requests
  // anything.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // `loadRoomList` waits for the bootstrap request unless the bootstrap counts as settled. The
  // outcome is therefore put into the store by hand.
  dispatch(bootstrapUnsupported());
  vi.spyOn(chatService, 'listRooms').mockImplementation(async (_token, { page = 1, perPage = 30 } = {}) => {
    asked.push(`${page}/${perPage}`);
    // With 250 rooms, this gives 9 pages of 30 but 3 pages of 100, so the page count depends on
    // the size that was requested.
    const total_pages = Math.ceil(rooms.length / perPage);
    // The page is built before `meanwhile` runs. Whatever `meanwhile` changes is missing from this
    // response, which is how the tests create an outdated one. Swapping the two steps would make
    // those tests pass without checking anything.
    const pageRooms = rooms.slice((page - 1) * perPage, page * perPage).map(payloadOf);
    await meanwhile(page);
    return { rooms: pageRooms, meta: { total_pages, per_page: perPage } } as never;
  });
  vi.spyOn(chatService, 'getRoom').mockImplementation(async (_token, id) => {
    // This refusal is the server's definite answer that a room is gone. Tests that need a
    // temporary failure override it once with status 429.
    if (!rooms.includes(Number(id))) throw { error: { code: 'room_not_found', message: 'Gone' } };
    return payloadOf(Number(id)) as never;
  });
});
afterEach(() => {
  // Teardown comes before the real timers return, so that the session's timers are stopped on the
  // same fake clock that started them.
  dispatch(TarnisRealtimeActions.teardown());
  vi.useRealTimers();
});

it('as soon as the connection is back, marks every chat as outdated, without waiting for the chat list', async () => {
  await load();
  // Cleared first, so that a true value further down can come only from the reconnect.
  dispatch(updateChat({ id: 'G2', isDirty: false }));
  const isDirty = vi.fn(() => getState().chats.byId.get('G2')?.isDirty);
  meanwhile = isDirty;
  dispatch(TarnisRealtimeActions.resyncChatsAfterReconnect());
  await vi.advanceTimersByTimeAsync(0);
  // The first call happens while the server is still preparing page 1. A true value there proves
  // that the mark was set before the list arrived.
  expect(isDirty).toHaveNthReturnedWith(1, true);
});

it('shows the first page of rooms at once, and the other pages later', async () => {
  rooms = upTo(250);
  details[120] = { unread_count: 4 };
  const loading = dispatch(loadChatNavigationPanelDataAsync());
  await loading;
  expect(lists().openChatIds).toEqual(idsOf(upTo(30)));
  await vi.advanceTimersByTimeAsync(0);
  // The first page has 30 rooms because no chats are known yet. The rest is read in pages of 100,
  // which don't line up with it, so reading starts again at page 1.
  expect(asked).toEqual(['1/30', '1/100', '2/100', '3/100']);
  expect(lists().openChatIds).toEqual(idsOf(rooms));
  // Counts chats, not messages: room 120 has 4 unread messages but adds 1.
  expect(getState().common.unreadChatsCount).toBe(1);
  expect(JSON.parse(localStorage.getItem('chatsById') ?? '{}')).toHaveProperty('G250.name', 'Room 250');

  rooms = [250, ...upTo(249)];
  await load();
  // Now 250 chats are known, more than 30, so the first page already has 100 rooms and reading
  // goes on with page 2. The slice skips the four requests of the first load.
  expect(asked.slice(4)).toEqual(['1/100', '2/100', '3/100']);
  expect(lists().openChatIds).toEqual(idsOf(rooms));
});

it('when the user returns, loads only the first page of rooms if the whole list was loaded in the last 15 minutes', async () => {
  rooms = upTo(250);
  await load();
  // After 1 minute, the whole load is recent. After 20 more, it is 21 minutes old, so all pages
  // are read and the period starts again. The last minute is counted from that second whole load.
  for (const [minutes, pages] of [
    [1, ['1/100']],
    [20, ['1/100', '2/100', '3/100']],
    [1, ['1/100']],
  ] as const) {
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    asked = [];
    // The second call has to find the first one in progress and do nothing. This works because
    // `loadRoomList` sets the progress flag before its first `await`.
    await Promise.all([dispatch(refreshOnReturn()), dispatch(refreshOnReturn())]);
    await vi.advanceTimersByTimeAsync(0);
    expect(asked).toEqual(pages);
  }
  expect(lists().openChatIds).toHaveLength(250);
});

it('keeps a room that moves to another page of the room list during the load, and removes a deleted room', async () => {
  rooms = upTo(250);
  await load();
  rooms = rooms.filter((id) => id !== 5);
  const message = messagePayload({ id: 9000, room_id: 240, created_at: START, unread_count: 1 });
  meanwhile = (page) => {
    if (page !== 2) return;
    // Page 2 was already built, with rooms 102 to 201. Moving room 240 to the top shifts the
    // others down by one, so page 3 starts with 201 again and lacks 240. The load thus sees one
    // room twice and another not at all.
    rooms = [240, ...rooms.filter((id) => id !== 240)];
    dispatch(TarnisRealtimeActions.messageCreated({ roomId: 240, message }));
  };
  await load();
  expect(lists().openChatIds).toEqual(idsOf(rooms));
  expect(getState().chats.byId.has('G5')).toBe(false);
  expect(getState().chats.byId.get('G240')).toMatchObject({ lastMsgPreview: 'Good morning', unreadCount: 1 });
});

it('removes a deleted room even if the server was first too busy to say whether the room still exists', async () => {
  await load();
  rooms = [1, 2];
  // Applies to one call, the check on room 3, which is missing from the second list. The next call
  // gets `room_not_found` from the default mock, and the ten seconds below leave time for it.
  vi.mocked(chatService.getRoom).mockRejectedValueOnce({ status: 429 });
  await load();
  await vi.advanceTimersByTimeAsync(10_000);
  expect([lists().openChatIds, getState().chats.byId.has('G3')]).toEqual([['G1', 'G2'], false]);
});

it('if the app was closed before it reported a chat as read, does so after the restart, unless there are newer messages', async () => {
  const mark = vi.spyOn(chatService, 'markRead').mockResolvedValue(undefined as never);
  // Room 2 now has message 9, but the stored read goes up to message 2, so it is outdated. Room 1
  // still ends at message 1, exactly where its stored read ends.
  details[2] = { last_message_id: 9 };
  const reads = [1, 2].map((room) => [String(room), room]);
  // The 7 in the key is the user ID from `beforeEach`. With another ID, the stored reads would not
  // belong to the signed-in user.
  localStorage.setItem('untoldReads:|7', JSON.stringify(reads));
  await load();
  expect(mark.mock.calls.map(([, room]) => room)).toEqual(['1']);
});

it('adds a new room to the chat list even if the server was too busy for the first request', async () => {
  await load();
  rooms = [9, ...rooms];
  vi.mocked(chatService.getRoom).mockRejectedValueOnce({ status: 429 });
  await dispatch(announce('unlistedRoomHeard', { roomId: 9 }));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(getState().chats.byId.has('G9')).toBe(true);
});

it.each(['is shown', 'is being loaded'])(
  'when an edited message no longer mentions the user, removes the mention mark that %s',
  async (when) => {
    await load();
    const mention = { unread_count: 1, has_self_mention: true };
    if (when === 'is shown') dispatch(updateChat({ id: 'G2', hasSelfMention: true }));
    else {
      vi.mocked(chatService.getRoom).mockResolvedValueOnce({ ...payloadOf(2), ...mention } as never);
      // Not awaited, so that the edit is announced while the response with the old mention is
      // still on its way.
      dispatch(rereadRoomListFields(2, { mentions: true }));
    }
    await dispatch(announce('messageEdited', { roomId: 2, serverId: 2, body: 'Nobody' }));
    await vi.advanceTimersByTimeAsync(100);
    expect(getState().chats.byId.get('G2')?.hasSelfMention).toBe(false);
  },
);

it("keeps a chat unread, with its mention mark, if the user opens it but its messages can't be loaded", async () => {
  await load();
  details[2] = { unread_count: 1, has_self_mention: true };
  dispatch(updateChat({ id: 'G2', unreadCount: 1, isUnread: true, hasSelfMention: true }));
  // The messages never arrive, so the user can't have seen them. Opening the chat and then leaving
  // it for `G1` must not count as reading.
  vi.spyOn(chatService, 'listMessages').mockRejectedValue({ status: 503 });
  await dispatch(openChatAt('G2', ''));
  dispatch(openChatAt('G1', ''));
  await vi.advanceTimersByTimeAsync(0);
  expect(getState().chats.byId.get('G2')).toMatchObject({ unreadCount: 1, hasSelfMention: true });
});

it('keeps changes that were made on this device after the room list was requested', async () => {
  await load();
  details[1] = { unread_count: 3 };
  details[2] = { unread_count: 3 };
  setChatOverlay('G2', { unreadCount: 0, isUnread: false });
  // Runs after the list request got its number, so the zero for `G1` is newer than the response
  // and stays. The zero for `G2` was set before the request, so the server's 3 replaces it.
  meanwhile = () => setChatOverlay('G1', { unreadCount: 0, isUnread: false });
  await load();
  const { byId } = getState().chats;
  expect([byId.get('G1')?.unreadCount, byId.get('G2')?.unreadCount]).toEqual([0, 3]);
});

it.each(['before', 'after'])(
  'shows the unread count from the room list if the response to an earlier request for the room comes %s the list',
  async (when) => {
    await load();
    // Built before the unread count is raised, so this response carries the older state whenever
    // it is delivered.
    const old = payloadOf(1);
    let respond = () => {};
    const response = new Promise<void>((resolve) => {
      respond = resolve;
    });
    vi.spyOn(chatService, 'getRoom').mockImplementationOnce(() => response.then(() => old as never));
    dispatch(rereadRoomListFields(1, { unread: true }));
    details[1] = { unread_count: 3 };
    if (when === 'before') {
      meanwhile = () => {
        respond();
        // Lets the store process the old response before the list page is returned. Without this
        // wait, both orders could turn out the same.
        return vi.advanceTimersByTimeAsync(0);
      };
    }
    await load();
    // In the `before` case, the promise is already resolved and this second call has no effect.
    respond();
    await vi.advanceTimersByTimeAsync(100);
    expect(getState().chats.byId.get('G1')?.unreadCount).toBe(3);
  },
);

it('scrolls to the first new message if the user has opened the chat after the start, before the room list arrived', async () => {
  await load();
  // Recreates the state right after the start, when chats from the last session are shown but no
  // room list has arrived. The first page sets the flag back to false.
  dispatch(setChatsAreDirty(true));
  details[1] = { unread_count: 30 };
  meanwhile = () => dispatch(selectChatId('G1'));
  await load();
  expect(getState().chats.byId.get('G1')).toMatchObject({ openUnreadCount: 30, landOnAnchorPending: true });
});

it("doesn't undo a rename, a deletion or the reading of a chat when an outdated room list arrives", async () => {
  details = { 1: { unread_count: 2, last_message_id: 1 }, 2: { name: 'Old', display_name: 'Old' } };
  await load();
  // The server never confirms the read, and the list keeps reporting 2 unread messages. The zero
  // on this device has to hold without a confirmation.
  vi.spyOn(chatService, 'markRead').mockReturnValue(new Promise(() => {}));
  dispatch(updateChat({ id: 'G1', isDirty: false }));
  dispatch(readRoomNow(1));
  dispatch(showRead('G1'));
  meanwhile = () => {
    dispatch(
      announce('roomReloaded', {
        room: chatPayload({ id: 2, name: 'New', display_name: 'New' }),
        asked: nextRequestNumber(),
      }),
    );
    // Room 3 is already part of the page being returned. The deletion must prevent that page from
    // adding the chat again.
    dispatch(TarnisRealtimeActions.roomDeleted({ roomId: 3 }));
  };
  await load();
  const { byId } = getState().chats;
  expect(byId.get('G1')).toMatchObject({ unreadCount: 0, isFullAckReceived: true });
  expect([byId.get('G2')?.name, getState().teamData.teamById.get(2)?.name]).toEqual(['New', 'New']);
  expect([byId.has('G3'), lists().openChatIds]).toEqual([false, ['G1', 'G2']]);
});

it('keeps the drafts of a room when the user is removed from it, and tells the user about the removal only once', async () => {
  details[2] = { display_name: 'Launch' };
  await load();
  const showToast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  dispatch(setMessageBody('Half a <br>thought', 'G2'));
  const account = selectAccountKey(getState()) ?? '';
  writeThreadDraft(account, '2:9', 'A reply');
  // This unsent edit belongs to a message that is not loaded, as is usual right after the start of the app.
  const correction = { roomId: 2, before: 'Teh plan', html: 'The plan' };
  unfinishedEdits.keep(account, 'mine', correction);
  // Room 1 has no drafts and isn't open, so its removal is silent. Room 2 is reported twice, but
  // the second report must not repeat the toast.
  for (const roomId of [1, 2, 2]) dispatch(TarnisRealtimeActions.roomDeleted({ roomId }));
  const words = showToast.mock.calls.map(([text]) => text);
  expect(words).toEqual(["Launch: You're no longer in this conversation."]);
  const drafts = () => draftEntries(getState(), readThreadDrafts(account, Date.now()), leftRooms.all(account));
  // The message draft and the unsent edit are joined into one entry, with `<br>` turned into a
  // line break. The thread reply keeps its own entry.
  expect(drafts()).toMatchObject([
    { name: 'Launch', text: 'Half a \nthought\nThe plan', isRoomLeft: true },
    { name: 'Launch', text: 'A reply', isRoomLeft: true },
  ]);
  // The user is back in the room, so the drafts belong to its chat again.
  await load();
  expect(drafts()).toMatchObject([
    { chatId: 'G2', text: 'Half a \nthought', rootServerId: null },
    { chatId: 'G2', text: 'A reply' },
  ]);
  // Restoring uses the stored HTML, not the plain text of the drafts list, so the `<br>` is still
  // there.
  dispatch(restoreLeftRoomDraft('G2', 2));
  expect(getState().chats.byId.get('G2')?.messageBody).toBe('Half a <br>thought');
  expect(drafts()).toMatchObject([{ chatId: 'G2' }, { chatId: 'G2', text: 'A reply' }]);
});

it('shows a toast when the user is removed from the open chat, and lists the chat again when the user is back in the room', async () => {
  await load();
  const showToast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  const goes = (roomId: number) => dispatch(TarnisRealtimeActions.roomDeleted({ roomId }));
  dispatch(selectChatId('G1'));
  // `G1` is the open chat, yet no toast may appear, because the removal runs inside
  // `runOwnRemoval` and is the user's own doing.
  await runOwnRemoval('room 1', async () => goes(1));
  expect(showToast).not.toHaveBeenCalled();
  dispatch(selectChatId('G2'));
  // The toast must appear even if a dialog covers the page.
  vi.spyOn(userActivity, 'isUserAtWindow').mockReturnValue(true);
  vi.spyOn(dialogs, 'isPageCovered').mockReturnValue(true);
  // Room 3 is neither open nor has drafts, so the single expected toast belongs to room 2, the
  // open chat.
  for (const roomId of [3, 2]) goes(roomId);
  expect(showToast.mock.calls).toMatchObject([
    [expect.stringContaining('no longer in this conversation'), 'warning', { autoClose: 10_000 }],
  ]);
  await load();
  expect(lists().openChatIds).toEqual(idsOf(rooms));
});

it('counts a new message as unread even if it arrives with the room list, before its own event', async () => {
  await load();
  details[1] = { unread_count: 1, last_message_id: 50 };
  // The user reads the chat while the room list is loading. After that, a new message arrives, which must count as
  // unread.
  meanwhile = () => dispatch(showRead('G1'));
  await load();
  const message = messagePayload({ id: 50, room_id: 1, created_at: START, user_id: 8 });
  dispatch(TarnisRealtimeActions.messageCreated({ roomId: 1, message }));
  // Message 50 is known twice, from the list and from its event. The result has to be 1: not 0
  // because of the earlier read, and not 2 because of the double report.
  expect(getState().chats.byId.get('G1')).toMatchObject({ unreadCount: 1, isUnread: true });
});

it('after a lost connection, still marks the open chat as read if a new message arrives before the missed ones', async () => {
  await load();
  dispatch(selectChatId('G1'));
  const arrive = (id: number) => {
    const message = messagePayload({ id, room_id: 1, created_at: START, user_id: 8 });
    dispatch(TarnisRealtimeActions.messageCreated({ roomId: 1, message }));
  };
  dispatch(updateChat({ id: 'G1', isDirty: false }));
  arrive(50);
  // Pretends that the server has been told about the read up to message 50. Messages 51 to 53 then
  // make up the 3 unread ones in the list, and 53 arrives before 51 and 52.
  recordOf('1').reportedServerId = 50;
  dispatch(updateChat({ id: 'G1', isDirty: true }));
  details[1] = { unread_count: 3, last_message_id: 53 };
  arrive(53);
  await load();
  expect(markedUnreadRooms.has('1')).toBe(false);
});

it('restores the locked order of the pinned chats after a sign-out and a new sign-in', async () => {
  for (const id of [1, 2, 3]) details[id] = { pinned_at: '2024-05-01' };
  await load();
  dispatch(lockPinnedChats(true));
  dispatch(movePinnedChat({ chatId: 'G3', shownIds: ['G3', 'G1', 'G2'], isDown: false }));
  dispatch(TarnisRealtimeActions.teardown());
  dispatch({ type: 'navigation/resetStates' });
  // The same user with a new session. `localStorage` is not cleared in between, and the server
  // still lists 1, 2, 3, so an order starting with `G3` can only have been remembered.
  dispatch(authSliceActions.setCredentials({ sessionId: 't2', currentUserId: 7, isLoggedIn: true }));
  dispatch(bootstrapUnsupported());
  await load();
  expect(lists().pinnedChatIds).toEqual(['G3', 'G1', 'G2']);
});

it("loading the room list again doesn't mark chats as outdated, and removing a chat deletes its cached messages", async () => {
  const postMessage = vi.fn();
  KV.chatHistoryWorker = { postMessage } as unknown as Worker;
  details[2] = { room_type: 'direct', other_user_id: 8 };
  await load();
  dispatch(updateChat({ id: 'G1', isDirty: false }));
  await load();
  expect(getState().chats.byId.get('G1')?.isDirty).toBe(false);
  dispatch(TarnisRealtimeActions.roomDeleted({ roomId: 2 }));
  // Room 2 is a direct chat with user 8, so its cache entry is `P8`. An empty message list is what
  // clears it.
  expect(postMessage.mock.calls.at(-1)?.[0]).toMatchObject({ payload: { id: 'P8', messages: [] } });
  // `beforeEach` doesn't reset this field, so the fake worker would otherwise stay in use in later
  // tests.
  KV.chatHistoryWorker = null;
});

it.each([
  ['stays closed', {}, []],
  ['comes back with a newer message', { last_message_at: START + 1 }, ['G1']],
  ['comes back with unread messages', { unread_count: 1 }, ['G1']],
  ['comes back with a message to confirm', { has_read_receipt_messages: true }, ['G1']],
])('when the room list is loaded, a chat that the user has closed %s', async (_name, fields, open) => {
  rooms = [1];
  details[1] = fields;
  // The default last message is one second older than this closing time, so the chat stays closed.
  // With `START + 1`, the message is newer and the chat opens, as the comparison in
  // `splitRoomPage` demands.
  chatCloseTimes.set('G1', START);
  await load();
  expect(lists().openChatIds).toEqual(open);
  // The closing time has to disappear exactly when the chat comes back. If it stayed, the chat
  // could be closed again once it is read.
  expect(chatCloseTimes.get('G1') === undefined).toBe(open.length > 0);
});

it('adds a chat pinned on another device, but keeps the order of the pinned chats if it is locked', async () => {
  for (const id of [1, 2]) details[id] = { pinned_at: '2024-05-01' };
  await load();
  expect(lists()).toEqual({ pinnedChatIds: ['G1', 'G2'], openChatIds: ['G3'] });
  dispatch(setIsLockPinnedChats(true));
  rooms = [3, 2, 1];
  details[3] = { pinned_at: '2024-05-01' };
  await load();
  // The server's order is 3, 2, 1, but the locked chats keep their places and the new one goes to
  // the end.
  expect(lists()).toEqual({ pinnedChatIds: ['G1', 'G2', 'G3'], openChatIds: [] });
  details = {};
  await load();
  // The lock protects the order, not the pins: chats unpinned on the server move to the open list,
  // in the server's order.
  expect(lists()).toEqual({ pinnedChatIds: [], openChatIds: ['G3', 'G2', 'G1'] });
});

it('retries the request for the room list until it succeeds, but never earlier than the server allows', async () => {
  // Three failures in a row: a refusal with a waiting time, no response, and a response without a
  // usable list. The fourth call falls back to the default mock and succeeds.
  vi.spyOn(chatService, 'listRooms')
    .mockRejectedValueOnce({ error: { code: 'busy', message: 'Too busy' }, retryAfterMs: 30_000 })
    .mockResolvedValueOnce(undefined)
    .mockResolvedValueOnce({ rooms: 'none' } as never);
  await load();
  expect(getState().channels.roomList).toMatchObject({ firstPageError: 'Too busy', firstPageReads: 0 });
  await vi.advanceTimersByTimeAsync(29_000);
  expect(asked).toEqual([]);
  // The first second completes the 30 seconds the server asked for. The next two retries follow
  // after 2 and 4 seconds.
  await vi.advanceTimersByTimeAsync(1000 + 2000 + 4000);
  expect(lists().openChatIds).toEqual(idsOf(rooms));
  expect(getState().channels.roomList).toMatchObject({ firstPageError: null, firstPageRead: true });
});

it('returns whether the room list could be loaded again after a connection loss', async () => {
  vi.spyOn(chatService, 'listRooms').mockRejectedValueOnce(new Error('no network'));
  expect(await dispatch(announce('roomListStale'))).toBe(false);
  // No time passes between the two calls, so this success comes from a new load and not from a
  // scheduled retry.
  expect(await dispatch(announce('roomListStale'))).toBe(true);
});

it('ignores rooms that arrive after the sign-out', async () => {
  const reading = dispatch(loadChatNavigationPanelDataAsync());
  dispatch(TarnisRealtimeActions.teardown());
  const left = getState();
  await reading;
  await vi.advanceTimersByTimeAsync(60_000);
  // Compares the state object itself, so even a small change after the sign-out fails the test.
  // The minute before it would also reveal a leftover retry.
  expect(getState()).toBe(left);
});

it('adds a missing room to the chat list after an event about it, with all changes that happen while the room is being loaded', async () => {
  await load();
  rooms = [9, ...rooms];
  details[9] = { unread_count: 1 };
  const getRoom = vi.spyOn(chatService, 'getRoom');
  getRoom.mockImplementationOnce(async () => {
    const before = payloadOf(9);
    details[9] = { unread_count: 2, last_message_preview: 'Second' };
    // The ID is a string here and a number below. Both must be treated as the same room, whose
    // running request is now outdated and has to be followed by a second one.
    dispatch(announce('unlistedRoomHeard', { roomId: '9' }));
    return before as never;
  });
  await dispatch(announce('unlistedRoomHeard', { roomId: 9 }));
  expect(getRoom).toHaveBeenCalledTimes(2);
  expect(lists().openChatIds).toEqual(idsOf(rooms));
  expect(getState().chats.byId.get('G9')).toMatchObject({ unreadCount: 2, lastMsgPreview: 'Second' });
  expect(getState().teamData.teamById.get(9)?.name).toBe('Room 9');

  dispatch(
    announce('roomReloaded', {
      room: chatPayload({ id: 9, name: 'Renamed', is_pinned: true }),
      asked: nextRequestNumber(),
    }),
  );
  expect(getState().chats.byId.get('G9')).toMatchObject({ name: 'Renamed', unreadCount: 2, isPinned: true });
  expect(lists()).toEqual({ pinnedChatIds: ['G9'], openChatIds: idsOf(upTo(3)) });
});

it.each(['that only an event has mentioned', 'that is in the list'])(
  'keeps a change that arrives while the app is loading a room %s',
  async (which) => {
    details[9] = { last_message_preview: 'Deleted' };
    // Changes the server and sends the event in one step, after the response with the preview
    // `Deleted` was built. That older response arrives last and must not bring the preview back.
    const change = () => {
      details[9] = { last_message_id: null, last_message_preview: '', unread_count: 0 };
      rooms = [9, ...upTo(3)];
      const recount = { room_id: 9, unread_count: 0, reason: 'room_resync', last_message_preview: '' };
      dispatch(TarnisRealtimeActions.inboxUnreadChanged(recount));
    };
    if (which === 'that is in the list') {
      rooms = [9, ...rooms];
      meanwhile = change;
      await load();
    } else {
      await load();
      vi.mocked(chatService.getRoom).mockImplementationOnce(async () => {
        const before = payloadOf(9);
        change();
        return before as never;
      });
      await dispatch(announce('unlistedRoomHeard', { roomId: 9 }));
    }
    await vi.advanceTimersByTimeAsync(0);
    expect(getState().chats.byId.get('G9')?.lastMsgPreview).toBe('');
  },
);
