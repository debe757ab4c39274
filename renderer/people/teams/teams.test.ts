// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import '../../app/lateBoundBundles';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, addOpenChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { clearNotice, selectNotice } from '../../foundation/dialogs/confirmDialogSlice';
import { store } from '../../foundation/store/store';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { deleteTeamAsync, leaveTeamAsync, removeTeam } from './leaveTeams';
import { getAllChatTeamDataAsync, getTeamDataAsync, removeExtraTeam } from './loadTeams';
import { addTeams, type Team } from './teamDataSlice';

const team = (id: number) => store.getState().teamData.teamById.get(id);
const openIds = () => store.getState().chats.openChatIds;

// The tests share one store, so each starts with a reset and a signed-in user 7. The open group
// chat G5 belongs to room 5, whose name 'Old' shows later whether the record was kept, reloaded or
// removed.
beforeEach(() => {
  localStorage.clear();
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, isGroupChat: true }) }));
  store.dispatch(addOpenChat('G5'));
  store.dispatch(addTeams({ teams: { 5: { id: 5, name: 'Old', isMuted: false } as Team } }));
});

it('removes a room from the app only after the server has confirmed that the user has left it', async () => {
  // Rejects only the first call. The second attempt gets its own answer below.
  const leave = vi.spyOn(chatService, 'deleteRoom').mockRejectedValueOnce({ error: 'no' });
  await store.dispatch(leaveTeamAsync('G5', 5));
  expect([openIds(), team(5)?.name]).toEqual([['G5'], 'Old']);
  leave.mockResolvedValueOnce(undefined as never);
  await store.dispatch(leaveTeamAsync('G5', 5));
  expect([openIds(), team(5)]).toEqual([[], undefined]);
});

// Each row pairs an action with the `getRoom` error that shows its success: 404 after leaving, 403
// after deleting.
it.each([
  ['leaving', leaveTeamAsync, { status: 404, error: { code: 'room_not_found' } }],
  ['deleting', deleteTeamAsync, { status: 403, error: { code: 'forbidden' } }],
])('removes the room from the app when %s has succeeded but the response was lost', async (_name, end, gone) => {
  // A 504 doesn't tell whether the server has carried out the request, so the result depends on
  // looking up the room.
  vi.spyOn(chatService, 'deleteRoom').mockRejectedValue({ status: 504, error: 'Timeout error' });
  // A 502 from the lookup proves nothing either. The chat therefore stays open and the user gets a
  // notice.
  const look = vi.spyOn(chatService, 'getRoom').mockRejectedValue({ status: 502 });
  await store.dispatch(end('G5', 5));
  expect([openIds(), selectNotice(store.getState())]).toEqual([['G5'], expect.objectContaining({ kind: 'notice' })]);
  // Removes the notice of the first attempt, so that the `null` below speaks for the second
  // attempt alone.
  store.dispatch(clearNotice());
  look.mockRejectedValue(gone);
  await store.dispatch(end('G5', 5));
  expect([openIds(), team(5), selectNotice(store.getState())]).toEqual([[], undefined, null]);
});

it('loads the groups and channels page by page, up to the last one', async () => {
  // The 45 rooms make pages of 30 and 15. Every third room, starting with 100, is a direct chat
  // and doesn't belong in the list, so the pages add 20 and 10 IDs.
  const rooms = Array.from({ length: 45 }, (_, at) => ({
    id: at + 100,
    room_type: at % 3 ? 'group' : 'direct',
    name: `R${at}`,
  }));
  const list = vi
    .spyOn(chatService, 'listRooms')
    .mockImplementation(
      async (_token, { page = 1, perPage = 30 } = {}) =>
        ({ rooms: rooms.slice((page - 1) * perPage, page * perPage) }) as never,
    );
  const ids = () => store.getState().teamData.teamIds;
  await store.dispatch(getAllChatTeamDataAsync());
  expect([ids().length, JSON.parse(localStorage.getItem('teamIds') ?? '')]).toEqual([20, ids()]);
  // Offset 30 loads the second page. Offset 60 lies past the last room and sends no request, so
  // `listRooms` has been called only twice.
  for (const offset of [30, 60]) await store.dispatch(getAllChatTeamDataAsync('', 30, offset));
  expect([ids().length, list.mock.calls.length, team(101)?.name]).toEqual([30, 2, 'R1']);
  vi.spyOn(chatService, 'getRoom').mockResolvedValue({ id: 5, room_type: 'group', name: 'New' } as never);
  await store.dispatch(getTeamDataAsync(5));
  // Room 5 now comes first. With 30 rooms already in the list, one of them has to go to keep the
  // length at 30.
  store.dispatch(removeExtraTeam());
  expect([ids().length, ids()[0]]).toEqual([30, 5]);
  // The ID is text here, although the list holds numbers. Room 101 is the first group of the first
  // page, so it leads the list again.
  store.dispatch(removeTeam('5'));
  expect(ids()[0]).toBe(101);
});

it('when the server refuses to delete a room, shows the reason and reloads the room', async () => {
  const refusal = { status: 422, error: { code: 'held', message: 'It is on legal hold.' } };
  vi.spyOn(chatService, 'deleteRoom').mockRejectedValueOnce(refusal);
  const room = { id: 5, room_type: 'group', name: 'New', member_count: 3, created_by_id: 7, is_muted: false };
  const read = vi.spyOn(chatService, 'getRoom').mockImplementation(async () => {
    // The user has muted the chat while the room was loading.
    setChatOverlay('G5', { isMuted: true });
    return room as never;
  });
  await store.dispatch(deleteTeamAsync('G5', 5));
  // The reload can still be running when the dispatch has finished, hence the wait. `isMuted` is
  // true although the response says false, because the change made during the loading must win.
  await vi.waitFor(() => expect(team(5)).toMatchObject({ name: 'New', memberCount: 3, creatorId: 7, isMuted: true }));
  expect(store.getState().modals.confirmDialog).toMatchObject({ notice: { message: 'It is on legal hold.' } });
  // The exact number of readings doesn't matter, only that the invalid ID 'x' below adds none.
  const readings = read.mock.calls.length;
  expect(readings).toBeGreaterThan(0);
  await store.dispatch(getTeamDataAsync('x'));
  expect(read).toHaveBeenCalledTimes(readings);
});
