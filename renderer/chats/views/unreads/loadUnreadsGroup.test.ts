// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../../auth/authSlice';
import { store } from '../../../foundation/store/store';
import { aChat, messagePayload } from '../../../server/chatAdapters/testRecords';
import { chatService } from '../../../server/chatService/chatService';
import { addChats } from '../../lifecycle/chatUpdates';
import { loadUnreadsGroup } from './loadUnreadsGroup';
import { refreshUnreadGroups } from './refreshUnreadGroups';
import { unreadsViewActions } from './unreadsViewSlice';

const { dispatch, getState } = store;
/**
 * Reads the state at each call, because a group kept from before a dispatch would be out of date.
 */
const group = () => getState().unreadsView.groups.G5;
/**
 * The `teamId` 5 is the room number that the request is expected to carry.
 */
const unread = (unreadCount: number) => dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, unreadCount }) }));

/** The messages of a room, newest first, as the server returns them. Every third one is the user's own. */
const messages = Array.from({ length: 12 }, (_, at) =>
  messagePayload({
    id: 112 - at,
    user_id: at % 3 === 2 ? 7 : 8,
    created_at: new Date(2024, 0, 1, 12, 60 - at).toISOString(),
  }),
);

// The tests share one store and one stub, so both start anew each time. The user must be 7,
// because that is the author of the messages that count as the user's own.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  vi.spyOn(chatService, 'listMessages')
    .mockReset()
    .mockResolvedValue({ messages } as never);
});

// The IDs run from 112 down to 101, and 110, 107, 104 and 101 are the user's own. That leaves 102,
// 103, 105, 106, 108, 109, 111 and 112. For 3 unread messages, the last three are shown and 109 is
// the first unread one. For 8, only five are shown, but the first unread one is still found: 102.
// For 12, it lies beyond the eight that are left, so it is unknown.
it.each([
  [3, [109, 111, 112], 109],
  [8, [106, 108, 109, 111, 112], 102],
  [12, [106, 108, 109, 111, 112], undefined],
])(
  'for a chat with %i unread messages, shows the messages %j, and `firstUnreadId` is %s',
  async (count, ids, firstUnreadId) => {
    unread(count);
    await dispatch(loadUnreadsGroup('G5'));
    expect(group()?.rows.map(({ messageId }) => messageId)).toEqual(ids);
    expect([group()?.status, group()?.firstUnreadId]).toEqual(['ready', firstUnreadId]);
    // The limit is the same for each count, and `markRead: false` keeps a mere preview from
    // marking the messages as read.
    expect(chatService.listMessages).toHaveBeenCalledWith('t', 5, { limit: 20, markRead: false, threads: true });
  },
);

it('loads messages only for an unread chat, sends one request at a time, and shows the error if the request fails', async () => {
  unread(0);
  await dispatch(loadUnreadsGroup('G5'));
  // With a count of 0, the thunk returns before it creates a group or sends anything.
  expect([group(), vi.mocked(chatService.listMessages).mock.calls]).toEqual([undefined, []]);
  unread(2);
  vi.mocked(chatService.listMessages).mockRejectedValue({ error: { code: 'no', message: 'Not now.' } });
  // The first call sets the group to `loading` for 2 unread messages before it waits for the
  // server. The second call starts right after, finds that status with the same count and returns.
  await Promise.all([dispatch(loadUnreadsGroup('G5')), dispatch(loadUnreadsGroup('G5'))]);
  expect(group()).toMatchObject({ status: 'failed', error: 'Not now.', readFor: 2 });
  expect(chatService.listMessages).toHaveBeenCalledTimes(1);
});

it('loads the messages of each unread conversation only once, and of at most four at the same time', async () => {
  const ids = Array.from({ length: 250 }, (_, at) => at + 100);
  dispatch(
    addChats(Object.fromEntries(ids.map((id) => [`G${id}`, aChat({ id: `G${id}`, teamId: id, unreadCount: 1 })]))),
  );
  let running = 0;
  let most = 0;
  vi.mocked(chatService.listMessages).mockImplementation(async () => {
    running += 1;
    most = Math.max(most, running);
    // Imitates the view, which calls `refreshUnreadGroups` again when each request starts.
    void dispatch(refreshUnreadGroups());
    // Keeps each request open until a timer fires, so that requests overlap. Otherwise `running`
    // could drop before the others start, and `most` would measure too little.
    await new Promise((resolve) => setTimeout(resolve));
    running -= 1;
    return { messages } as never;
  });
  await dispatch(refreshUnreadGroups());
  // A maximum of exactly 4 shows that the limit is reached as well as kept, even though many
  // refreshes overlap.
  expect([most, Object.keys(getState().unreadsView.groups).length]).toEqual([4, 250]);
  expect(chatService.listMessages).toHaveBeenCalledTimes(250);
});

it('when the user returns to the view while it is loading, loads the conversations at its top first', async () => {
  const ids = Array.from({ length: 20 }, (_, at) => 120 - at);
  // The time of the latest message equals the ID, so the conversation with ID 120 is at the top
  // and 101 at the bottom.
  const chat = (id: number) => aChat({ id: `G${id}`, teamId: id, unreadCount: 1, lastMsgCreatedAt: id });
  dispatch(addChats(Object.fromEntries(ids.map((id) => [`G${id}`, chat(id)]))));
  const asked: unknown[] = [];
  vi.mocked(chatService.listMessages).mockImplementation(async (_session, room) => {
    // `push` returns the new length, so this branch runs once, at the eighth request. Forgetting
    // the groups and refreshing again imitates the user's return while the first refresh is still
    // going on.
    if (asked.push(room) === 8) {
      dispatch(unreadsViewActions.groupsForgotten());
      void dispatch(refreshUnreadGroups());
    }
    await new Promise((resolve) => setTimeout(resolve));
    return { messages } as never;
  });
  await dispatch(refreshUnreadGroups());
  // The first eight requests are for 120 to 113. After the return, 120 to 117 are requested again
  // before 112, which the first refresh would have taken next.
  expect(asked.slice(0, 12)).toEqual([...ids.slice(0, 8), ...ids.slice(0, 4)]);
});
