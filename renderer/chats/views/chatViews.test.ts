// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { channelsActions } from '../../channels/channelsSlice';
import { saveScrollPosition } from '../../conversation/list/savedScrollPositions';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { announce } from '../../realtime/featureHooks';
import { aChat, messagePayload } from '../../server/chatAdapters/testRecords';
import { toThreadCard } from '../../server/chatAdapters/threads';
import { chatService } from '../../server/chatService/chatService';
import { addChats, updateChat } from '../lifecycle/chatUpdates';
import { openMessageInRoom } from '../lifecycle/openMessageInRoom';
import { chatViewsActions as actions } from './chatViewsSlice';
import './joinRealtime';
import { filterMentionsByRoom, loadMentionsView, loadThreadsView } from './loadChatViews';
import { closeChatView, openMentionsView } from './openChatViews';
import { openMentionRow } from './openFromView';
import { unfollowThreadAsync } from './unfollowThreadAsync';
import { refreshThreadsBadge } from './viewBadges';

/**
 * Every test works on this one shared store instead of building its own, so whatever a test
 * dispatches stays there until the reset in beforeEach.
 */
const { dispatch, getState } = store;
/**
 * A function rather than a value, because reducers replace the state object: a copy taken before a
 * dispatch would go on showing the old state.
 */
const views = () => getState().chatViews;
const threadIds = () => views().threads.rows.map(({ rootServerId }) => rootServerId);

/**
 * Builds a thread as the server sends it, in room 5 with 9 replies, 5 of them unread. The IDs of
 * the two latest replies derive from the root ID, so thread 100 has replies 1100 and 2100, and a
 * test can delete one by number. `fields` is spread last and so overrides the defaults.
 */
const thread = (id: number, fields = {}) => ({
  root: messagePayload({ id, room_id: 5 }),
  room: { id: 5, name: 'general' },
  reply_count: 9,
  unread: 5,
  latest_replies: [{ id: id + 1000 }, { id: id + 2000 }],
  ...fields,
});
/**
 * The IDs count down from `from`, newest first: `threads(100, 3)` gives 100, 99 and 98. Overlaps
 * between pages can therefore be worked out from the two arguments.
 */
const threads = (from: number, count: number) => Array.from({ length: count }, (_, at) => thread(from - at));
/**
 * The mention and its message share one ID, so the tests can use the same number to find a row and
 * to edit or delete its message.
 */
const mention = (id: number, room = 5) => ({ id, message_id: id, room_id: room, body_excerpt: 'Hi' });
/**
 * The cast drops the real signature of the method, which lets the tests answer with partial
 * bodies, with undefined or with a rejection.
 */
const service = (name: keyof typeof chatService) => vi.spyOn(chatService, name) as unknown as ReturnType<typeof vi.fn>;
/**
 * The tests compare against this exact object to choose rejection, and expect its inner `message`
 * as the error text in the state.
 */
const refusal = { status: 422, error: { code: 'no', message: 'Not now.' } };

/** Returns a response that stays pending until the test calls `give`. */
function pendingResponse() {
  // The empty function only gives the variable a value that TypeScript accepts. The Promise
  // constructor runs its callback synchronously, so `give` is already the real resolver when it is
  // returned below.
  let give: (response: unknown) => void = () => {};
  const response = new Promise((resolve) => {
    give = resolve;
  });
  return { response, give };
}

let list = service('listThreads');
let mentionList = service('listMentions');

// The reset comes before the sign-in, so each test starts signed in on top of cleared state. The
// session ID 't' is what the tests later expect as the first argument of each request.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // By default a request resolves without data, so one that a test does not care about neither
  // reaches the server nor fills a list.
  list = service('listThreads').mockResolvedValue(undefined);
  mentionList = service('listMentions').mockResolvedValue(undefined);
});

it('closing a view shows the first message that has arrived in the selected chat since it was opened', () => {
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, isDirty: false }) }));
  dispatch(navigationSliceActions.selectChat('G5'));
  // The view has to be opened after the chat is selected, because selecting a chat closes the open
  // view. The three unread messages then arrive while the view covers the conversation.
  dispatch(actions.viewOpened('drafts'));
  dispatch(updateChat({ id: 'G5', unreadCount: 3, isUnread: true }));
  dispatch(closeChatView());
  expect(getState().chats.byId.get('G5')).toMatchObject({ openUnreadCount: 3, landOnAnchorPending: true });
});

it('closing a view does not scroll to new messages if the user was reading older ones', () => {
  // A saved position stands for a user who had scrolled away from the newest messages. It must
  // exist before the view closes, since closing is the step that would otherwise scroll.
  saveScrollPosition('G5', { id: '5_1000_1', below: 0 });
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, isDirty: false }) }));
  dispatch(navigationSliceActions.selectChat('G5'));
  dispatch(actions.viewOpened('drafts'));
  dispatch(updateChat({ id: 'G5', unreadCount: 3, isUnread: true }));
  dispatch(closeChatView());
  // The position is saved by a plain call and not through the store, so the test clears it by
  // hand. Doing so before the expectation means a failure there cannot leave it behind for later
  // tests.
  saveScrollPosition('G5', null);
  expect(getState().chats.byId.get('G5')).toMatchObject({ unreadCount: 3, isUnread: true });
});

it('closes the drafts view when the user opens a chat or the channel browser, but not when they close a chat', () => {
  dispatch(actions.viewOpened('drafts'));
  // An empty ID means that no chat is selected, so the reducer leaves the view open. The real ID
  // two lines further down closes it.
  dispatch(navigationSliceActions.selectChat(''));
  expect(views().open).toBe('drafts');
  dispatch(navigationSliceActions.selectChat('G5'));
  expect(views().open).toBeNull();
  dispatch(actions.viewOpened('drafts'));
  dispatch(channelsActions.browseOpened());
  expect(views().open).toBeNull();
});

// The count arrives as an unknown value: fractions are rounded down, and anything that is not a
// finite positive number becomes 0.
it.each([
  [7.9, 7],
  [-3, 0],
  ['many', 0],
  [Number.POSITIVE_INFINITY, 0],
])('when the server returns %s as the number of unread threads, shows %i', (told, count) => {
  dispatch(actions.unreadThreadCountLoaded(told));
  expect(views().unreadThreadCount).toBe(count);
});

describe('the list of followed threads is loaded in pages and kept up to date', () => {
  it('loads the followed threads page by page, and keeps the older pages when the first is loaded again', async () => {
    // The first page holds threads 100 to 71 and the second holds 71 to 57. Thread 71 is in both
    // and must be kept once, hence 30 + 15 - 1 = 44 rows.
    list.mockResolvedValueOnce({ threads: threads(100, 30), next_before: 71, total_count: 46, unread_thread_count: 3 });
    await dispatch(loadThreadsView());
    list.mockResolvedValueOnce({ threads: threads(71, 15), next_before: 50 });
    await dispatch(loadThreadsView({ more: true }));
    expect(list).toHaveBeenLastCalledWith('t', { before: 71, limit: 30 });
    expect([threadIds().length, views().unreadThreadCount, views().threads.totalCount]).toEqual([44, 3, 46]);

    // Thread 57 has moved from the older page to the top, followed by 101 to 73. Together with the
    // rows already loaded that makes 101 to 57, which is 45 threads, with 57 listed once. The
    // cursor stays at 50, because going back to 73 would request the older pages again.
    list.mockResolvedValueOnce({ threads: [thread(57), ...threads(101, 29)], next_before: 73 });
    await dispatch(loadThreadsView());
    expect(threadIds().slice(0, 3)).toEqual([57, 101, 100]);
    expect([threadIds().length, views().threads.nextBefore]).toEqual([45, 50]);
  });

  it('keeps the shown threads when loading fails, and hides the error of a background request', async () => {
    // With no rows to show yet, a failure takes over the whole list: the status is 'failed' and
    // the error text is set.
    list.mockRejectedValueOnce(refusal);
    await dispatch(loadThreadsView());
    expect(views().threads).toMatchObject({ status: 'failed', error: 'Not now.', readFailed: null });
    list.mockResolvedValueOnce({ threads: threads(100, 2), next_before: 99 });
    await dispatch(loadThreadsView());
    // From here on each request is refused. The quiet one must leave no trace, while the request
    // for more rows is reported in `readFailed`; in both cases the status stays 'ready' and the
    // two threads remain.
    list.mockRejectedValue(refusal);
    await dispatch(loadThreadsView({ quiet: true }));
    expect(views().threads).toMatchObject({ status: 'ready', readFailed: null });
    await dispatch(loadThreadsView({ more: true }));
    expect(views().threads).toMatchObject({ status: 'ready', readFailed: 'more', loadingMore: false });
    expect(threadIds()).toEqual([100, 99]);
  });

  // The badge request starts second but is answered first. The late response still supplies its 5
  // rows, yet its counts (1 unread, 5 in total) must not replace the newer 0 and 4.
  it('shows the number of unread threads from the latest request, even if an earlier request gets its response later', async () => {
    const { response, give } = pendingResponse();
    list.mockReturnValueOnce(response);
    const reading = dispatch(loadThreadsView());
    list.mockResolvedValueOnce({ threads: [], total_count: 4, unread_thread_count: 0 });
    await dispatch(refreshThreadsBadge());
    give({ threads: threads(100, 5), total_count: 5, unread_thread_count: 1 });
    await reading;
    expect([threadIds().length, views().unreadThreadCount, views().threads.totalCount]).toEqual([5, 0, 4]);
  });

  // The first page is requested and answered while the request for the older page is still
  // pending. That reload must not make the older response count as outdated, or thread 98 would be
  // missing.
  it('adds the next page of threads even if the first page was loaded again during the request', async () => {
    list.mockResolvedValueOnce({ threads: threads(100, 2), next_before: 99 });
    await dispatch(loadThreadsView());
    const { response, give } = pendingResponse();
    list.mockReturnValueOnce(response);
    const more = dispatch(loadThreadsView({ more: true }));
    list.mockResolvedValueOnce({ threads: threads(100, 2), next_before: 99 });
    await dispatch(loadThreadsView({ quiet: true }));
    give({ threads: threads(98, 1), next_before: null });
    await more;
    expect(threadIds()).toEqual([100, 99, 98]);
  });

  it('ignores a response with threads if the user has signed out since the request', async () => {
    const { response, give } = pendingResponse();
    list.mockReturnValueOnce(response);
    const reading = dispatch(loadThreadsView());
    // The reset stands for signing out while the request is pending. Its response belongs to the
    // earlier session, so none of its rows may reach the cleared list.
    dispatch({ type: 'navigation/resetStates' });
    give({ threads: threads(100, 2) });
    await reading;
    expect(threadIds()).toEqual([]);
  });

  it('updates the list of followed threads when a reply is deleted, a thread is read or deleted, or the user leaves the room', async () => {
    list.mockResolvedValue({ threads: threads(100, 3), total_count: 3 });
    await dispatch(loadThreadsView());
    // Requests that the events below may cause now bring no data, so the expected changes come
    // from the events alone.
    list.mockResolvedValue(undefined);
    const line = { rootServerId: 100, replyCount: 2, lastReplyAt: 1, repliers: [] };
    // Removing reply 1100 leaves 2100 as the only latest reply. The new reply count of 2 also caps
    // the unread count, which falls from 5 to 2.
    await dispatch(announce('messageRemoved', { roomId: 5, serverId: 1100, removed: null, parentThread: line }));
    expect(views().threads.rows[0]).toMatchObject({ replyCount: 2, unread: 2, latestReplies: [{ serverId: 2100 }] });
    await dispatch(announce('threadRead', { roomId: 5, rootId: 99 }));
    expect(views().threads.rows[1]?.unread).toBe(0);
    // A thread without replies leaves the list, and the total falls with it from 3 to 2. Leaving
    // room 5 then removes the other two, which brings the total to 0.
    dispatch(actions.threadLineChanged({ ...line, replyCount: 0 }));
    expect([threadIds(), views().threads.totalCount]).toEqual([[99, 98], 2]);
    await dispatch(announce('roomLeft', { roomId: 5, chatId: null }));
    expect([threadIds(), views().threads.totalCount]).toEqual([[], 0]);
  });

  // The thread goes only if the server answers that the user no longer follows it. A successful
  // answer with `following: true` keeps the row and is not an error.
  it.each([
    ['no longer contains it', { following: false }, [], null],
    ['still contains it if the server says so', { following: true }, [100], null],
    ['still contains it, and shows the error, if the server refuses', refusal, [100], 'Not now.'],
  ])('when the user unfollows a thread, the list of followed threads %s', async (_what, response, left, error) => {
    list.mockResolvedValueOnce({ threads: threads(100, 1) });
    await dispatch(loadThreadsView());
    const unfollow = service('unfollowThread');
    // The check is by identity, so only the `refusal` row of the table makes the request fail.
    if (response === refusal) unfollow.mockRejectedValue(response);
    else unfollow.mockResolvedValue(response);
    await dispatch(unfollowThreadAsync(toThreadCard(thread(100)) as never));
    // The last value must be empty for each outcome, since an ID left in `unfollowing` would mark
    // the thread as still being unfollowed.
    expect([threadIds(), views().threads.error, views().threads.unfollowing]).toEqual([left, error, []]);
  });

  it('when a followed thread changes, loads the number of unread threads again, and the list of threads if it is shown', async () => {
    // The limit tells the two kinds of request apart: 1 when only the counts are wanted, 30 when a
    // page of the list is loaded.
    const limits = () => list.mock.calls.map(([, { limit }]) => limit);
    await dispatch(announce('threadsChanged', { roomId: 5, rootId: 100 }));
    expect(limits()).toEqual([1]);
    dispatch(actions.viewOpened('threads'));
    await dispatch(announce('threadsChanged', { roomId: 5, rootId: 100 }));
    // The second event adds a count request and, as the view is now open, a page request. The
    // first 1 is left from the event before the view was opened.
    expect(limits()).toEqual([1, 1, 30]);
  });

  it('if the number of unread threads changes several times during a request, loads it only once more', async () => {
    const { response, give } = pendingResponse();
    list.mockReturnValueOnce(response).mockResolvedValueOnce({ unread_thread_count: 4 });
    // The first call starts a request and the other three arrive while it is pending. They share a
    // single follow-up request, so there are 2 requests in all and the count ends at the 4 of the
    // second.
    const readings = [1, 2, 3, 4].map(() => dispatch(refreshThreadsBadge()));
    give({ unread_thread_count: 1 });
    await Promise.all(readings);
    expect([list.mock.calls.length, views().unreadThreadCount]).toEqual([2, 4]);
  });
});

describe('the list of mentions is loaded in pages, for all rooms or for a selected one', () => {
  it('when the user selects another room, ignores the response for the previous one, even if it is an error', async () => {
    // The outcomes are functions so that the rejected promise is created only when it is handed
    // over; one created earlier could be reported as an unhandled rejection.
    for (const outcome of [() => ({ mentions: [mention(1)] }), () => Promise.reject(refusal)]) {
      const { response, give } = pendingResponse();
      mentionList.mockReturnValueOnce(response).mockResolvedValueOnce({ mentions: [mention(2, 8)], unread_count: 9 });
      const first = dispatch(filterMentionsByRoom(5));
      await dispatch(filterMentionsByRoom(8));
      // The response for room 5 arrives when the list already shows room 8. Passing a rejected
      // promise to `give` makes the pending response reject as well, so the same line serves both
      // outcomes.
      give(outcome());
      await first;
      expect(views().mentions).toMatchObject({ roomId: 8, status: 'ready', error: null, rows: [{ id: 2 }] });
    }
    // This response counts only the mentions in one room, which must not replace the total number.
    expect(views().unreadMentionCount).toBe(0);
  });

  // The room may be given as text: '5' becomes the number 5, while 'all' or nothing at all becomes
  // null, which stands for every room.
  it.each([
    [undefined, null],
    ['5', 5],
    ['all', null],
  ])('opens with the mentions of all rooms, or of the given one: %s', async (given, roomId) => {
    await dispatch(openMentionsView(given));
    expect(views()).toMatchObject({ open: 'mentions', mentions: { roomId } });
    expect(mentionList).toHaveBeenLastCalledWith('t', expect.objectContaining({ roomId }));
  });

  it('when the user loads more mentions, requests those before the oldest loaded one', async () => {
    mentionList.mockResolvedValueOnce({ mentions: [mention(9), mention(8)], has_more: true, oldest_mention_id: 8 });
    await dispatch(loadMentionsView());
    // Mention 8 is in both pages and must appear once. `has_more: false` ends the list, so the
    // third load sends no request and the number of calls stays at 2.
    mentionList.mockResolvedValueOnce({ mentions: [mention(8), mention(7)], has_more: false });
    await dispatch(loadMentionsView({ more: true }));
    expect(mentionList).toHaveBeenLastCalledWith('t', { beforeId: 8, limit: 50, roomId: null });
    expect(views().mentions.rows.map(({ id }) => id)).toEqual([9, 8, 7]);
    await dispatch(loadMentionsView({ more: true }));
    expect(mentionList).toHaveBeenCalledTimes(2);
  });
});

it('shows a new mention at once, and keeps the mentions that were loaded before', async () => {
  const page = (from: number, count: number) => Array.from({ length: count }, (_, at) => mention(from - at));
  // The two pages hold mentions 100 to 51 and then 50 and 49, so 52 rows are loaded before the
  // event.
  mentionList.mockResolvedValueOnce({ mentions: page(100, 50), has_more: true, oldest_mention_id: 51 });
  await dispatch(loadMentionsView());
  mentionList.mockResolvedValueOnce({ mentions: page(50, 2), has_more: true, oldest_mention_id: 49 });
  await dispatch(loadMentionsView({ more: true }));
  dispatch(actions.viewOpened('mentions'));
  // The answer follows the limit it is asked for, so it suits a request of any size. A full page
  // of 50 holds 101 to 52, which adds one row to make 53. Its own `oldest_mention_id` of 52 must
  // not replace 49, or the next page would start too early.
  mentionList.mockImplementation(async (_token, { limit }) => ({ mentions: page(101, limit), oldest_mention_id: 52 }));
  await dispatch(announce('mentionsChanged', { roomId: 5 }));
  const { rows, hasMore, oldestId } = views().mentions;
  expect([rows.length, rows[0]?.id, hasMore, oldestId]).toEqual([53, 101, true, 49]);
});

// Each event arrives while a count request is pending, so the count of 1 may predate it. It has to
// lead to a second request, whose 0 must be the final value even though the first response arrives
// last.
it.each([
  ['was read', announce('roomMarkedRead', { roomId: 5 })],
  ['was left', announce('roomLeft', { roomId: 5, chatId: 'G5' })],
  ['was counted again', announce('roomRecounted', { roomId: 5 })],
])('shows no unread mentions if the room %s while their number was being loaded', async (_name, event) => {
  const { response, give } = pendingResponse();
  mentionList.mockReturnValueOnce(response).mockResolvedValue({ unread_count: 0 });
  const counting = dispatch(announce('mentionsChanged', { roomId: 5 }));
  await dispatch(event);
  give({ unread_count: 1 });
  await counting;
  expect([mentionList.mock.calls.length, views().unreadMentionCount]).toEqual([2, 0]);
});

// Zero, text that is not a number and a room the user cannot access must each stop before the room
// is requested, so neither the service nor the selected chat is touched.
it('opens no message if the room ID is invalid or the user has left the room', async () => {
  const getRoom = service('getRoom').mockResolvedValue(undefined);
  await dispatch(openMessageInRoom({ roomId: 0, messageId: 3 }));
  await dispatch(openMessageInRoom({ roomId: 'x', messageId: 3 }));
  await dispatch(openMentionRow({ roomAccessible: false, roomId: 5, messageId: 3, threadRootId: null } as never));
  expect([getRoom.mock.calls, getState().navigation.selectedChatId]).toEqual([[], '']);
});

it('shows that a message was edited or deleted, even if an older response arrives later', async () => {
  // The thread request is sent before the edits and deletions but answered after them, so its rows
  // still hold the old messages. The mentions are loaded by then and are changed in place.
  const { response, give } = pendingResponse();
  list.mockReturnValueOnce(response);
  mentionList.mockResolvedValueOnce({ mentions: [mention(9), mention(8)] });
  const reading = dispatch(loadThreadsView());
  await dispatch(loadMentionsView());
  await dispatch(announce('messageEdited', { roomId: 5, serverId: 100, body: 'Better' }));
  await dispatch(announce('messageEdited', { roomId: 5, serverId: 9, body: '@[Ann](mention:7) see' }));
  // The three IDs cover the places where a message can appear: 99 starts a thread, 1098 is a reply
  // in thread 98, and 8 belongs to a mention.
  for (const serverId of [99, 1098, 8]) {
    await dispatch(announce('messageRemoved', { roomId: 5, serverId, removed: null, parentThread: null }));
  }
  give({ threads: threads(100, 3) });
  await reading;
  // Thread 99 is gone, thread 100 shows the edited text with both replies, and thread 98 has kept
  // only reply 2098.
  expect(views().threads.rows.map(({ root, latestReplies }) => [root.message, latestReplies.length])).toEqual([
    ['Better', 2],
    ['Good morning', 1],
  ]);
  expect(views().mentions.rows.map(({ text }) => text)).toEqual(['@Ann see']);
});

it('when the first page of threads is loaded again, removes a thread that it no longer contains, and keeps the older pages', async () => {
  const page = (from: number, count: number) =>
    Array.from({ length: count }, (_, at) =>
      thread(from - at, { last_reply_at: new Date((from - at) * 1000).toISOString() }),
    );
  list.mockResolvedValueOnce({ threads: page(100, 30), next_before: 71 });
  await dispatch(loadThreadsView());
  list.mockResolvedValueOnce({ threads: page(70, 10), next_before: 60 });
  await dispatch(loadThreadsView({ more: true }));
  // The new first page runs from 100 to 70 without 90, which is exactly 30 threads. Thread 90 lies
  // inside that range and so is gone, whereas 69 to 61 lie beyond it and are kept. Of the 40
  // loaded threads 39 remain.
  const others = page(100, 31).filter(({ root }) => root.id !== 90);
  list.mockResolvedValueOnce({ threads: others, next_before: 70 });
  await dispatch(loadThreadsView());
  expect([threadIds().length, threadIds().includes(90)]).toEqual([39, false]);
});
