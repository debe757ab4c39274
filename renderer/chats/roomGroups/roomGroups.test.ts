// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { addChats } from '../lifecycle/chatUpdates';
import {
  openCreateRoomGroupDialog,
  openDeleteRoomGroupDialog,
  openRenameRoomGroupDialog,
  saveRoomGroupDialogAsync,
} from './roomGroupDialogThunks';
import { roomGroupsActions, selectRoomGroups } from './roomGroupsSlice';
import { assignRoomGroupAsync, loadRoomGroups, moveRoomGroup, setRoomGroupCollapsed } from './roomGroupThunks';

/**
 * The tests share this store, so `beforeEach` has to reset it.
 */
const { dispatch, getState } = store;
/**
 * The names in the order of the list, so that an expectation covers both the content and the
 * order.
 */
const groups = () => selectRoomGroups(getState()).map(({ name }) => name);
/**
 * Looks at the first group, which is "Work" with ID 1 unless a test changes the list.
 */
const collapsed = () => selectRoomGroups(getState())[0]?.collapsed;
const groupOf = (chatId: string) => getState().chats.byId.get(chatId)?.roomGroupId;
const dialog = () => getState().roomGroups.dialog;
/**
 * The server's answer when it rejects a change. Its message is the text that the dialog is
 * expected to show.
 */
const refusal = { status: 422, error: { code: 'no', message: 'Not now.' } };

/** Returns a promise, and functions with which the test resolves or rejects the promise. */
function later<Result>() {
  // Both functions are replaced at once, because the `Promise` constructor runs its callback
  // synchronously. The return statement below therefore already gets the real ones.
  let give = (_result: Result) => {};
  let refuse = () => {};
  const promise = new Promise<Result>((resolve, reject) => {
    give = resolve;
    refuse = () => reject(refusal);
  });
  // `Promise<never>` fits the return type of whichever service method is mocked.
  return { promise: promise as Promise<never>, give: (result: unknown) => give(result as Result), refuse };
}

beforeEach(() => {
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  const two = [5, 6].map((room) => aChat({ id: `G${room}`, teamId: room }));
  dispatch(addChats(Object.fromEntries(two.map((chat) => [chat.id, chat]))));
  // The IDs follow the order: Work is 1, Fun is 2 and Old is 3.
  const loaded = ['Work', 'Fun', 'Old'].map((name, at) => ({ id: at + 1, name, collapsed: false }));
  dispatch(roomGroupsActions.roomGroupsLoaded(loaded));
  // Removes the spies of the previous test before the next test sets its own.
  vi.restoreAllMocks();
});

it("loads the user's groups, and puts the chats into them", async () => {
  // Group 9 isn't in the response below, so G6 has to end up without a group.
  dispatch(addChats({ G6: { ...aChat({ id: 'G6', teamId: 6 }), roomGroupId: 9 } }));
  // Covers an ID sent as text, an invalid ID of 0, and a group without a name or rooms.
  const response = { room_groups: [{ id: '4', name: 'New', room_ids: [5] }, { id: 0 }, { id: 8, collapsed: 1 }] };
  vi.spyOn(chatService, 'listRoomGroups').mockResolvedValue(response as never);
  await dispatch(loadRoomGroups());
  expect(selectRoomGroups(getState())).toEqual([
    { id: 4, name: 'New', collapsed: false },
    { id: 8, name: '', collapsed: true },
  ]);
  expect([groupOf('G5'), groupOf('G6')]).toEqual([4, null]);
});

it('loads the groups again after a failed request, and after the user has changed a group during the request', async () => {
  // Has to come before the first load, whose failure starts the timer for the next one.
  vi.useFakeTimers();
  const response = later();
  const saved = later();
  vi.spyOn(chatService, 'updateRoomGroup').mockReturnValue(saved.promise);
  vi.spyOn(chatService, 'listRoomGroups')
    .mockRejectedValueOnce({ status: 503 })
    .mockReturnValueOnce(response.promise)
    .mockResolvedValue({
      room_groups: [
        { id: 1, name: 'Work' },
        { id: 4, name: 'New' },
      ],
    } as never);
  await dispatch(loadRoomGroups());
  // Lets the first retry start. It gets the pending response.
  await vi.advanceTimersByTimeAsync(1000);
  // Begins after the second list was requested, which makes that list outdated.
  const folding = dispatch(setRoomGroupCollapsed(1, true));
  // If this empty list were accepted, the groups would disappear.
  response.give({ room_groups: [] });
  saved.give({});
  await folding;
  // Lets the next retry run, which gets the list with "Work" and "New".
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  expect(groups()).toEqual(['Work', 'New']);
});

it('ignores a list of groups that was requested before the user moved a group', async () => {
  const response = later();
  const saved = later();
  vi.spyOn(chatService, 'listRoomGroups').mockReturnValue(response.promise);
  vi.spyOn(chatService, 'updateRoomGroup').mockReturnValue(saved.promise);
  // The order of these two calls matters: the list is requested first, and the move begins while
  // the request is running.
  const reading = dispatch(loadRoomGroups());
  const moving = dispatch(moveRoomGroup(1, 'down'));
  response.give({ room_groups: [] });
  await reading;
  // The empty list has arrived by now but was dropped, and the move is still shown although it
  // isn't saved yet.
  expect(groups()).toEqual(['Fun', 'Work', 'Old']);
  saved.give({});
  await moving;
  await dispatch(loadRoomGroups());
  // The same empty list is accepted now, because no change was running or began during this load.
  expect(groups()).toEqual([]);
});

it('moves a group at once, and moves it back when the server refuses', async () => {
  const update = vi.spyOn(chatService, 'updateRoomGroup').mockRejectedValue(refusal);
  // Group 1 is already first and group 3 already last, so neither move leads to a request.
  await dispatch(moveRoomGroup(1, 'up'));
  await dispatch(moveRoomGroup(3, 'down'));
  expect(update).not.toHaveBeenCalled();
  const moving = dispatch(moveRoomGroup(3, 'up'));
  // Checked before the request has ended, to show that the store changes without waiting for the
  // server.
  expect(groups()).toEqual(['Work', 'Old', 'Fun']);
  await moving;
  expect(groups()).toEqual(['Work', 'Fun', 'Old']);
  expect(update).toHaveBeenCalledWith('t', 3, { position: 1 });
});

it('if the server is down, undoes the move of a group, and shows an error in the dialog for a new group', async () => {
  KV.isServerDown = true;
  await dispatch(moveRoomGroup(1, 'down'));
  dispatch(openCreateRoomGroupDialog());
  await dispatch(saveRoomGroupDialogAsync('New'));
  // Reset before the expectation, so that a failure of this test doesn't affect the next ones.
  KV.isServerDown = false;
  expect([groups(), dialog()?.error]).toEqual([['Work', 'Fun', 'Old'], 'Something went wrong :(']);
});

it("a failed change to a group doesn't undo a later change to the same group", async () => {
  const first = later();
  vi.spyOn(chatService, 'updateRoomGroup')
    .mockReturnValueOnce(first.promise)
    .mockResolvedValue({} as never);
  const folding = dispatch(setRoomGroupCollapsed(1, true));
  // This later change is saved while the first request is still pending.
  await dispatch(setRoomGroupCollapsed(1, false));
  first.refuse();
  await folding;
  // The first change had set `collapsed` to true. The store now contains false, so the failure has
  // nothing to undo.
  expect(collapsed()).toBe(false);
});

it('shows the groups as they are on the server after it has refused two changes at once', async () => {
  const room_groups = ['Work', 'Fun', 'Old'].map((name, at) => ({ id: at + 1, name, collapsed: false }));
  vi.spyOn(chatService, 'listRoomGroups').mockResolvedValue({ room_groups } as never);
  vi.spyOn(chatService, 'updateRoomGroup').mockRejectedValue(refusal);
  vi.spyOn(chatService, 'setRoomGroup').mockRejectedValue(refusal);
  // The second call starts from the unsaved result of the first, so undoing it alone would leave
  // the group collapsed.
  await Promise.all([true, false].map((isCollapsed) => dispatch(setRoomGroupCollapsed(1, isCollapsed))));
  // Moves "Work" from 0 to 1 and then to 2. Undoing the second move brings it back to 1, and the
  // loaded list puts it at 0 again.
  await Promise.all([1, 2].map(() => dispatch(moveRoomGroup(1, 'down'))));
  await Promise.all([1, 2].map((groupId) => dispatch(assignRoomGroupAsync('G5', groupId))));
  // Waits, because the thunks start loading the groups but don't wait for the end of it.
  await vi.waitFor(() => expect([groups(), collapsed(), groupOf('G5')]).toEqual([['Work', 'Fun', 'Old'], false, null]));
});

it('puts a chat into a group, and keeps it there when the server refuses to remove it', async () => {
  const assign = vi.spyOn(chatService, 'setRoomGroup').mockResolvedValue(undefined);
  // G5 isn't in a group yet, so there is nothing to remove and no request is sent.
  await dispatch(assignRoomGroupAsync('G5', null));
  expect(assign).not.toHaveBeenCalled();
  await dispatch(assignRoomGroupAsync('G5', 2));
  // The server gets the room ID 5, not the chat ID "G5".
  expect([groupOf('G5'), assign.mock.lastCall]).toEqual([2, ['t', 5, 2]]);
  assign.mockRejectedValue(refusal);
  await dispatch(assignRoomGroupAsync('G5', null));
  expect(groupOf('G5')).toBe(2);
});

it("moves a chat into a group that was created for it, and loads all groups if the response doesn't contain the new group", async () => {
  vi.spyOn(chatService, 'setRoomGroup').mockResolvedValue(undefined);
  const create = vi.spyOn(chatService, 'createRoomGroup');
  create.mockResolvedValueOnce({ room_group: { id: 4, name: 'New' } } as never).mockResolvedValueOnce({} as never);
  dispatch(openCreateRoomGroupDialog('G5'));
  // A name of spaces is empty after trimming. The dialog stays open, so the next save can use it.
  await dispatch(saveRoomGroupDialogAsync('  '));
  expect(create).not.toHaveBeenCalled();
  await dispatch(saveRoomGroupDialogAsync(' New '));
  // The name is sent without the spaces around it, and G5 is in the new group 4.
  expect([create.mock.lastCall, groupOf('G5'), dialog()]).toEqual([['t', 'New'], 4, null]);

  const list = vi
    .spyOn(chatService, 'listRoomGroups')
    .mockResolvedValue({ room_groups: [{ id: 5, name: 'B' }] } as never);
  dispatch(openCreateRoomGroupDialog());
  await dispatch(saveRoomGroupDialogAsync('B'));
  // The reply `{}` contains no group, so the list is loaded once. It replaces the earlier groups,
  // which leaves "B" alone.
  expect([list.mock.calls.length, groups()]).toEqual([1, ['B']]);
});

it('keeps the dialog open when the server refuses a new group name, and keeps the chats when their group is deleted', async () => {
  vi.spyOn(chatService, 'updateRoomGroup').mockRejectedValueOnce(refusal);
  dispatch(openRenameRoomGroupDialog(1));
  await dispatch(saveRoomGroupDialogAsync('Job'));
  // The name is still "Work", because a rename changes the store after the server has accepted it.
  expect([dialog(), groups()[0]]).toEqual([{ mode: 'rename', groupId: 1, saving: false, error: 'Not now.' }, 'Work']);

  vi.spyOn(chatService, 'setRoomGroup').mockResolvedValue(undefined);
  vi.spyOn(chatService, 'deleteRoomGroup').mockResolvedValue(undefined);
  await dispatch(assignRoomGroupAsync('G5', 1));
  dispatch(openDeleteRoomGroupDialog(1));
  // A deletion is saved although the text is empty.
  await dispatch(saveRoomGroupDialogAsync(''));
  expect([groups(), groupOf('G5'), dialog()]).toEqual([['Fun', 'Old'], null, null]);
});

it('if the response to creating or moving a group is lost, loads the groups again', async () => {
  const lost = { status: 502 };
  vi.spyOn(chatService, 'updateRoomGroup').mockRejectedValue(lost);
  const list = vi.spyOn(chatService, 'listRoomGroups');
  list.mockResolvedValue({ room_groups: [{ id: 2, name: 'Fun' }] } as never);
  // A move isn't repeated after a lost response. The loaded list shows what the server has.
  await dispatch(moveRoomGroup(2, 'up'));
  await vi.waitFor(() => expect(groups()).toEqual(['Fun']));

  const create = vi.spyOn(chatService, 'createRoomGroup').mockRejectedValue(lost);
  list.mockResolvedValue({ room_groups: [{ id: 9, name: 'New' }] } as never);
  dispatch(openCreateRoomGroupDialog());
  await dispatch(saveRoomGroupDialogAsync('New'));
  // The new group was found in the list as ID 9, so the creation wasn't sent a second time.
  expect([groups(), dialog(), create.mock.calls.length]).toEqual([['Fun', 'New'], null, 1]);
});

it('repeats the request to rename or delete a group if the response was lost', async () => {
  vi.useFakeTimers();
  const lost = { status: 502 };
  const save = async (text: string) => {
    const saving = dispatch(saveRoomGroupDialogAsync(text));
    // The repeated request waits for a timer. Awaiting `saving` before moving the fake clock would
    // block the test.
    await vi.advanceTimersByTimeAsync(1000);
    await saving;
  };
  vi.spyOn(chatService, 'updateRoomGroup')
    .mockRejectedValueOnce(lost)
    .mockResolvedValue({} as never);
  dispatch(openRenameRoomGroupDialog(1));
  await save('Job');
  const gone = { status: 404, error: { code: 'room_group_not_found', message: 'Gone.' } };
  // The repeated deletion finds no group any more, which counts as success because the first
  // request may have deleted it.
  vi.spyOn(chatService, 'deleteRoomGroup').mockRejectedValueOnce(lost).mockRejectedValue(gone);
  dispatch(openDeleteRoomGroupDialog(2));
  await save('');
  vi.useRealTimers();
  // The reply to the repeated rename contains no name, so "Job" comes from the typed text.
  expect([groups(), dialog()]).toEqual([['Job', 'Old'], null]);
});
