// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { renderChannelMentions } from '../../foundation/messageText/channelMentions';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { store } from '../../foundation/store/store';
import { aChat } from '../../server/chatAdapters/testRecords';
import {
  addChat,
  addChats,
  addOpenChat,
  addPinnedList,
  clearOpenedList,
  deleteChat,
  setIsLockPinnedChats,
  setIsShowUnreadChats,
  setOpenedList,
  swapPinnedChatIds,
  updateChat,
  updateChatByTeamId,
} from '../lifecycle/chatUpdates';
import { readChatOverlay, setChatOverlay } from './chatOverlay';
import { loadChatsSnapshot, shorten } from './chatsSnapshot';
import { findChatByRoomId } from './findChatByRoomId';
import { clearRoomImportantCount, importantMessageAcked, rememberImportantAck } from './importantAcks';
import { findLoadedMessageKey, findMessageKeyByRoomAndTime } from './messageKeys';
import { noteToSelfChatId, noteToSelfTitle } from './noteToSelf';

const { dispatch } = store;
/**
 * Reads the state anew on each call, because the reducer replaces the chats object on a change and
 * a kept reference would show old values.
 */
const chats = () => store.getState().chats;
const chat = (id: string) => chats().byId.get(id);
/**
 * Stands in for a restart: the chats slice starts again from its initial state, which reads the
 * stored choices from localStorage.
 */
const reset = () => dispatch({ type: 'navigation/resetStates' });

beforeEach(() => {
  vi.useFakeTimers();
  dispatch(clearOpenedList());
  localStorage.clear();
  // Has to come after the storage is emptied. Otherwise the new initial state would take over open
  // chats and flags that an earlier test stored.
  reset();
});

describe('when chats are loaded again from the server', () => {
  it('when a chat is loaded again, keeps the fields that only this device knows, such as the scroll position', () => {
    dispatch(addChats({ G5: aChat({ messageBody: '', lastScrollTop: 320, messageIds: ['a', 'b'] }) }));
    // Of this second load, just the name may get through. The scroll position 1 and the empty
    // message list must not replace 320 and the two loaded messages.
    dispatch(addChats({ G5: { name: 'New name', messageBody: 'other', lastScrollTop: 1, messageIds: [] } }));
    expect(chat('G5')).toMatchObject({
      name: 'New name',
      messageBody: '',
      lastScrollTop: 320,
      messageIds: ['a', 'b'],
    });
  });

  it('while only unread chats are shown, hides a read chat that has no messages to confirm', () => {
    // The filter is switched on before the chats arrive, so this checks that adding a chat applies
    // it, and not just that switching it on does.
    dispatch(setIsShowUnreadChats(true));
    const read = aChat({ isFullAckReceived: true, isShowChat: true });
    dispatch(addChats({ G5: read, G6: { ...read, id: 'G6', hasReadReceiptMessages: true } }));
    expect([chat('G5')?.isShowChat, chat('G6')?.isShowChat]).toEqual([false, true]);
    dispatch(setIsShowUnreadChats(false));
    expect(chat('G5')?.isShowChat).toBe(true);
  });
});

it('after many random changes to chats, the room index and the unread counts are still correct', () => {
  let seed = 7;
  const random = (below: number) => {
    // A fixed seed makes each run repeat the same steps, so a failure can be reproduced. The first
    // value is 7 * 48271 = 337897, which gives G17 for `random(40)`. The products stay far below
    // 2^53, so they are exact.
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  for (let step = 0; step < 3000; step++) {
    const id = `G${random(40)}`;
    // There are fewer rooms than chats, so chats often share a room or move to another one. A 0
    // becomes null, which also covers chats without a room.
    const fields = { teamId: random(30) || null, unreadCount: random(2), hasImportantMessages: random(2) > 0 };
    // About a quarter of the steps delete a chat. The others are split between updates, which
    // change nothing if the chat doesn't exist, and full loads.
    if (random(4) === 0) dispatch(deleteChat(id));
    else dispatch(random(2) ? updateChat({ id, ...fields }) : addChats({ [id]: aChat({ id, ...fields }) }));
  }
  const rows = chats().byId.rows();
  // Makes sure that enough chats are left, since the comparisons below would prove little with an
  // empty table.
  expect(rows.length).toBeGreaterThan(10);
  expect(chats().unreadChatCount).toBe(rows.filter(({ unreadCount }) => unreadCount > 0).length);
  expect(chats().importantChatCount).toBe(rows.filter(({ hasImportantMessages }) => hasImportantMessages).length);
  for (let room = 1; room < 30; room++) {
    const owners = rows.filter(({ teamId }) => teamId === room).map(({ id }) => id);
    const found = findChatByRoomId(store.getState(), String(room))?.id;
    // When several chats share a room, any of them is accepted. Finding nothing is correct only if
    // no chat has the room.
    expect(found === undefined ? owners.length === 0 : owners.includes(found)).toBe(true);
  }
});

it('updates the chat with a given room ID, and changes nothing if there is no such chat', () => {
  dispatch(addChats({ G5: aChat() }));
  // The room ID is passed as text although the record holds a number, so the lookup must accept
  // both forms.
  dispatch(updateChatByTeamId('5', { unreadCount: 3 }));
  expect(chat('G5')?.unreadCount).toBe(3);
  const before = chats();
  dispatch(updateChatByTeamId(6, { unreadCount: 3 }));
  dispatch(updateChat({ id: 'G6', unreadCount: 3 }));
  dispatch(updateChat({ id: 'G5', unreadCount: 3 }));
  // Compares identity, not content. An unknown room, an unknown chat and an unchanged value must
  // all leave the same state object, so that code comparing references sees no change.
  expect(chats()).toBe(before);
});

it('shows the current name of a mentioned channel, even if the message contains an older name', () => {
  dispatch(
    addChats({
      G5: aChat({ name: ' news ' }),
      G6: aChat({ id: 'G6', teamId: 6, roomType: 'group', isChannel: false }),
    }),
  );
  // The name of G5 is trimmed before it is shown. G6 is a group but not a channel, so its mention
  // keeps the name from the message.
  expect(renderChannelMentions('#[old](channel:5) #[old](channel:6)')).toBe('#news #old');
});

it('creates a record for a chat if only its ID is known', () => {
  // With `isGroupChat` the ID is a room ID and gives G7. Without it, as in the next line, the ID
  // belongs to a user and gives P8, with the text '8' stored as a number.
  dispatch(addChat(7, { isGroupChat: true }));
  dispatch(addChat('8'));
  expect(chat('G7')).toMatchObject({ teamId: 7, userId: null, isDirty: true, isShowChat: true, messageIds: [] });
  expect(chat('P8')).toMatchObject({ teamId: null, userId: 8, isGroupChat: false, unreadCount: 0 });
  expect(() => addChat(null)).toThrow("'isGroupChat'");
});

describe('when the app restarts', () => {
  // Gives null when nothing is stored, which the test of the emptied list relies on.
  const saved = () => JSON.parse(localStorage.getItem('openChatIds') ?? 'null');

  it('restores the order of the open chats, and saves it only once after several quick changes', () => {
    // The spy sits on the prototype because localStorage inherits its methods from there. It sees
    // writes of every key, so the calls are filtered by key below.
    const write = vi.spyOn(Storage.prototype, 'setItem');
    dispatch(setOpenedList(['G1', 'G2', 'G1', 'G3']));
    // The list has become G1, G2, G3, because the second G1 is dropped. Opening G3 again moves it
    // to the front instead of adding it twice.
    dispatch(addOpenChat('G3'));
    // Happens before the timers run, so the order must be restored even though the delayed save is
    // not yet due.
    reset();
    expect(chats().openChatIds).toEqual(['G3', 'G1', 'G2']);
    vi.runAllTimers();
    expect(saved()).toEqual(['G3', 'G1', 'G2']);
    expect(write.mock.calls.filter(([key]) => key === 'openChatIds')).toHaveLength(1);
  });

  it('does not restore the list of open chats after a sign-in has emptied it', () => {
    dispatch(setOpenedList(['G1']));
    dispatch(clearOpenedList());
    // Would write G1 to the storage if emptying the list had left the earlier save pending.
    vi.runAllTimers();
    expect(saved()).toBeNull();
  });

  it('restores the settings of the chat list, and ignores unreadable settings', () => {
    dispatch(setIsLockPinnedChats(true));
    dispatch(setIsShowUnreadChats(true));
    reset();
    expect(chats()).toMatchObject({ isLockPinnedChats: true, isShowOnlyUnreadChats: true });
    dispatch(setIsLockPinnedChats(false));
    // No timers are run before this check, so a flag has to be stored at once, unlike the list of
    // open chats.
    expect(localStorage.getItem('isLockPinnedChats')).toBe('false');
    // A lone brace is incomplete JSON, so parsing it throws. Each setting must then fall back to
    // its default without stopping the start.
    for (const key of ['openChatIds', 'isLockPinnedChats', 'isShowOnlyUnreadChats']) localStorage.setItem(key, '{');
    reset();
    expect(chats()).toMatchObject({ openChatIds: [], isLockPinnedChats: false, isShowOnlyUnreadChats: false });
  });

  it('restores the chats without their scroll positions and errors', () => {
    // G2 is null and must be skipped as a whole. G1 lacks most fields, which are filled in from a
    // default record, while its saved ID replaces the default one.
    localStorage.setItem('chatsById', '{"G1":{"id":"G1","lastScrollTop":3,"historyLoadError":"x"},"G2":null}');
    const { G1, ...others } = loadChatsSnapshot();
    expect(others).toEqual({});
    expect(G1).toMatchObject({ id: 'G1', messageIds: [] });
    expect(G1).not.toHaveProperty('lastScrollTop');
    expect(G1).not.toHaveProperty('historyLoadError');
  });

  it('restores all fields of a chat, although fields with their default value were not saved', () => {
    const group = aChat({ id: 'G1', teamId: 1, isMuted: true, canSendIM: false, memberCount: 3, messageIds: [] });
    // `canSendIM` is kept because its default is true, while `isPinned` equals its default and is
    // dropped. The empty `messageIds` is dropped by its length, since two separate arrays are
    // never identical.
    const written = shorten({ G1: group });
    expect(written.G1).toMatchObject({ isMuted: true, canSendIM: false });
    expect(written.G1).not.toHaveProperty('isPinned');
    localStorage.setItem('chatsById', JSON.stringify(written));
    expect(loadChatsSnapshot()).toEqual({ G1: group });
  });
});

// The chat is taken out first and then inserted: moving a from 0 to 2 leaves b, c and puts a at
// the end. Place 5 doesn't exist, so the order stays.
it.each([
  [0, 2, ['b', 'c', 'a']],
  [2, 0, ['c', 'a', 'b']],
  [5, 0, ['a', 'b', 'c']],
])('moves a pinned chat from place %i to %i', (from, to, order) => {
  dispatch(addPinnedList(['a', 'b', 'c']));
  dispatch(swapPinnedChatIds(from, to));
  expect(chats().pinnedChatIds).toEqual(order);
});

it('keeps a change that was made on this device when the response to an earlier request arrives', () => {
  // Request numbers and local changes share one order here, so each number taken marks which
  // changes came before that request and which came after.
  const first = nextRequestNumber();
  setChatOverlay('G1', { unreadCount: 0 });
  const second = nextRequestNumber();
  setChatOverlay('G1', { isUnread: false });
  expect(readChatOverlay('G1', first)).toEqual({ unreadCount: 0, isUnread: false });
  // The second request was sent after the first change, so its response already contains that change.
  expect(readChatOverlay('G1', second)).toEqual({ isUnread: false });
  // This request is newer than both changes, so nothing has to be protected from its response.
  expect(readChatOverlay('G1', nextRequestNumber())).toBeNull();
});

describe('when the user confirms an important message', () => {
  it('counts the confirmation of an important message only once, although a response and an event both report it', () => {
    dispatch(addChats({ G5: aChat({ importantMessageCount: 2, hasImportantMessages: true }) }));
    const report = (messageId: number | string) => dispatch(importantMessageAcked({ roomId: 5, messageId }));
    // The reports run from left to right. 71 lowers the count from 2 to 1, '71' is the same
    // message after conversion to a number, 'x' is no message ID, and 72 lowers the count to 0.
    expect([report(71), report('71'), report('x'), report(72)]).toEqual([true, false, false, true]);
    expect(chat('G5')).toMatchObject({ importantMessageCount: 0, hasImportantMessages: false });
    dispatch(updateChat({ id: 'G5', importantMessageCount: 4, hasImportantMessages: true }));
    dispatch(clearRoomImportantCount({ roomId: 5 }));
    expect(chat('G5')?.importantMessageCount).toBe(0);
  });

  it('remembers the last thousand confirmed messages', () => {
    expect(rememberImportantAck(1, 9, 0)).toBe(true);
    // Together with message 0 this makes exactly 1000 entries. Entries left by earlier tests are
    // older, so they are dropped first and don't affect the result.
    for (let message = 1; message < 1000; message++) rememberImportantAck(1, 9, message);
    expect(rememberImportantAck(1, 9, 0)).toBe(false);
    // One entry too many, so the oldest is dropped. That is message 0, because the repeated report
    // above did not move it to the end.
    rememberImportantAck(1, 9, 1000);
    expect(rememberImportantAck(1, 9, 0)).toBe(true);
  });
});

it('finds loaded messages by the beginning of their keys', () => {
  dispatch(addChats({ G5: aChat({ messageIds: ['5_1700_42', '5_17001_43'] }) }));
  // '5_17001_43' also begins with '5_1700', but it belongs to another time. A match therefore
  // needs the separator after the given beginning, which is also why a bare '5_17001' is not found
  // below.
  expect(findLoadedMessageKey(['5_17001_43', '5_1700_42'], '5_1700')).toBe('5_1700_42');
  expect(findLoadedMessageKey(['5_17001'], '5_1700')).toBeNull();
  expect(findMessageKeyByRoomAndTime(store.getState(), 5, 17001)).toBe('5_17001_43');
  expect(findMessageKeyByRoomAndTime(store.getState(), 5, '')).toBeNull();
});

it("returns the ID and the name of the user's chat with themselves", () => {
  expect([noteToSelfChatId(9), noteToSelfChatId('')]).toEqual(['P9', null]);
  // The name is trimmed, and a name of spaces counts as missing.
  expect([noteToSelfTitle(' Ann '), noteToSelfTitle(' ')]).toEqual(['Ann (you)', 'You']);
});
