// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import '../../app/lateBoundBundles';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { selectedSettingsChange, setSelectedConversation } from '../../modals/startChatModal';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { transactions } from '../../server/transactions';
import { addTeams, type Team } from '../teams/teamDataSlice';
import { createConversationAsync, type StartChatRequest } from './createConversationAsync';
import { editGroupAsync, renameChannelAsync } from './editGroup';
import { getRecentConversationsAsync, searchUsersAsync } from './recentConversations';
import { initgroupChatEditModal, toggleStartChatModal } from './startChatDialogs';
import { toStartChatRequest } from './toStartChatRequest';

/**
 * The tests share the app's one store, so what a test leaves there is still present in the next
 * one unless `beforeEach` clears it.
 */
const { dispatch, getState } = store;
const spies = () => ({
  get: vi.spyOn(transactions, 'getRequest'),
  post: vi.spyOn(transactions, 'postRequest'),
  put: vi.spyOn(transactions, 'putRequest'),
});
/**
 * The cast only gives the three variables their types. They are undefined until `beforeEach`
 * assigns the spies.
 */
let { get, post, put } = {} as ReturnType<typeof spies>;
const dialog = () => getState().modals.startChatModal;
/**
 * The prefix is needed because a person and a room may have the same number as their ID.
 */
const listed = () => dialog().recentConversations.map(({ id, isGroup }) => `${isGroup ? 'room' : 'person'} ${id}`);

const request = (people: number[], groups: number[] = [], addresses: string[] = []): StartChatRequest => ({
  add_member_ids: people.map(String),
  group_ids: groups.map(String),
  member_email_ids: addresses,
});

/** Mocks GET requests. The keys are parts of their paths. */
const respondToReads = (responses: Record<string, unknown>) =>
  get.mockImplementation(async (path) => {
    // The first key contained in the path wins. '/members' therefore answers for every room, while
    // '/rooms/40?' with its question mark doesn't match '/rooms/40/members'.
    const found = Object.entries(responses).find(([part]) => path.includes(part));
    // A function is called for each request, so a test can return a promise that it resolves
    // later. A path without a matching key gets undefined.
    return typeof found?.[1] === 'function' ? found[1]() : found?.[1];
  });
const readsOf = (part: string) => get.mock.calls.filter(([path]) => path.includes(part)).length;

beforeEach(() => {
  // The parentheses are required, because a statement that starts with a brace would be read as a
  // block.
  ({ get, post, put } = spies());
  get.mockResolvedValue(undefined);
  post.mockResolvedValue(undefined);
  put.mockResolvedValue({});
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  // User 7 is the signed-in user in these tests, which is why 7 is missing from the expected lists
  // of people.
  dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
  // Opening a dialog that is already open returns early, without forgetting the recent
  // conversations, so this comes after the reset.
  dispatch(toggleStartChatModal(true));
});

// The chosen people 4, 7, 2 and the room's members 3, 7, 4 are joined in this order. Without the
// user 7 and the second 4, this leaves 4, 2, 3.
it('removes duplicates and the user from the chosen people, then starts and opens the conversation', async () => {
  // Member records come in two forms, with `user_id` or with a nested `user`, and both must be
  // understood.
  respondToReads({ '/rooms/40/members': [{ user_id: 3 }, { user_id: 7 }, { user: { id: 4 } }] });
  const room = { id: 90, room_type: 'group', display_name: 'Ann, Bea', member_count: 4 };
  post.mockResolvedValue({ room, created: false });
  // Records which chat is selected at the moment of the callback. It must run before the new chat
  // G90 is selected.
  const opened = vi.fn(() => getState().navigation.selectedChatId);
  await dispatch(createConversationAsync(request([4, 7, 2], [40]), opened));
  expect(post.mock.calls[0]?.[1]).toMatchObject({ selected_user_ids: [4, 2, 3] });
  expect(opened.mock.results[0]?.value).not.toBe('G90');
  expect(getState().navigation.selectedChatId).toBe('G90');
  expect(dialog()).toMatchObject({ isProcessingSubmit: false, showStartChatModal: false });
});

it('opens a channel that is chosen alone, instead of starting a group with its members', async () => {
  // Only the room itself can be read here. A request for its members would get undefined.
  respondToReads({ '/rooms/40?': { room: { id: 40, room_type: 'channel', name: 'it-help' } } });
  await dispatch(createConversationAsync(request([], [40])));
  expect([post.mock.calls, getState().navigation.selectedChatId]).toEqual([[], 'G40']);
});

it('starts the conversation with both a person and a group if they have the same ID', async () => {
  // The third choice repeats person 8. It must neither remove the person nor list them twice, and
  // room 8 must stay a separate entry.
  for (const isGroup of [false, true, false]) dispatch(setSelectedConversation({ id: 8, isGroup }));
  expect(toStartChatRequest(dialog().selectedConversations)).toMatchObject({ add_member_ids: ['8'], group_ids: ['8'] });
});

/**
 * The message is empty, so the words shown must come from the code. The same code gives different
 * words for one chosen person and for two.
 */
const disabled = { error: { code: 'feature_disabled', message: '' } };
it.each([
  ['direct chats are disabled', request([2]), disabled, 'One-to-one chat unavailable'],
  ['groups are disabled', request([2, 3]), disabled, 'Group Chat creation has been disabled by your administrator.'],
  ['the server gives the reason', request([2]), { error: { code: 'gone', message: 'Ann has left.' } }, 'Ann has left.'],
  ['the server is unreachable', request([2]), new Error('the server is down'), 'Couldn’t reach the server. Try again.'],
])('explains why a conversation was not started: %s', async (_, wanted, failure, words) => {
  post.mockRejectedValue(failure);
  const [opened, refused] = [vi.fn(), vi.fn()];
  await dispatch(createConversationAsync(wanted, opened, refused));
  // The failure must be reported exactly once, and with nothing but the words for the user.
  expect([opened.mock.calls, refused.mock.calls]).toEqual([[], [[words]]]);
  // The dialog stays open and can be submitted again.
  expect(dialog()).toMatchObject({ isProcessingSubmit: false, showStartChatModal: true });
});

it('refuses to start a group with only one other person, or a conversation with only unknown email addresses', async () => {
  // Both rooms, 40 and 41, have the members 3 and 7. Together with the chosen person 3, only one
  // person remains besides the user.
  respondToReads({ '/members': [{ user_id: 3 }, { user_id: 7 }] });
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  const [opened, refused] = [vi.fn(), vi.fn()];
  await dispatch(createConversationAsync(request([3], [40, 41]), opened, refused));
  expect(refused).toHaveBeenCalledWith('Select at least two people to start a group chat.');
  await dispatch(createConversationAsync(request([], [], ['x@y.example']), opened, refused));
  // This is the first toast of the test, so the refused group before it showed none. The toast
  // must name the unknown address.
  expect(toast.mock.calls[0]?.[0]).toContain('x@y.example');
  expect([post.mock.calls, opened.mock.calls]).toEqual([[], []]);
});

it('loads recent conversations only once while the dialog is open, and does not replace newer search results with them', async () => {
  const rooms = [
    { id: 1, room_type: 'direct', other_user_id: 5, other_user_name: 'Eve' },
    { id: 2, room_type: 'direct' },
    { id: 3, room_type: 'channel', name: 'general' },
  ];
  // A placeholder for the types. The promise below runs its callback at once, so the real function
  // is in place before it is used.
  let respondWithRooms = (_response: unknown) => {};
  const slowRooms = new Promise((resolve) => {
    respondWithRooms = resolve;
  });
  respondToReads({ '/rooms?': () => slowRooms, '/users/search': { results: [{ id: 7 }, { id: 8, name: 'Hal' }] } });
  // Not awaited, because the response is held back until the search has finished.
  const late = dispatch(getRecentConversationsAsync());
  await dispatch(searchUsersAsync('ha'));
  respondWithRooms({ rooms });
  await late;
  // The late rooms must not replace the search result. The user's own entry, 7, is left out of the
  // results.
  expect(listed()).toEqual(['person 8']);
  // Shows the rooms that arrived late, without a second request. Direct chat 1 is listed under the
  // other person's ID, 5.
  await dispatch(getRecentConversationsAsync());
  // The direct chat with the ID 2 has no other person, so it isn't listed.
  expect(listed()).toEqual(['person 5', 'room 3']);
  expect(readsOf('/rooms?')).toBe(1);
  // Closing the dialog forgets the loaded conversations, so the next load has to ask the server
  // again.
  dispatch(toggleStartChatModal(false));
  dispatch(toggleStartChatModal(true));
  await dispatch(getRecentConversationsAsync());
  expect(readsOf('/rooms?')).toBe(2);
});

it('loads the settings of a group, saves only the changed one and closes the dialog', async () => {
  const settings = { im_permission: 'G', can_view_member: 'G', thread_replies: 'G' };
  respondToReads({ '/rooms/5/permissions': { settings } });
  dispatch(initgroupChatEditModal('', 5));
  dispatch(selectedSettingsChange('im_permission', 'S'));
  // The dialog action starts loading the settings but returns no promise, so the test has to wait
  // for the result in the store.
  await vi.waitFor(() => expect(dialog().selectedSettings.can_view_member).toBe('G'));
  await dispatch(editGroupAsync({ im_permission: 'S' }, 5));
  expect(put.mock.calls[0]?.slice(0, 2)).toEqual(['/api/v1/chat/rooms/5', { im_permission: 'S' }]);
  expect(dialog().showCreateGroupChatModal).toBe(false);
});

it('keeps the people chosen for a new chat when group settings are saved or the dialog is opened a second time', async () => {
  dispatch(initgroupChatEditModal('', 5));
  dispatch(toggleStartChatModal(true));
  dispatch(setSelectedConversation({ id: 8, isGroup: false }));
  await dispatch(editGroupAsync({ im_permission: 'S' }, 5));
  // The dialog is already open, so this call changes nothing and person 8 stays chosen.
  dispatch(toggleStartChatModal(true));
  expect(put.mock.calls.at(-1)?.slice(0, 2)).toEqual(['/api/v1/chat/rooms/5', { im_permission: 'S' }]);
  expect([dialog().showStartChatModal, [...dialog().selectedConversations.keys()]]).toEqual([true, [8]]);
});

it('after a group’s settings were saved, reloads the group’s messages even if another chat is open', async () => {
  // Neither chat is marked as dirty at the start, and G6 is the open one. The single read of G5's
  // messages must therefore follow from saving the settings.
  dispatch(addChats({ G5: aChat({ isDirty: false }), G6: aChat({ id: 'G6', teamId: 6, isDirty: false }) }));
  dispatch(navigationSliceActions.selectChat('G6'));
  await dispatch(editGroupAsync({ im_permission: 'S' }, 5));
  expect([readsOf('/rooms/5/messages'), readsOf('/rooms/6/messages')]).toEqual([1, 0]);
});

it('if the response is lost, finds the new channel instead of creating a second one, even if the server has changed the channel’s name', async () => {
  // The fake clock lets the test skip the waiting time after the failed request.
  vi.useFakeTimers();
  const room = { id: 91, room_type: 'channel', name: 'store-412-team' };
  post.mockRejectedValue({ status: 502 });
  // The members are the two chosen people and the user, so the room can be recognized although its
  // name is spelled differently.
  respondToReads({
    '/rooms?': { rooms: [room] },
    '/rooms/91/members': [{ user_id: 2 }, { user_id: 3 }, { user_id: 7 }],
  });
  const refused = vi.fn();
  const starting = dispatch(
    createConversationAsync({ ...request([2, 3]), name: 'Store 412 Team' }, undefined, refused),
  );
  await vi.advanceTimersByTimeAsync(1000);
  await starting;
  // Restored before the checks, so that a failed check doesn't leave the fake clock to the next
  // test.
  vi.useRealTimers();
  expect([post.mock.calls.length, refused.mock.calls]).toEqual([1, []]);
  expect(getState().navigation.selectedChatId).toBe('G91');
});

it('shows no error when a channel was renamed, but the response was lost and the server has changed the name', async () => {
  vi.spyOn(transactions, 'patchRequest').mockRejectedValue({ status: 502 });
  respondToReads({ '/rooms/5': { room: { id: 5, room_type: 'channel', name: 'store-412-team' } } });
  expect(await dispatch(renameChannelAsync(5, 'Store 412 Team'))).toBeNull();
  // The server's name fits 'Store 412 Team' but not 'Store 413 Team', so here the failure must be
  // reported. A result of null means success.
  expect(await dispatch(renameChannelAsync(5, 'Store 413 Team'))).not.toBeNull();
  // The channel still has its old name, so the change of the capital letters was not saved.
  dispatch(addTeams({ teams: { 5: { id: 5, name: 'store-412-team' } as Team } }));
  expect(await dispatch(renameChannelAsync(5, 'Store-412-Team'))).not.toBeNull();
});
