// @vitest-environment jsdom
import { act, createElement } from 'react';
import { beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import '../../chats/lifecycle/ChatsActions';
import { addChats, setOpenedList, updateChat } from '../../chats/lifecycle/chatUpdates';
import { addMessages } from '../../conversation/store/messageUpdates';
import { selectNotice } from '../../foundation/dialogs/confirmDialogSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { toggleTeamInfoPanel } from '../../navigation/panelThunks';
import { addTeams, type Team } from '../../people/teams/teamDataSlice';
import type { Attachment } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import {
  applyMemberRoleChange,
  makeAdminAsync,
  removeMemberAsync,
  removeMemberFromRosterLocal,
} from './changeRoomMembers';
import { getFilesListAsync } from './loadRoomFiles';
import { getMembersListAsync, refreshTeamInfoMembers } from './loadRoomMembers';
import { memberMenuOffer } from './memberMenuOffer';
import { TeamInfoPanelContainer } from './TeamInfoPanelContainer';
import { setTeamInfoTeamId, setTypeOfInfoPanel } from './teamInfoSlice';

// Failed requests dispatch this plain action instead of running the real error handling.
vi.mock('../../server/handleCommonErr', () => ({ handleCommonErr: () => ({ type: 'told' }) }));

let list: MockInstance<typeof chatService.listMembers>;
let files: MockInstance<typeof chatService.listFiles>;
let update: MockInstance<typeof chatService.updateMember>;
let remove: MockInstance<typeof chatService.removeMember>;
/**
 * Reads the state anew on each call, so the assertions see the state after the latest dispatch.
 */
const shown = () => store.getState().teamInfo;
const roles = () => shown().members.list.map(({ id, userRole }) => [id, userRole]);
const memberCount = () => store.getState().teamData.teamById.get(5)?.memberCount;
/**
 * The membership ID differs from the user ID, for example 102 for person 2, so a test notices if
 * the two are mixed up.
 */
const member = (id: number, role = 'member') => ({ id: id + 100, role, user: { id, name: `Person ${id}` } });
const show = (roomId: number) => store.dispatch(setTeamInfoTeamId(roomId, true, null));

/** Returns a promise and the function that resolves it. */
function later<Result>() {
  // The promise constructor runs its callback at once, so `respond` is already the real resolver
  // when it is returned.
  let respond = (_value: Result) => {};
  const promise = new Promise<Result>((resolve) => {
    respond = resolve;
  });
  return { promise, respond };
}

beforeEach(() => {
  endSession();
  list = vi.spyOn(chatService, 'listMembers');
  files = vi.spyOn(chatService, 'listFiles');
  update = vi.spyOn(chatService, 'updateMember').mockResolvedValue(undefined as never);
  remove = vi.spyOn(chatService, 'removeMember').mockResolvedValue(undefined as never);
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
  // Person 1 is the creator and is therefore listed as C, whatever role the server sends. The
  // count of 9 matches no list used below, so it shows whether a response has overwritten it.
  store.dispatch(addTeams({ teams: { 5: { id: 5, creatorId: 1, memberCount: 9 } as Team } }));
  // `refreshTeamInfoMembers` loads nothing unless the panel is open and shows members.
  store.dispatch(toggleTeamInfoPanel(true, 'members'));
  store.dispatch(setTypeOfInfoPanel('members'));
  // Selecting a room keeps the panel type but empties both lists, so no members remain from the
  // previous test.
  show(5);
});

it('shows the members of the open room, even if the response for another room arrives later', async () => {
  const [first, second] = [later<never>(), later<never>()];
  list.mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise);
  const old = store.dispatch(getMembersListAsync());
  // The first request belongs to room 5. From here on the panel shows room 6, so that response has
  // become irrelevant.
  show(6);
  const current = store.dispatch(getMembersListAsync());
  second.respond([member(2)] as never);
  await current;
  // Room 5 answers last. Without the check of the shown room, persons 1 and 3 would replace person
  // 2.
  first.respond([member(1), member(3)] as never);
  await old;
  expect(roles()).toEqual([[2, 'B']]);
  expect(shown().members).toMatchObject({ count: 1, onProgress: false });
  // The dropped response must not update the data of room 5 either, so its count is still 9.
  expect(memberCount()).toBe(9);
});

it('when members change several times during a request, loads the list only once more', async () => {
  const first = later<never>();
  list.mockReturnValueOnce(first.promise).mockResolvedValue([member(1), member(2, 'admin'), { id: 9 }] as never);
  const reading = store.dispatch(getMembersListAsync());
  // Both calls concern the shown room, one with a number and one with text, and they share a
  // single repeat of the running request. The call for room 6 is ignored.
  store.dispatch(refreshTeamInfoMembers(5));
  store.dispatch(refreshTeamInfoMembers('5'));
  store.dispatch(refreshTeamInfoMembers(6));
  first.respond([] as never);
  await reading;
  // One call for the original request and one for the repeat, although two refreshes were asked
  // for.
  expect(list).toHaveBeenCalledTimes(2);
  // C is the creator of the room, and G is an admin. The third membership has no user, so it is ignored.
  expect(roles()).toEqual([
    [1, 'C'],
    [2, 'G'],
  ]);
  // The count comes from the converted entries, so it is 2 and not 3, the number of memberships
  // received.
  expect(memberCount()).toBe(2);
});

it('does not list a member who was removed while the list was loading', async () => {
  const first = later<never>();
  list.mockResolvedValueOnce([member(1), member(2)] as never);
  await store.dispatch(getMembersListAsync());
  // The first answer is held back until the removal has happened, and the second one is for the
  // request that follows it.
  list.mockReturnValueOnce(first.promise).mockResolvedValueOnce([member(1)] as never);
  const reading = store.dispatch(getMembersListAsync());
  store.dispatch(removeMemberFromRosterLocal(2));
  // This response was prepared before the removal and still contains person 2. The list must end
  // up with the later response, which has person 1 alone.
  first.respond([member(1), member(2)] as never);
  await reading;
  expect(roles()).toEqual([[1, 'C']]);
});

it('shows a member’s new role or removal only after the server has confirmed it', async () => {
  // Every load in this test gets the same three people, so the changes checked below can't come
  // from a new response.
  list.mockResolvedValue([member(1), member(2), member(3)] as never);
  await store.dispatch(getMembersListAsync());
  const change = store.dispatch(makeAdminAsync(2, 5));
  // Returns the IDs of the members that are marked as waiting for the server.
  const changing = () => shown().members.list.flatMap(({ id, isChanging }) => (isChanging ? [id] : []));
  // Checked before the request is awaited, because the mark has to appear as soon as the change
  // starts.
  expect(changing()).toEqual([2]);
  await change;
  // The server is given the membership ID 102, not the user ID 2.
  expect(update).toHaveBeenCalledWith('token', 5, 102, { role: 'admin' });
  // Repeats the confirmed change as a push event would, with the ID as text. It must leave person
  // 2 as G.
  store.dispatch(applyMemberRoleChange('2', 'admin'));
  // Person 1 is the creator, whose role the reducer never changes, so this has no effect.
  store.dispatch(applyMemberRoleChange(1, 'member'));
  expect(roles()).toEqual([
    [1, 'C'],
    [2, 'G'],
    [3, 'B'],
  ]);
  // The first removal is refused. Person 3 must stay in the list, and the mark must be cleared so
  // that the removal can be tried again.
  remove.mockRejectedValueOnce({ error: 'no' });
  await store.dispatch(removeMemberAsync(3));
  expect([shown().members.count, changing()]).toEqual([3, []]);
  await store.dispatch(removeMemberAsync(3));
  // Simulates the push event about the same removal. It arrives later and must not be counted again.
  store.dispatch(removeMemberFromRosterLocal(3));
  expect(shown().members.count).toBe(2);
  expect(memberCount()).toBe(2);
  // Person 99 is not in the list, so no request is sent. The two calls counted below are the
  // refused and the successful removal of person 3.
  await store.dispatch(removeMemberAsync(99));
  expect(remove).toHaveBeenCalledTimes(2);
});

it('an admin who removes themselves from the list of members leaves the room', async () => {
  const leave = vi.spyOn(chatService, 'deleteRoom').mockResolvedValue(undefined as never);
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
  store.dispatch(setOpenedList(['G5']));
  // 7 is the signed-in user. The members have not been loaded here, so leaving must work without
  // an entry in the list, unlike the removal of person 99 above.
  await store.dispatch(removeMemberAsync(7));
  expect(leave).toHaveBeenCalledWith('token', 5, undefined);
  // Leaving also takes the room's chat out of the open chats.
  expect(store.getState().chats.openChatIds).toEqual([]);
});

it('shows no error if a member was removed but the server’s response was lost', async () => {
  list.mockResolvedValueOnce([member(1), member(2)] as never).mockResolvedValue([member(1)] as never);
  await store.dispatch(getMembersListAsync());
  // Status 502 leaves open whether the server has carried out the removal. The list loaded
  // afterwards no longer contains person 2, which settles it.
  remove.mockRejectedValueOnce({ status: 502 });
  await store.dispatch(removeMemberAsync(2));
  expect([roles(), selectNotice(store.getState())]).toEqual([[[1, 'C']], null]);
});

it('loads the files of a room page by page, and retries a failed page', async () => {
  const page = (id: number, hasMore: boolean) => ({ files: [{ id }], meta: { total_count: 31, has_more: hasMore } });
  // Page 1 arrives and the first attempt at page 2 fails.
  files.mockResolvedValueOnce(page(1, true) as never).mockRejectedValueOnce({ error: 'no' });
  // Somebody has shared another file in the meantime, so the first file is now on the second page too.
  files.mockResolvedValueOnce({ ...page(2, false), files: [{ id: 1 }, { id: 2 }] } as never);
  // Four calls lead to three requests: page 1, page 2, and page 2 again. The last call stops
  // early, because the server has reported that there are no more files.
  for (const more of [false, true, true, true]) await store.dispatch(getFilesListAsync(more));
  expect(files.mock.calls.map(([, , paging]) => paging?.page)).toEqual([1, 2, 2]);
  // File 1 was received twice but is listed once. The total of 31 comes from the first page and is
  // kept.
  expect(shown().files).toMatchObject({ list: [{ id: 1 }, { id: 2 }], count: 31, stopPagination: true });
});

it('loads the files again when another one has been shared', async () => {
  files.mockResolvedValue({ files: [], meta: {} } as never);
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
  // The setup selects members, so the panel has to be switched before it is rendered, or it would
  // not load files.
  store.dispatch(setTypeOfInfoPanel('files'));
  await pageForTest()(createElement(TeamInfoPanelContainer));
  expect(files).toHaveBeenCalledTimes(1);
  const message = aMessage({ id: '5_9', serverId: 9, attachment: { id: 3 } as Attachment });
  // `act` lets React finish rendering and run its effects before the requests are counted.
  await act(async () => {
    store.dispatch(addMessages({ [message.id]: message }));
    // The file belongs to the room's chat only once the chat lists the message, so both updates
    // are needed.
    store.dispatch(updateChat({ id: 'G5', messageIds: [message.id] }));
  });
  expect(files).toHaveBeenCalledTimes(2);
});

type Question = Parameters<typeof memberMenuOffer>[0];
/**
 * By default, user 7 is an admin of a group and opens the menu of person 2, an ordinary member. A
 * question replaces whole properties, so one that sets `me` has to repeat the ID. The result holds
 * the names of the offered actions.
 */
const ask = (question: Partial<Question>) =>
  Object.entries(
    memberMenuOffer({
      me: { id: 7 },
      myRole: 'G',
      them: {},
      member: { id: 2, userRole: 'B' },
      isTeamRoom: true,
      ...question,
    }),
  ).flatMap(([name, isOffered]) => (isOffered ? [name] : []));

// Staff can make admins without being in the room, but removing somebody takes a role in it. In
// their own menu, admins can't change their role but can still remove themselves, because only the
// role actions compare the IDs.
it.each<[who: string, Partial<Question>, offered: string[]]>([
  ['an admin', {}, ['makeAdmin', 'remove']],
  ['an admin, if the member is another admin', { member: { id: 2, userRole: 'G' } }, ['removeAdmin', 'remove']],
  ['an admin, if the member has created the room', { member: { id: 2, userRole: 'C' } }, []],
  ['a user who is not an admin', { myRole: 'B' }, []],
  ['a staff user who is not in the room', { me: { id: 7, type: 'S' }, myRole: undefined }, ['makeAdmin']],
  ['an admin, if the member is restricted', { them: { type: 'B', subType: 'R' } }, ['remove']],
  [
    'a restricted admin, if the member is another admin',
    { me: { id: 7, isRestricted: true }, member: { id: 2, userRole: 'G' } },
    [],
  ],
  ['an admin who opens their own menu', { member: { id: 7, userRole: 'G' } }, ['remove']],
  ['an admin of a room that is neither a group nor a channel', { isTeamRoom: false }, []],
  ['the creator of a room that is neither a group nor a channel', { isTeamRoom: false, myRole: 'C' }, ['remove']],
])('the menu of a member shows only the allowed actions to %s', (_, question, offered) => {
  expect(ask(question)).toEqual(offered);
});
