// @vitest-environment jsdom
import { notifications } from '@mantine/notifications';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import '../chats/lifecycle/ChatsActions';
import { addChats, addOpenChat } from '../chats/lifecycle/chatUpdates';
import { chatViewsActions } from '../chats/views/chatViewsSlice';
import { selectNotice } from '../foundation/dialogs/confirmDialogSlice';
import { KV } from '../foundation/KV';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { navigationSliceActions } from '../navigation/navigationSlice';
import '../navigation/navigationActions';
import { toChannelRow } from '../server/chatAdapters/channelRows';
import type { ChannelRow } from '../server/chatAdapters/records';
import { aChat, chatPayload } from '../server/chatAdapters/testRecords';
import { chatService } from '../server/chatService/chatService';
import * as people from '../server/chatService/people';
import { browseChannelsAsync, joinChannelAsync, openBrowseChannels } from './browseChannels';
import {
  confirmChannelActionAsync,
  convertGroupToChannelAsync,
  openChannelConfirm,
  openConvertToChannel,
  restoreChannelAsync,
} from './changeChannel';
import { channelsConfigFromServer } from './channelsConfigFromServer';
import { browseRange, selectGroupMemberLimit } from './channelsSelectors';
import { channelsActions } from './channelsSlice';
import { createChannelAsync, openChannelAsync, openCreateChannel, similarChannelsAsync } from './createChannel';
import { findChatIdByRoomId } from './findChatIdByRoomId';
import { searchPeopleAsync } from './searchPeopleAsync';

const { dispatch, getState } = store;
const channels = () => getState().channels;
/**
 * User 7 is the one who creates channels in the tests below, and 't' is the token that the request
 * assertions expect.
 */
const person = { sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme.example' };
const channel = (id: number, name = 'ops') => chatPayload({ id, name, room_type: 'channel', is_public: true });
const row = (id: number) => toChannelRow(channel(id)) as ChannelRow;
/**
 * A rejection in which the server gives its reason. The tests for lost responses use a status of
 * 502 or 504 instead, which leaves open whether the change was made.
 */
const refusal = (message: string) => ({ status: 422, error: { code: 'refused', message } });

/** Returns a promise and the function that resolves it. */
function pending<Result>() {
  // The empty function is only a placeholder for the type checker. The promise runs its callback
  // at once, so `respond` is already the real resolver when it is returned below.
  let respond = (_value: Result) => {};
  const promise = new Promise<Result>((resolve) => {
    respond = resolve;
  });
  return { promise, respond };
}

// All tests share one store, so each starts by ending the old session and resetting the state
// before user 7 signs in. Chat G5, which stands for room 5, is the one chat that is known from the
// start.
beforeEach(() => {
  localStorage.clear();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials(person));
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
  vi.spyOn(notifications, 'show').mockReturnValue('');
  // Members and messages get empty answers, so that tests which open a chat do not depend on a
  // server.
  vi.spyOn(chatService, 'listMembers').mockResolvedValue([]);
  vi.spyOn(chatService, 'listMessages').mockResolvedValue({ messages: [], hasMore: false } as never);
});

test('for an email address, first lists its owner, because Enter adds the first person to the new channel', async () => {
  const results = ['elena@acme.example', 'lena@acme.example'].map((email, id) => ({ id: id + 1, name: 'A', email }));
  vi.spyOn(people, 'searchUsers').mockResolvedValue({ results } as never);
  const { people: found } = await dispatch(searchPeopleAsync('lena@acme.example'));
  expect(found.map(({ id }) => id)).toEqual([2, 1]);
});

test('ignores an invalid limit for the size of a group', () => {
  const load = (limit: unknown) =>
    dispatch(channelsActions.channelsConfigLoaded(channelsConfigFromServer({ group_member_limit: limit })));
  // The valid limit must be loaded first. The test then shows that 0, a word, null and a missing
  // value each leave the 50 in place.
  load(50);
  for (const nonsense of [0, 'many', null, undefined]) load(nonsense);
  expect(selectGroupMemberLimit(getState())).toBe(50);
});

test('the channel directory shows "31 to 42 of 42" even if the server reports a total of 0', () => {
  const page = {
    page: 2,
    perPage: 30,
    filter: 'all',
    rows: Array.from({ length: 12 }, (_, id) => row(id + 1)),
  } as const;
  // Page 2 with 30 rows per page starts at 30 + 1 = 31, and its 12 rows end at 42. A total of 0
  // cannot be right then, so the last row's number is used.
  expect(browseRange({ ...page, counts: { all: 0 } })).toEqual({ first: 31, last: 42, total: 42 });
  expect(browseRange({ ...page, counts: { all: 95 } })?.total).toBe(95);
  // Without rows there is no range to show, so the result is null and not "31 to 30".
  expect(browseRange({ ...page, rows: [], counts: {} })).toBeNull();
});

describe('the channel directory', () => {
  // `meta` holds nothing but one count. The page number and page size that a test sees therefore
  // come from the fallbacks in `browseChannels.ts`.
  const page = (id: number) => ({ channels: [channel(id)], meta: { counts: { all: 1 } } }) as never;

  it('the channel directory shows the response to the newest request, even if an older one arrives later', async () => {
    const [early, late] = [pending<never>(), pending<never>()];
    vi.spyOn(chatService, 'listChannels').mockReturnValueOnce(early.promise).mockReturnValueOnce(late.promise);
    // Both requests are under way before either is answered. The second one is then answered
    // first, so the response for 're' arrives when it is already outdated.
    const asked = [dispatch(browseChannelsAsync({ q: 're' })), dispatch(browseChannelsAsync({ q: 'rel' }))];
    late.respond(page(2));
    early.respond(page(1));
    await Promise.all(asked);
    expect(channels().browse).toMatchObject({ status: 'ready', rows: [{ id: 2 }], perPage: 30, page: 1 });
  });

  it('the channel directory ignores a response that arrives after another user has signed in', async () => {
    const late = pending<never>();
    vi.spyOn(chatService, 'listChannels').mockReturnValueOnce(late.promise);
    const asked = dispatch(browseChannelsAsync());
    // Only the user id changes and the token stays 't', so the response must be dropped because of
    // the user alone.
    dispatch(authSliceActions.setCredentials({ ...person, currentUserId: 8 }));
    late.respond(page(1));
    await asked;
    expect(channels().browse.rows).toEqual([]);
  });

  it('joins a channel without opening it, and shows the reason if joining fails', async () => {
    // `browseLoaded` takes a whole page, so the current state is spread and only the rows are
    // replaced.
    dispatch(channelsActions.browseLoaded({ ...channels().browse, rows: [row(21), row(22)] }));
    const join = vi.spyOn(chatService, 'joinChannel').mockResolvedValueOnce({ room: channel(21) } as never);
    await dispatch(joinChannelAsync(row(21)));
    join.mockRejectedValueOnce(refusal('Only staff may join.'));
    await dispatch(joinChannelAsync(row(22)));
    expect(findChatIdByRoomId(getState(), 21)).not.toBeNull();
    // Room 21 is in the chat list now, but an empty selection shows that joining did not open it.
    expect(getState().navigation.selectedChatId).toBe('');
    // The error comes from the second join and leaves the first row joined. The empty `joining`
    // list shows that the failed join is no longer pending either.
    expect(channels().browse).toMatchObject({
      rows: [{ joined: true }, { joined: false }],
      joining: [],
      error: 'Only staff may join.',
    });
  });

  it('sends the request to join a channel again if the response was lost', async () => {
    // The request is repeated after a delay. Fake timers let the test skip it by advancing five
    // seconds.
    vi.useFakeTimers();
    dispatch(channelsActions.browseLoaded({ ...channels().browse, rows: [row(21)] }));
    const join = vi.spyOn(chatService, 'joinChannel').mockRejectedValueOnce({ status: 504, error: 'Timeout error' });
    join.mockResolvedValueOnce({ room: channel(21) } as never);
    const joining = dispatch(joinChannelAsync(row(21)));
    await vi.advanceTimersByTimeAsync(5000);
    await joining;
    // Restored before the assertion, so that a failure there does not leave fake timers to the
    // tests that follow.
    vi.useRealTimers();
    expect(channels().browse).toMatchObject({ rows: [{ joined: true }], joining: [], error: null });
  });

  it('offers to join a channel again after the user was removed from it', () => {
    dispatch(channelsActions.browseLoaded({ ...channels().browse, rows: [{ ...row(21), joined: true }] }));
    dispatch(chatViewsActions.roomLeftViews(21));
    expect(channels().browse.rows).toMatchObject([{ joined: false }]);
  });

  it('the channel directory closes when a chat is opened', () => {
    vi.spyOn(chatService, 'listChannels').mockResolvedValue(page(1));
    dispatch(openBrowseChannels());
    // An empty id means that no chat is selected, so the directory must stay open. Only the real
    // id G5 closes it.
    dispatch(navigationSliceActions.selectChat(''));
    expect(channels().browse.open).toBe(true);
    dispatch(navigationSliceActions.selectChat('G5'));
    expect(channels().browse.open).toBe(false);
  });
});

describe('creating a channel', () => {
  // Runs after the outer `beforeEach`, so each test here starts signed in and with an open dialog
  // for a new channel.
  beforeEach(() => dispatch(openCreateChannel()));

  it('does not search for similar channels while the name has fewer than three letters, and ignores results that arrive after the dialog was opened again', async () => {
    const late = pending<never>();
    const similar = vi.spyOn(chatService, 'similarChannels').mockReturnValue(late.promise);
    // 'op ' has three characters but only two letters. The space must not count, or the request
    // would be sent.
    await dispatch(similarChannelsAsync('op '));
    expect(similar).not.toHaveBeenCalled();
    const asked = dispatch(similarChannelsAsync(' ops'));
    // Opening the dialog again while the search is running makes its result outdated, so the
    // similar channel must not appear in the fresh dialog.
    dispatch(openCreateChannel());
    late.respond({ channels: [channel(1)] } as never);
    await asked;
    expect(channels().create.similar).toEqual([]);
  });

  it('shows the reason if the server rejects a new channel, and otherwise opens the channel', async () => {
    const create = vi.spyOn(chatService, 'createChannel').mockRejectedValueOnce(refusal('That name is taken.'));
    expect(await dispatch(createChannelAsync({ name: 'ops' }))).toBe(false);
    expect(channels().create).toMatchObject({ open: true, submitting: false, error: 'That name is taken.' });
    create.mockResolvedValueOnce({ room: channel(30), members_sync: 'queued' } as never);
    // The second argument is the name of the recipient group. It appears in the message as
    // "Everyone in Stores".
    expect(await dispatch(createChannelAsync({ name: 'ops', recipientGroupId: 3 }, 'Stores'))).toBe(true);
    expect(channels().create.open).toBe(false);
    expect(getState().navigation.selectedChatId).toBe(findChatIdByRoomId(getState(), 30));
    // Takes the first argument of the first call, which is the notification that was shown.
    const [[toast]] = vi.mocked(notifications.show).mock.calls as [[{ message: string }]];
    expect(toast.message).toBe('#ops is ready. Everyone in Stores is being added now.');
  });

  it('opens a channel that is not in the chat list yet, but not if the user opens another chat while the channel is loading', async () => {
    const late = pending<never>();
    const look = vi.spyOn(chatService, 'getRoom').mockReturnValueOnce(late.promise);
    const opening = dispatch(openChannelAsync(40));
    // The user moves to G5 before the room has loaded. The late answer must not pull the user away
    // from that chat.
    dispatch(navigationSliceActions.selectChat('G5'));
    late.respond(channel(40) as never);
    await opening;
    expect(getState().navigation.selectedChatId).toBe('G5');
    expect(notifications.show).toHaveBeenCalledTimes(1);

    look.mockRejectedValueOnce({ status: 502 });
    await dispatch(openChannelAsync(41));
    // The calls add up within this test. One was counted above, so a total of 2 means that the
    // failed load of room 41 showed exactly one more.
    expect(notifications.show).toHaveBeenCalledTimes(2);

    look.mockResolvedValueOnce(channel(42) as never);
    await dispatch(openChannelAsync(42));
    expect(getState().navigation.selectedChatId).toBe(findChatIdByRoomId(getState(), 42));
    // The dialog was opened by `beforeEach`, so this shows that opening a channel also closes it.
    expect(channels().create.open).toBe(false);
  });

  it('opens the new channel even if the server’s response was lost', async () => {
    vi.useFakeTimers();
    const create = vi.spyOn(chatService, 'createChannel').mockRejectedValue({ status: 502 });
    // Both rooms are called 'ops', so the name alone does not decide. Room 5 was already in the
    // chat list before the request, which leaves 31 as the new channel.
    vi.spyOn(chatService, 'listRooms').mockResolvedValue({
      rooms: [channel(5), { ...channel(31), name: 'ops' }],
    } as never);
    const creating = dispatch(createChannelAsync({ name: 'ops' }));
    await vi.advanceTimersByTimeAsync(1000);
    // A single call to `createChannel` shows that the channel was found in the room list and not
    // requested a second time.
    expect([await creating, create.mock.calls.length]).toEqual([true, 1]);
    expect(getState().navigation.selectedChatId).toBe(findChatIdByRoomId(getState(), 31));
    vi.useRealTimers();
  });

  // The first case matches in every respect. Each of the others changes one fact about the
  // existing channel, and that alone must be enough to treat it as somebody else's or as an older
  // one.
  it.each([
    ['opens the new channel if the browser has sent the request twice', {}, [7, 8], true],
    ['shows an error if the existing channel has other members', {}, [7, 9], false],
    ['shows an error if the existing channel is public', { is_public: true }, [7, 8], false],
    ['shows an error if the chat list already contained the channel', { id: 5 }, [7, 8], false],
  ])('when the name of a new channel is taken, %s', async (_which, facts, members, isIt) => {
    // This is what the user's own new channel would look like: private, created by user 7 just
    // now, and with 'pay-talk' as the server's form of 'Pay talk'.
    const room = {
      ...channel(32, 'pay-talk'),
      is_public: false,
      created_by_id: 7,
      created_at: new Date().toISOString(),
    };
    vi.spyOn(chatService, 'createChannel').mockRejectedValue(refusal('That name is taken.'));
    vi.spyOn(chatService, 'listRooms').mockResolvedValue({ rooms: [{ ...room, ...facts }] } as never);
    vi.spyOn(chatService, 'listMembers').mockResolvedValue(members.map((id) => ({ user_id: id })) as never);
    // One other person is invited, so the expected members are the creator 7 and person 8.
    const asked = { name: 'Pay talk', isPublic: false, memberUserIds: [8] };
    expect(await dispatch(createChannelAsync(asked))).toBe(isIt);
    expect(channels().create.error).toBe(isIt ? null : 'That name is taken.');
  });
});

describe('changing a channel', () => {
  const ask = (kind: 'leave' | 'delete') => dispatch(openChannelConfirm(kind, { id: 'G5', teamId: 5, name: 'ops' }));

  it.each([
    ['leave', undefined],
    ['delete', { forAll: true }],
  ] as const)('removes the channel from the list after the user has confirmed "%s"', async (kind, options) => {
    const gone = vi.spyOn(chatService, 'deleteRoom').mockResolvedValue(undefined as never);
    dispatch(addOpenChat('G5'));
    ask(kind);
    // Confirms twice without waiting, like a double click. The second call finds the dialog
    // already submitting and returns.
    await Promise.all([dispatch(confirmChannelActionAsync()), dispatch(confirmChannelActionAsync())]);
    // Compares the full argument lists, because leaving must not pass any options and deleting
    // must pass `forAll`.
    expect(gone.mock.calls).toEqual([options ? ['t', 5, options] : ['t', 5]]);
    expect(getState().chats.openChatIds).not.toContain('G5');
    expect(channels().confirm).toBeNull();
  });

  it.each([
    ['leave', { error: { code: 'forbidden' }, status: 403 }],
    ['delete', { error: { code: 'room_not_found' }, status: 404 }],
  ] as const)(
    'removes the channel after the user has confirmed "%s", even if the server’s response was lost',
    async (kind, gone) => {
      vi.spyOn(chatService, 'deleteRoom').mockRejectedValue({ status: 504 });
      // The lookup fails as well, so nothing is known about the outcome. The error is shown and
      // the channel is kept.
      const look = vi.spyOn(chatService, 'getRoom').mockRejectedValue({ status: 502 });
      dispatch(addOpenChat('G5'));
      ask(kind);
      await dispatch(confirmChannelActionAsync());
      expect(channels().confirm).toMatchObject({ submitting: false, error: 'Something went wrong :(' });
      // Now the lookup gives an answer. Someone who has left is forbidden to see the room, and a
      // deleted room is not found, so each error proves that its change was made.
      look.mockRejectedValue(gone);
      // Confirming again is possible because the failed attempt has set `submitting` back to
      // false. `deleteRoom` still answers with 504, so only the lookup can lead to success here.
      await dispatch(confirmChannelActionAsync());
      expect([channels().confirm, getState().chats.openChatIds.includes('G5')]).toEqual([null, false]);
    },
  );

  it('shows no error if an archived channel was restored but the response was lost', async () => {
    vi.spyOn(chatService, 'restoreChannel').mockRejectedValue({ status: 504 });
    const look = vi.spyOn(chatService, 'getRoom').mockResolvedValue({ ...channel(5), archived: false } as never);
    await dispatch(restoreChannelAsync(5));
    // The name 'ops' comes from the room that was looked up, which shows that it was also applied
    // to the chat and not just used as proof.
    expect([selectNotice(getState()), getState().chats.byId.get('G5')?.name]).toEqual([null, 'ops']);
    // The room is still archived this time, so the restore did not happen and the user must see an
    // error.
    look.mockResolvedValue({ ...channel(5), archived: true } as never);
    await dispatch(restoreChannelAsync(5));
    expect(selectNotice(getState())).toMatchObject({ message: 'Something went wrong :(' });
  });

  it('keeps the confirmation dialog open when the server rejects the change to a channel', async () => {
    vi.spyOn(chatService, 'deleteRoom').mockRejectedValue(refusal('The last admin stays.'));
    ask('leave');
    await dispatch(confirmChannelActionAsync());
    // `submitting` is false again, so the user can read the server's reason and then retry or
    // close the dialog.
    expect(channels().confirm).toMatchObject({ submitting: false, error: 'The last admin stays.' });
    expect(getState().chats.byId.has('G5')).toBe(true);
  });

  it('keeps a channel in the list if the user tries to leave it while the server is down', async () => {
    KV.isServerDown = true;
    ask('leave');
    await dispatch(confirmChannelActionAsync());
    // Reset before the assertions, because the flag is shared and a failed assertion would
    // otherwise leave the server marked as down for later tests.
    KV.isServerDown = false;
    expect(channels().confirm?.error).toBe('Something went wrong :(');
    expect(getState().chats.byId.has('G5')).toBe(true);
  });

  it('closes the confirmation dialog when its channel is removed', async () => {
    ask('leave');
    // Room 6 has nothing to do with the open dialog, which is about room 5, so this event must not
    // close it.
    dispatch(chatViewsActions.roomLeftViews(6));
    expect(channels().confirm).not.toBeNull();
    dispatch(chatViewsActions.roomLeftViews(5));
    expect(channels().confirm).toBeNull();
  });

  it.each([
    ['succeeds', undefined],
    ['is rejected', refusal('No.')],
  ])(
    'when the change to one channel %s, an open confirmation dialog for another channel stays open',
    async (_name, no) => {
      const late = pending<undefined>();
      // The rejection is created only after `respond` has been called. The request is therefore
      // still running when the dialogs are swapped, in both cases.
      vi.spyOn(chatService, 'deleteRoom').mockReturnValue(
        late.promise.then(() => (no ? Promise.reject(no) : undefined)) as never,
      );
      ask('leave');
      const leaving = dispatch(confirmChannelActionAsync());
      // Closes the dialog of room 5 while its request is running, which makes way for the dialog
      // of room 6.
      dispatch(chatViewsActions.roomLeftViews(5));
      dispatch(openChannelConfirm('leave', { id: 'G6', teamId: 6, name: 'dev' }));
      late.respond(undefined);
      await leaving;
      // Neither a success nor the error 'No.' for room 5 may show up in the dialog that is now
      // open for room 6.
      expect(channels().confirm).toMatchObject({ roomId: 6, submitting: false, error: null });
    },
  );

  it('finishes the conversion to a channel even if the response was lost', async () => {
    vi.useFakeTimers();
    const convert = vi.spyOn(chatService, 'convertGroupToChannel').mockRejectedValue({ status: 504 });
    // The lookup reports room 5 as a channel, which proves that the conversion took place although
    // its response was lost.
    vi.spyOn(chatService, 'getRoom').mockResolvedValue(channel(5, 'crew') as never);
    dispatch(openConvertToChannel({ roomId: 5 }));
    const converting = dispatch(convertGroupToChannelAsync('crew'));
    await vi.advanceTimersByTimeAsync(1000);
    await converting;
    vi.useRealTimers();
    // One request is enough. A null `convert` shows that the dialog closed as it does after a
    // normal response.
    expect([convert.mock.calls.length, channels().convert]).toEqual([1, null]);
    expect(getState().chats.byId.get('G5')).toMatchObject({ name: 'crew' });
  });

  it('converts a full group to a channel and adds the people who did not fit', async () => {
    const convert = vi.spyOn(chatService, 'convertGroupToChannel').mockResolvedValue({
      room: channel(5, 'crew'),
      members_error: { code: 'inactive', message: 'Ana has left.' },
    } as never);
    // The ids are mixed on purpose: '8' must reach the server as a number, and the spaces around
    // the name must be removed.
    dispatch(openConvertToChannel({ roomId: 5, userIds: ['8', 9], reason: 'Full' }));
    await dispatch(convertGroupToChannelAsync(' crew '));
    expect(convert).toHaveBeenCalledWith('t', 5, { name: 'crew', userIds: [8, 9] });
    expect(getState().chats.byId.get('G5')).toMatchObject({ name: 'crew' });
    // The conversion succeeded although one person could not be added, so the reason appears as a
    // notice while the chat already has its new name.
    expect(selectNotice(getState())).toMatchObject({ message: 'Ana has left.' });
  });
});
