// @vitest-environment jsdom
import { notifications } from '@mantine/notifications';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import '../../chats/lifecycle/ChatsActions';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { addSelectedUser } from '../../modals/addMembersModal';
import { addTeams, type Team, updateTeamData } from '../../people/teams/teamDataSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { transactions } from '../../server/transactions';
import { openConvertToChannel } from '../changeChannel';
import { addAddressAsync, initAddMembersModal, submitAddMembers } from './addMembers';
import { searchUserAsync } from './searchUserAsync';

/**
 * The tests run against the application's shared store, so each one depends on the reset in
 * beforeEach.
 */
const { dispatch, getState } = store;
const dialog = () => getState().modals.addMembersModal;
const users = (...ids: number[]) => ({
  users: ids.map((id) => ({ id, full_name: `P${id}`, email: `p${id}@a.example` })),
});
const add = () => vi.mocked(chatService.addMembers);

// The old session and state are cleared before user 7 signs in, because the reset would otherwise
// undo the sign-in. Each test then starts with the dialog open for room 5 and a server that
// accepts new members.
beforeEach(() => {
  localStorage.clear();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(
    authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'a.example' }),
  );
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
  vi.spyOn(notifications, 'show').mockReturnValue('');
  dispatch(initAddMembersModal(5));
  vi.spyOn(chatService, 'addMembers').mockResolvedValue(undefined as never);
});

test('the search for new members shows only the newest results, and never the signed-in user', async () => {
  // Keeps the first response open, so that the test can deliver it after the second one.
  let respondToFirst = (_response: unknown) => {};
  const first = new Promise((resolve) => {
    respondToFirst = resolve;
  });
  vi.spyOn(transactions, 'getRequest')
    .mockReturnValueOnce(first as never)
    .mockResolvedValueOnce(users(2, 7) as never);
  const searches = [dispatch(searchUserAsync('an')), dispatch(searchUserAsync('ann'))];
  await searches[1];
  // The older search is answered last. Its people 1 and 3 must not replace the newer result, in
  // which 7 is the signed-in user, so only 2 remains.
  respondToFirst(users(1, 3));
  await Promise.all(searches);
  expect(dialog()).toMatchObject({ searchResults: [{ id: 2 }], searchingStatus: 'found', inProgress: false });
});

test('replaces a typed email address by the colleague to whom it belongs, and reports unknown addresses', async () => {
  vi.spyOn(transactions, 'getRequest').mockImplementation(async () => users(2) as never);
  // The typed address differs from the colleague's in its capital letter and must still match.
  await dispatch(addAddressAsync('P2@a.example'));
  expect([...dialog().selectedUsers.keys()]).toEqual([2]);
  dispatch(initAddMembersModal(5));
  // The mock still answers with person 2, whose address is a different one, so the entry stays an
  // address. With no person to add, submitting only shows a toast and leaves the dialog open.
  await dispatch(addAddressAsync('stranger@b.example'));
  dispatch(submitAddMembers());
  expect(add()).not.toHaveBeenCalled();
  expect(dialog().isOpenAddmembersModal).toBe(true);
  const [[toast]] = vi.mocked(notifications.show).mock.calls as [[{ message: string }]];
  expect(toast.message).toContain('stranger@b.example');
});

test('adds people only when all typed email addresses have been looked up', async () => {
  let respond = (_response: unknown) => {};
  vi.spyOn(transactions, 'getRequest').mockReturnValue(
    new Promise((resolve) => {
      respond = resolve;
    }) as never,
  );
  const lookup = dispatch(addAddressAsync('p2@a.example'));
  dispatch(addSelectedUser({ id: 3, isGroup: false }));
  // Both clicks come while the lookup is pending. The second must not queue another submission, so
  // exactly one request is expected in the end.
  for (let clicks = 2; clicks > 0; clicks -= 1) dispatch(submitAddMembers());
  expect(add()).not.toHaveBeenCalled();
  respond(users(2));
  await lookup;
  // Person 3 comes first although the address was typed earlier: the address is removed after the
  // lookup, and person 2 is added at the end of the selection.
  await vi.waitFor(() => expect(add().mock.calls).toEqual([['t', 5, { userIds: [3, 2] }]]));
});

/**
 * Selects 3 and 2 and submits them, with an optional refusal from the server. The dialog must
 * already be closed right after the dispatch, before any response is handled.
 */
function submitTwoPeople(refusal?: object): void {
  if (refusal) add().mockRejectedValueOnce(refusal);
  for (const id of [3, 2]) dispatch(addSelectedUser({ id, isGroup: false }));
  dispatch(submitAddMembers());
  expect(dialog().isOpenAddmembersModal).toBe(false);
  expect(add()).toHaveBeenCalledWith('t', 5, { userIds: [3, 2] });
}

test('when a group is full, offers to convert it to a channel with the new people', async () => {
  // The ids in the refusal are the ones handed to the conversion.
  submitTwoPeople({ error: { code: 'group_full', message: 'Full.' }, user_ids: [3, 2] });
  await vi.waitFor(() =>
    expect(getState().channels.convert).toMatchObject({ roomId: 5, userIds: [3, 2], reason: 'Full.' }),
  );
  expect(dialog().isOpenAddmembersModal).toBe(false);
});

test('when the server rejects the people, opens the dialog again with the same people and the reason', async () => {
  submitTwoPeople({ error: { code: 'user_inactive', message: 'P3 has left.' } });
  await vi.waitFor(() => expect(dialog().isOpenAddmembersModal).toBe(true));
  expect(dialog()).toMatchObject({ teamIdAddMembersModal: 5, error: 'P3 has left.' });
  // The order is checked too: the restored selection is the one that was submitted.
  expect([...dialog().selectedUsers.keys()]).toEqual([3, 2]);
});

test('opening the dialog again cancels an "Add" that is still waiting for an email address to be looked up', async () => {
  let respond = (_response: unknown) => {};
  const slow = new Promise((resolve) => {
    respond = resolve;
  });
  vi.spyOn(transactions, 'getRequest').mockReturnValue(slow as never);
  const lookup = dispatch(addAddressAsync('p2@a.example'));
  dispatch(submitAddMembers());
  // Opening the dialog changes the counter that the waiting "Add" remembered, so it no longer
  // submits. It also clears the selection, so the late lookup finds no address to replace and
  // person 2 isn't selected.
  dispatch(initAddMembersModal(5));
  dispatch(addSelectedUser({ id: 4, isGroup: false }));
  respond(users(2));
  await lookup;
  // Lets the remaining promise callbacks run first. Without this pause, the check that nothing was
  // sent could pass too early.
  await new Promise((resolve) => setTimeout(resolve, 0));
  expect(add()).not.toHaveBeenCalled();
  expect([...dialog().selectedUsers.keys()]).toEqual([4]);
});

test('when a group is full, shows an error instead of the offer to convert it if the user is already converting another group', async () => {
  // Room 9 is being converted already, and that state must stay untouched when room 5 turns out to
  // be full.
  dispatch(openConvertToChannel({ roomId: 9 }));
  submitTwoPeople({ error: { code: 'group_full', message: 'Full.' }, user_ids: [3, 2] });
  await vi.waitFor(() => expect(dialog()).toMatchObject({ isOpenAddmembersModal: true, error: 'Full.' }));
  expect(getState().channels.convert).toMatchObject({ roomId: 9, userIds: [] });
});

test('shows no error when the people were added but the response was lost', async () => {
  const look = vi.spyOn(chatService, 'listMembers');
  // Members come in two forms, with the id directly on the record or inside a user object. Both 3
  // and 2 are found, so the failed request counts as a success.
  look.mockResolvedValue([{ user_id: 3 }, { user: { id: 2 } }, { user_id: 7 }] as never);
  submitTwoPeople({ status: 502 });
  await vi.waitFor(() => expect(look).toHaveBeenCalledWith('t', 5));
  // Gives a wrongly reported error time to reopen the dialog before the check.
  await new Promise((resolve) => setTimeout(resolve, 0));
  expect(dialog().isOpenAddmembersModal).toBe(false);
});

test('counts the new members only once if the room is reloaded before the server has responded', async () => {
  const memberCount = () => getState().teamData.teamById.get(5)?.memberCount;
  dispatch(addTeams({ teams: { 5: { id: 5, memberCount: 4 } as Team } }));
  submitTwoPeople();
  // The first round must be counted before the second starts: 4 members and 2 new ones make 6.
  await vi.waitFor(() => expect(memberCount()).toBe(6));
  dispatch(initAddMembersModal(5));
  submitTwoPeople();
  // Stands for a reload during the second request, whose number already includes the new people.
  // Adding 2 to the current number once more would give 10.
  dispatch(updateTeamData({ id: 5, memberCount: 8 }));
  await new Promise((resolve) => setTimeout(resolve, 0));
  expect(memberCount()).toBe(8);
});
