// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { notifications } from '@mantine/notifications';
import type { ReactElement } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import '../../chats/joinRealtime';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { iDBConnection } from '../../foundation/database/iDBConnection';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { Chat } from '../../server/chatAdapters/records';
import { aChat, aMessage, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { registerList } from '../list/rowElementOf';
import { jumpToMessageInChat, jumpToServerMessageInChat } from './jumpToMessage';
import { loadHistory, loadMoreHistoryDataAsync } from './loadHistory';

/**
 * These tests check jumps to a message that is loaded, cached, only on the server, or deleted. The
 * simulated server has the messages 1 to 300 without 40, and the chat starts with the newest page,
 * 251 to 300. Each jump is judged by the requests it makes, the messages shown afterwards, the
 * scrolling of a hand-made row and the notifications.
 */
const { dispatch, getState } = store;
const upTo = (count: number, from = 1) => Array.from({ length: count - from + 1 }, (_, index) => from + index);
/**
 * Must produce the same keys as the store does for the fake payloads, whose creation time is the
 * ID times 1000. The row element in `drawRow` uses this key as its ID.
 */
const keyOf = (id: number) => `5_${id}000_${id}`;
const chat = () => getState().chats.byId.get('G5') as Chat;
const shown = () => chat().messageIds.map((key) => getState().messages.byId.get(key)?.serverId);
const toasts = () => vi.mocked(notifications.show).mock.calls;
const reading = () => vi.mocked(chatService.listMessages);
/** Renders the row of a message above the visible part of the list, so that a jump to the message must scroll. */
const drawRow = (id: number) => {
  document.body.innerHTML = `<div id="scrollbarchatitem"><div id="${keyOf(id)}"><p data-row-context-target></p></div></div>`;
  const row = document.getElementById(keyOf(id)) as HTMLElement;
  // jsdom computes no layout, so the positions are fixed by hand: the row at -300 to -200, the
  // list at 0 to 500. They don't change when something scrolls.
  row.getBoundingClientRect = () => ({ top: -300, bottom: -200 }) as DOMRect;
  const box = row.parentElement as HTMLElement;
  box.getBoundingClientRect = () => ({ top: 0, bottom: 500 }) as DOMRect;
  box.scrollBy = vi.fn();
  return box.scrollBy;
};

beforeEach(async () => {
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ lastMsgId: keyOf(300) }) }));
  dispatch(navigationSliceActions.selectChat('G5'));
  vi.spyOn(notifications, 'show').mockReturnValue('');
  // Without options the page ends at 300, with `beforeId` just before that ID, and with `aroundId`
  // 25 messages after it. Around 100 that gives 76 to 125. Message 40 is never returned, so it
  // counts as deleted.
  vi.spyOn(chatService, 'listMessages').mockImplementation(
    async (_token, _room, { beforeId, afterId, aroundId, limit = 50 } = {}) => {
      const all = upTo(300).filter((id) => id !== 40);
      const end = aroundId ? Number(aroundId) + limit / 2 : Number(beforeId ?? 301) - 1;
      const ids = afterId
        ? all.filter((id) => id > Number(afterId)).slice(0, limit)
        : all.filter((id) => id <= end).slice(-limit);
      const messages = ids.map((id) => messagePayload({ id, client_uuid: null, created_at: id * 1000 }));
      return { messages, hasMore: afterId ? undefined : (ids[0] ?? 1) > 1 } as never;
    },
  );
  await dispatch(loadHistory({ chatId: 'G5', place: 'newest' }));
  // Forgets the request that opened the chat, so the tests count only those that a jump causes.
  // The cache is emptied afterwards, so a jump finds there only what its test has stored.
  reading().mockClear();
  await (await iDBConnection()).clear('chatHistoryStore');
});

it('a jump to a loaded message only scrolls, without a request to the server', async () => {
  const scrollBy = drawRow(260);
  await dispatch(jumpToServerMessageInChat('G5', 260));
  // The middle of the row is at -250 and that of the list at 250, so scrolling by -500 centers the
  // message.
  expect(scrollBy).toHaveBeenCalledWith({ top: -500, behavior: 'smooth' });
  expect(reading()).not.toHaveBeenCalled();
});

it.each([
  ['scrolls on if the list has stopped beside the message', [], [[keyOf(260)]]],
  ['stays where the user has scrolled during a jump', ['wheel'], []],
])('%s', async (_title, events, scrolledTo) => {
  drawRow(260);
  const show = vi.fn();
  const unregister = registerList({ show, free: vi.fn(), holdStill: vi.fn() });
  // Since the row's position is fixed, it is still out of view when `scrollend` arrives, as if the
  // list had stopped too early. The list is then asked to show the message. A `wheel` event before
  // it means that the user has taken over, and the jump must not pull the list back.
  await dispatch(jumpToServerMessageInChat('G5', 260));
  for (const type of [...events, 'scrollend']) {
    document.getElementById('scrollbarchatitem')?.dispatchEvent(new Event(type, { bubbles: true }));
  }
  unregister();
  expect(show.mock.calls).toEqual(scrolledTo);
});

it("after a jump to a message that isn't loaded, the user can scroll to older messages and to all newer ones", async () => {
  await dispatch(jumpToServerMessageInChat('G5', 100));
  expect(shown()).toEqual(upTo(125, 76));
  expect(chat().messageIdInView).toBe(keyOf(100));
  await dispatch(loadMoreHistoryDataAsync());
  while (chat().isBottomScroll) await dispatch(loadMoreHistoryDataAsync(true));
  // The older page ends at 75. Because 40 is missing, its 50 messages reach back to 25 instead of
  // 26.
  expect(shown()).toEqual(upTo(300, 25).filter((id) => id !== 40));
  expect(toasts()).toEqual([]);
});

it('when the user jumps to a cached message, shows it at once and then updates it from the server', async () => {
  const kept = upTo(90, 20).map((id) =>
    aMessage({ id: keyOf(id), serverId: id, createdAt: id * 1000, message: 'Old' }),
  );
  const owner = { isGroupChat: true, teamId: 5, userId: null, date: 1 };
  await (await iDBConnection()).put('chatHistoryStore', { id: 'G5', messages: kept as never, ...owner });
  const scrollBy = drawRow(50);
  // The newest message is still being sent and has no server ID. After the jump, the chat must know nevertheless that
  // newer messages aren't loaded.
  dispatch(updateChat({ id: 'G5', lastMsgId: 'pending_a' }));
  // The key has no server ID, so the cached message is found by its time, 50000. Twenty messages
  // on each side give 30 to 70, including the deleted 40. The server's 50 messages up to 70,
  // without 40, then start at 20.
  await dispatch(jumpToMessageInChat('G5', '5_50000'));
  await vi.waitFor(() => expect(shown()).toEqual(upTo(70, 20).filter((id) => id !== 40)));
  expect(getState().messages.byId.get(keyOf(50))?.message).toBe('Good morning');
  expect(chat().isBottomScroll).toBe(true);
  await vi.waitFor(() => expect(scrollBy).toHaveBeenCalled());
  // The cache still has all 71 messages, 20 to 90. Showing a part of them must not overwrite the
  // rest.
  expect((await (await iDBConnection()).get('chatHistoryStore', 'G5'))?.messages).toHaveLength(71);
});

it('says that a message was deleted, and does not request it again when the user jumps to it once more', async () => {
  reading().mockRejectedValueOnce(new Error('no network'));
  // The first attempt fails and proves nothing about the message, so the second asks again. That
  // response lacks 40, and the third attempt reports it as gone without a request.
  for (const requests of [1, 2, 2]) {
    await dispatch(jumpToMessageInChat('G5', keyOf(40)));
    expect(reading()).toHaveBeenCalledTimes(requests);
  }
  const told = toasts().map(([{ message }]) => (message as ReactElement<{ children: unknown[] }>).props.children[2]);
  expect(told).toEqual([
    'Couldn’t load this conversation’s messages.',
    'This message is no longer available.',
    'This message is no longer available.',
  ]);
  expect(shown()).toEqual(upTo(300, 251));
  // Marks a message as not found although it is loaded. The mark must not prevent the jump, which
  // scrolls to the row as usual.
  dispatch(updateChat({ id: 'G5', repliedMessageIdsNotFound: [keyOf(280)] }));
  const scrollBy = drawRow(280);
  dispatch(updateChat({ id: 'G5', messageIds: [keyOf(280)] }));
  await dispatch(jumpToMessageInChat('G5', keyOf(280)));
  expect(scrollBy).toHaveBeenCalled();
});

it("doesn't scroll to a message if the user has opened another chat while the message was loading", async () => {
  const respond = reading().getMockImplementation() as typeof chatService.listMessages;
  dispatch(addChats({ G6: aChat({ id: 'G6', teamId: 6 }) }));
  reading().mockImplementation(async (...asked) => {
    dispatch(navigationSliceActions.selectChat('G6'));
    expect(getState().chats.historyLoads).toEqual(['G5']);
    return respond(...asked);
  });
  const scrollBy = drawRow(100);
  await dispatch(jumpToServerMessageInChat('G5', 100));
  // Leaves time for a delayed scroll or notification, which would otherwise come only after the
  // check.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([scrollBy, notifications.show].map((spy) => vi.mocked(spy).mock.calls)).toEqual([[], []]);
});
