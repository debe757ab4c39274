// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { announce } from '../../realtime/featureHooks';
import { aChat, aMessage, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { openThreadPanel } from '../../threads/openThreadPanel';
import { addMessages } from '../store/messageUpdates';
import { loadRoomPins } from './loadRoomPins';
import { togglePinAsync } from './pinMessages';
import { openPinsPanel } from './pinsPanel';
import { selectPinsPanel, selectRoomPins } from './pinsSlice';
import './joinRealtime';

const { dispatch, getState } = store;
const pins = () => selectRoomPins(getState(), 5);
const listed = () => pins().items.map(({ serverId }) => serverId);
const pinned = (id: number) => messagePayload({ id, pinned: true, pinned_at: '2024-05-02T10:00:00Z' });
/**
 * By default the IDs run down from `count`, so `responseWith(3)` lists 3, 2, 1. Passing `ids` lets
 * the list differ from the reported number.
 */
const responseWith = (count: number, ids = Array.from({ length: count }, (_each, place) => count - place)) => ({
  pins: ids.map(pinned),
  pinned_count: count,
});
/**
 * Queues one response for each expected request, in order. The spy is returned so that a test can
 * count the requests or add responses.
 */
const list = (...responses: unknown[]) => {
  const spy = vi.spyOn(chatService, 'listPins');
  for (const each of responses) spy.mockResolvedValueOnce(each as never);
  return spy;
};

// The tests share one store, so each begins by signing in user 7 and selecting chat G5, whose
// message 'm' has the server ID 77. Refilling the list depends on the selected chat, as it is done
// for the open room alone.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ messageIds: ['m'] }) }));
  dispatch(addMessages({ m: aMessage({ id: 'm', serverId: 77 }) }));
  dispatch(navigationSliceActions.selectChat('G5'));
  vi.spyOn(toasts, 'showToast').mockReturnValue('');
});

it('lists only the latest pinned messages, beginning with one that the user has just pinned', async () => {
  list(responseWith(40));
  await dispatch(loadRoomPins(5));
  // The slice cuts the 40 items to 25, which leaves 40 down to 16, but keeps the reported number.
  expect([listed().length, pins().count]).toEqual([25, 40]);
  // The response has no `pinned_count`, so the slice adds one to 40 itself. Message 77 goes to the
  // front and 16 drops off the end.
  vi.spyOn(chatService, 'pinMessage').mockResolvedValue({ message: pinned(77) } as never);
  expect(await dispatch(togglePinAsync({ roomId: 5, serverId: 77, pin: true }))).toBe(true);
  expect([listed().length, listed()[0], pins().count]).toEqual([25, 77, 41]);
  expect(getState().messages.byId.get('m')).toMatchObject({
    pinned: true,
    pinnedAt: Date.parse('2024-05-02T10:00:00Z'),
  });
});

it('sends only one request if the user unpins a message twice at once, and keeps the message pinned if the server refuses', async () => {
  list(responseWith(1, [77]));
  await dispatch(loadRoomPins(5));
  const unpin = vi.spyOn(chatService, 'unpinMessage').mockRejectedValue({ error: { message: 'No' }, status: 403 });
  const toggle = () => dispatch(togglePinAsync({ roomId: 5, serverId: 77, pin: false }));
  // The two results are false for different reasons: the first request is refused, and the second
  // call stops at the busy check before sending.
  expect(await Promise.all([toggle(), toggle()])).toEqual([false, false]);
  expect(unpin).toHaveBeenCalledOnce();
  // The list changes after a successful response, not before, so a refusal needs no undoing. The
  // busy ID is removed in either case.
  expect([listed(), getState().pins.busy]).toEqual([[77], []]);
});

it('adds a message to the pinned messages when somebody else pins it, and removes it when they unpin it', async () => {
  const listPins = list(responseWith(1, [77]));
  const event = { room_id: 5, id: 77, pinned_count: 1 };
  // The event names the message but doesn't contain it, so the list is loaded from the queued
  // response.
  await dispatch(announce('messagePinned', { ...event, pinned: true, pinned_by: { id: 9, name: 'Ben' } }));
  // Handling the event doesn't wait for that load, hence the polling.
  await vi.waitFor(() => expect(listed()).toEqual([77]));
  expect(listPins).toHaveBeenCalledOnce();
  expect(getState().messages.byId.get('m')?.pinnedBy).toEqual({ id: 9, name: 'Ben' });
  await dispatch(announce('messagePinned', { ...event, pinned: false, pinned_count: 0 }));
  // A count of 0 proves that the empty list is complete, so the slice clears `stale` and no
  // further load is needed.
  expect(pins()).toMatchObject({ items: [], count: 0, status: 'ready', stale: false });
});

it('still lists a message that the user has pinned when only the response to the request is lost', async () => {
  list(responseWith(1, [77]));
  // Lets the event arrive and the list load while the request is still running, then resolves
  // without a response.
  vi.spyOn(chatService, 'pinMessage').mockImplementation(async () => {
    await dispatch(announce('messagePinned', { room_id: 5, id: 77, pinned: true, pinned_count: 1 }));
    await vi.waitFor(() => expect(listed()).toEqual([77]));
    return undefined;
  });
  await dispatch(togglePinAsync({ roomId: 5, serverId: 77, pin: true }));
  // With no item in the response, the slice keeps the entry that the event brought in. It was
  // already listed, so the count stays 1 instead of growing to 2.
  expect(pins()).toMatchObject({ items: [{ serverId: 77 }], count: 1, stale: false });
});

it('loads the list of pinned messages again if the user pins another message during the request', async () => {
  const listPins = list();
  vi.spyOn(chatService, 'pinMessage').mockResolvedValue({ message: pinned(3) } as never);
  // Pins message 3 while the list is being read. That raises the room's `changes`, so `loadPins`
  // drops this outdated response with 2 and 1 and reads once more.
  listPins.mockImplementationOnce(async () => {
    await dispatch(togglePinAsync({ roomId: 5, serverId: 3, pin: true }));
    return responseWith(2, [2, 1]) as never;
  });
  // Queued behind the implementation above, so it answers the second read.
  listPins.mockResolvedValueOnce(responseWith(3, [3, 2, 1]) as never);
  await dispatch(loadRoomPins(5));
  expect([listed(), listPins.mock.calls.length]).toEqual([[3, 2, 1], 2]);
});

it('closes the panel with pinned messages when the user opens a thread, and vice versa', async () => {
  // Opening the panel loads the list each time, so a response is queued before both openings.
  list(responseWith(0));
  vi.spyOn(chatService, 'showThread').mockResolvedValue(undefined);
  await dispatch(openPinsPanel({ chatId: 'G5', roomId: 5 }));
  await dispatch(openThreadPanel({ chatId: 'G5', roomId: 5, messageServerId: 77 }));
  // The pins slice reacts to the thread's own action here; nothing closes the pins panel
  // explicitly.
  expect([selectPinsPanel(getState()), getState().threads.panel?.rootServerId]).toEqual([null, 77]);
  list(responseWith(0));
  await dispatch(openPinsPanel({ chatId: 'G5', roomId: 5 }));
  expect([selectPinsPanel(getState())?.roomId, getState().threads.panel]).toEqual([5, null]);
});

it('loads an older pinned message after another was unpinned, and shows the new text of an edited one', async () => {
  // Of 26 messages, 26 down to 2 are listed. The second response holds message 1 alone, so the
  // test can tell the reloaded list from the earlier one.
  const listPins = list(responseWith(26), responseWith(1, [1]));
  await dispatch(loadRoomPins(5));
  vi.spyOn(chatService, 'unpinMessage').mockResolvedValue({ pinned_count: 25 } as never);
  // 24 rows remain while the server reports 25 pins. As 24 is less than 25, the list becomes stale
  // and is loaded again in the background.
  await dispatch(togglePinAsync({ roomId: 5, serverId: 26, pin: false }));
  await vi.waitFor(() => expect(listed()).toEqual([1]));
  expect(listPins).toHaveBeenCalledTimes(2);
  await dispatch(announce('messageEdited', { roomId: 5, serverId: 1, body: 'Corrected\nby now' }));
  // An edit changes both the one-line text of the row and the message body, which keeps its line
  // break.
  expect(pins().items[0]).toMatchObject({ text: 'Corrected by now', message: { message: 'Corrected\nby now' } });
});
