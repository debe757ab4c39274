// @vitest-environment jsdom
import { notifications } from '@mantine/notifications';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../../auth/authSlice';
import { store } from '../../../foundation/store/store';
import { announce } from '../../../realtime/featureHooks';
import { toDeletedRoomRow } from '../../../server/chatAdapters/channelRows';
import { chatPayload } from '../../../server/chatAdapters/testRecords';
import { chatService } from '../../../server/chatService/chatService';
import '../joinRealtime';
import { loadDeletedRooms, restoreDeletedRoomAsync } from './deletedRoomThunks';

/**
 * These tests use the app's real store, which keeps its state from one test to the next. This is
 * why `beforeEach` resets it and signs in again.
 */
const { dispatch, getState } = store;
const list = () => getState().deletedRooms;
const service = (name: keyof typeof chatService) => vi.spyOn(chatService, name) as unknown as ReturnType<typeof vi.fn>;

/** IDs of the deleted rooms on the server, which returns them in pages of 25. */
let rooms: number[] = [];
const payload = (id: number) => ({ id, name: `Room ${id}`, room_type: 'group' });
const row = (id: number) => toDeletedRoomRow(payload(id)) as never;
/**
 * The page numbers of the list requests in the order they were sent. They show which pages were
 * loaded twice or not at all.
 */
const pagesRead = () => vi.mocked(chatService.listDeletedRooms).mock.calls.map(([, options]) => options?.page);

beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // 70 rooms make two full pages and a last one of 20.
  rooms = Array.from({ length: 70 }, (_, at) => at + 1);
  vi.spyOn(notifications, 'show').mockReturnValue('toast');
  service('getSettings').mockResolvedValue({ admin: true });
  service('getRoom').mockImplementation(async (_token, id) => chatPayload({ id }));
  // Each page is cut from `rooms` at the time of the request. So when a test removes rooms, the
  // following ones move up, as they do on a real server.
  service('listDeletedRooms').mockImplementation(async (_token, { page }) => ({
    deleted_rooms: rooms.slice((page - 1) * 25, page * 25).map(payload),
    has_more: rooms.length > page * 25,
    page,
    scope: 'own',
  }));
});

it('lists all remaining deleted rooms, even if some are restored before the next page is loaded', async () => {
  await dispatch(loadDeletedRooms());
  await dispatch(loadDeletedRooms({ more: true }));
  for (const id of [1, 2, 3]) {
    rooms = rooms.filter((each) => each !== id);
    // The event reaches the list through the handlers that importing `joinRealtime` has
    // registered. Each one removes a row and raises `removedSincePage` by 1.
    await dispatch(announce('roomRestored', { roomId: id }));
  }
  // After two pages and three restored rooms, 50 - 3 = 47 rooms are listed, so `nextPage` returns
  // floor(47 / 25) + 1 = 2. Page 2 now has rooms 29 to 53, of which only 51 to 53 are new. Because
  // this page was loaded before, the thunk goes on to page 3 by itself.
  await dispatch(loadDeletedRooms({ more: true }));
  expect(pagesRead()).toEqual([1, 2, 2, 3]);
  expect(list().rows.map(({ id }) => id)).toEqual(rooms);
  // Page 3 was the last one, so `hasMore` is false and the thunk returns without a request.
  await dispatch(loadDeletedRooms({ more: true }));
  expect(pagesRead()).toHaveLength(4);
});

it('only for older servers, sends an extra request to find out whether the list has the deleted rooms of the whole company', async () => {
  await dispatch(loadDeletedRooms());
  // The scope `own` in the response already answers the question, so the settings aren't
  // requested.
  expect([list().admin, vi.mocked(chatService.getSettings).mock.calls]).toEqual([false, []]);
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // Without a scope, `admin` stays null after the reset and the settings have to be loaded. A
  // window of 0 days is ignored, so `restoreWindowDays` stays null.
  service('listDeletedRooms').mockResolvedValue({ deleted_rooms: [], restore_window_days: 0 });
  await dispatch(loadDeletedRooms());
  // The load doesn't wait for the settings, so their answer may arrive after it has ended.
  await vi.waitFor(() => expect(list().admin).toBe(true));
  await dispatch(loadDeletedRooms());
  expect([vi.mocked(chatService.getSettings).mock.calls.length, list().restoreWindowDays]).toEqual([1, null]);
});

it('restores only one deleted room at a time, and adds the room to the chat list', async () => {
  await dispatch(loadDeletedRooms());
  const restore = service('restoreDeletedRoom').mockResolvedValue({ restored: true });
  // The first call sets `restoringId` before it waits for anything. The second call finds it set
  // and returns without a request.
  await Promise.all([dispatch(restoreDeletedRoomAsync(row(1))), dispatch(restoreDeletedRoomAsync(row(2)))]);
  expect(restore.mock.calls).toEqual([['t', 1]]);
  expect(list()).toMatchObject({ restoringId: null, error: null, rows: { length: 24 } });
  expect(getState().chats.chatIdsByRoom.get(1)).toHaveLength(1);
  expect(notifications.show).toHaveBeenCalledTimes(1);
});

it('treats a room as restored if the server has restored it but the response was lost', async () => {
  await dispatch(loadDeletedRooms());
  // The restore request fails without an answer, but `getRoom` still finds the room. That counts
  // as proof that it was restored.
  service('restoreDeletedRoom').mockRejectedValue(new TypeError('Failed to fetch'));
  await dispatch(restoreDeletedRoomAsync(row(1)));
  expect(list()).toMatchObject({ error: null, rows: { length: 24 } });
});

/**
 * Returns a function, so that the promise is rejected only when the service is called and not
 * while the table of cases is built.
 */
const refused = (code: string) => () => Promise.reject({ error: { code, message: 'No longer.' } });

it.each([
  ['the time has passed', refused('restore_window_passed'), 25, 'No longer.', [1, 1]],
  ['the room no longer exists', refused('room_not_found'), 24, 'No longer.', [1]],
  ['the server refuses', refused('forbidden'), 25, 'No longer.', [1]],
  [
    'the server responds that it was not restored',
    async () => ({ restored: false }),
    25,
    'Something went wrong :(',
    [1],
  ],
  ['the response is empty', async () => undefined, 25, 'Something went wrong :(', [1]],
])('shows why a room could not be restored: %s', async (_why, respond, left, error, pages) => {
  await dispatch(loadDeletedRooms());
  // The room can't be found either. Otherwise the empty response could be taken for a lost one and
  // the room for a restored one.
  service('getRoom').mockRejectedValue({ status: 404 });
  service('restoreDeletedRoom').mockImplementation(respond);
  await dispatch(restoreDeletedRoomAsync(row(1)));
  // When the time has passed, the first page is loaded a second time, and the error must still be
  // there afterwards. Only `room_not_found` removes the row, which leaves 24 of 25.
  expect([list().rows.length, list().error, list().restoringId, pagesRead()]).toEqual([left, error, null, pages]);
});
