// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { initAddMembersModal } from '../channels/addMembers/addMembers';
import { searchUserAsync } from '../channels/addMembers/searchUserAsync';
import { listChannelGroupsAsync } from '../channels/createChannel';
import { searchPeopleAsync } from '../channels/searchPeopleAsync';
import { getFilesListAsync } from '../channels/teamInfo/loadRoomFiles';
import { getMembersListAsync } from '../channels/teamInfo/loadRoomMembers';
import { setTeamInfoTeamId, teamInfoActions } from '../channels/teamInfo/teamInfoSlice';
import { refreshMentionsBadge } from '../chats/views/viewBadges';
import { readReceiptReportActions } from '../conversation/reading/readReceiptReportActions';
import { unreadImportantMessagesActions } from '../conversation/reading/unreadImportantMessagesActions';
import { addMessages } from '../conversation/store/messageUpdates';
import { KV } from '../foundation/KV';
import { store } from '../foundation/store/store';
import { settle } from '../foundation/testing/settle';
import { getAllChatUserDataAsync } from '../people/loadPeople';
import { setPeopleIds } from '../people/peopleDataSlice';
import { loadOwnStatus } from '../people/status/ownStatus';
import { selectOwnStatus } from '../people/status/statusSelectors';
import { statusActions } from '../people/status/statusSlice';
import { addTeams, type Team } from '../people/teams/teamDataSlice';
import { toOwnStatus } from '../server/chatAdapters/statuses';
import { aMessage } from '../server/chatAdapters/testRecords';
import './lateBoundBundles';

const { dispatch, getState } = store;

// Signs in, opens the details of room 5 and then cuts off the server. The outage begins last, so
// the setup itself isn't affected by it.
beforeEach(() => {
  localStorage.clear();
  // `on` returns a function because subscribers expect one with which they can unsubscribe.
  KV.api = { ipc: { send() {}, on: () => () => {} } } as never;
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(setTeamInfoTeamId(5, true, null));
  KV.isServerDown = true;
  // Vitest runs the returned function after each test, so the simulated outage can't leak into the
  // next one.
  return () => {
    KV.isServerDown = false;
  };
});

/** During an outage, data that was already loaded stays visible, and a view without data shows an error. */
it.each<[string, () => unknown, () => unknown, unknown]>([
  [
    'the members of a room',
    async () => {
      // The count of 9 was known before the outage. A failed request that was taken for an empty
      // list could replace it, for example with 0.
      dispatch(addTeams({ teams: { 5: { id: 5, memberCount: 9 } as Team } }));
      await dispatch(getMembersListAsync());
    },
    () => [getState().teamInfo.members.hasFailed, getState().teamData.teamById.get(5)?.memberCount],
    [true, 9],
  ],
  [
    'the files of a room',
    async () => {
      // One file is already listed, so the test can tell a list that was kept from one that was
      // emptied.
      dispatch(teamInfoActions.filesLoaded({ files: [{ id: 1 } as never], page: 1, count: 1, hasMore: false }));
      await dispatch(getFilesListAsync());
    },
    () => [getState().teamInfo.files.hasFailed, getState().teamInfo.files.list.length],
    [true, 1],
  ],
  [
    'all colleagues',
    async () => {
      dispatch(setPeopleIds([1, 2]));
      // The result is checked here as well, because the list of ids alone can't show whether the
      // request failed or was never made.
      expect(await dispatch(getAllChatUserDataAsync())).toBe('failed');
    },
    () => getState().peopleData.peopleIds,
    [1, 2],
  ],
  [
    'the user’s own status',
    async () => {
      dispatch(statusActions.ownStatusLoaded(toOwnStatus({ text: 'Away', dnd: true })));
      // The test doesn't wait for this thunk's own promise, but lets the pending work settle
      // instead.
      void dispatch(loadOwnStatus());
      await settle();
    },
    () => selectOwnStatus(getState()),
    expect.objectContaining({ text: 'Away', dnd: true }),
  ],
  [
    'colleagues who can be added to a room',
    async () => {
      // The dialog has to be set up for room 5 first, since the search reports its status in the
      // dialog's state.
      dispatch(initAddMembersModal(5));
      await dispatch(searchUserAsync('emma'));
    },
    () => getState().modals.addMembersModal.searchingStatus,
    'failed',
  ],
  [
    'unread important messages',
    async () => {
      // Nothing was loaded before, so here the error flag is what separates an outage from a room
      // without such messages.
      dispatch(unreadImportantMessagesActions.initUnreadImportantMessagesModal(5));
      await dispatch(unreadImportantMessagesActions.fetchAsync());
    },
    () => getState().modals.unreadImportantMessagesModal.error,
    true,
  ],
  [
    'the readers of a message',
    async () => {
      // The report is opened by the local id "m". The message must therefore be in the store,
      // along with its server id 77 and its room.
      dispatch(addMessages({ m: aMessage({ id: 'm', serverId: 77, teamId: 5 }) }));
      dispatch(readReceiptReportActions.initReadReceiptReportModal({ messageId: 'm', roomId: 5 }));
      await dispatch(readReceiptReportActions.fetchReportAsync());
    },
    () => getState().modals.readReceiptReportModal.error,
    true,
  ],
])('does not treat a failed request for %s as an empty response', async (_what, read, shown, expected) => {
  // Each row first loads data during the outage and then compares what the store shows. `shown` is
  // a function so that it reads the state after the request, not when the table is built.
  await read();
  expect(shown()).toEqual(expected);
});

it('a failed search shows an error, and a failed request for the number of unread mentions is retried', async () => {
  // Both searches resolve instead of throwing. The empty list alone would look like a search
  // without matches, so the error text has to come with it.
  expect(await dispatch(searchPeopleAsync('emma'))).toMatchObject({ people: [], error: expect.any(String) });
  expect(await dispatch(listChannelGroupsAsync(''))).toMatchObject({ groups: [], error: expect.any(String) });

  // The clock is replaced before the request, so that the timer for the retry is created on the
  // fake clock.
  vi.useFakeTimers();
  expect(await dispatch(refreshMentionsBadge())).toBe(false);
  // The server recovers before the clock moves, so the retry is the first request that can
  // succeed.
  KV.isServerDown = false;
  // The list is empty while the count is 3, which shows that the badge uses the server's count and
  // not the length of the list.
  vi.stubGlobal('fetch', async () => Response.json({ mentions: [], unread_count: 3 }));
  // Nothing is dispatched again. The number can only change through a retry that takes place by
  // itself within these 10 seconds.
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  expect(getState().chatViews.unreadMentionCount).toBe(3);
});
