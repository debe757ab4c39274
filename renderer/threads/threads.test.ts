// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { addChats } from '../chats/lifecycle/chatUpdates';
import { toggleSavedAsync } from '../chats/views/saved/savedThunks';
import * as confirm from '../composer/confirm/confirmBroadcastIfNeeded';
import * as uploads from '../composer/uploads/uploadChatMediaAsync';
import { buildMessageMenu, type MenuEntry } from '../conversation/menu/buildMessageMenu';
import { messageMenuFlags } from '../conversation/menu/messageMenuFlags';
import { messageActionContext } from '../conversation/row/messageActionContext';
import { isUnknownKind } from '../conversation/row/messageRowValues';
import { addMessages } from '../conversation/store/messageUpdates';
import { KV } from '../foundation/KV';
import { AppNav } from '../foundation/session/AppNav';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import * as toasts from '../foundation/utils/showToast';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { addUpdatePeopleData } from '../people/addUpdatePeopleData';
import { announce } from '../realtime/featureHooks';
import { TarnisRealtimeActions } from '../realtime/TarnisRealtimeActions';
import * as clips from '../screencapture/requests/startClipReplyAsync';
import type { Message, ThreadMessage } from '../server/chatAdapters/records';
import { aChat, aMessage, messagePayload } from '../server/chatAdapters/testRecords';
import type { Payload } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import { type TasksConfig, tasksConfigLoaded } from '../tasks/tasksSlice';
import { loadOlderRepliesAsync, loadThreadPanel } from './loadThreadPanel';
import { openThreadPanel } from './openThreadPanel';
import { discardReplyDraft, readReplyDraft, returnToReplyBox, saveReplyDraft } from './replyDrafts';
import { sendThreadReplyAsync } from './sendThreadReplyAsync';
import { readThreadDrafts, threadDraftsKey, writeThreadDraft } from './threadDrafts';
import { lookAtOpenThread, reloadOpenThread } from './threadEvents';
import { handleThreadMenuAction, threadMessageMenu, toRowMessage } from './threadMessageActions';
import { deleteThreadMessageAsync, toggleThreadReactionAsync } from './threadMessageThunks';
import { isThreadPanelVisible, selectCanReply, selectReplyBox } from './threadsSelectors';
import { type ThreadPanel, threadsActions } from './threadsSlice';
import { toggleThreadFollowAsync } from './toggleThreadFollowAsync';
import { pendingReplies } from './useShownThread';
import '../chats/joinRealtime';
import './joinRealtime';

const { dispatch, getState } = store;
/**
 * The room ID and the server ID of the thread's first message, joined by a colon. Reply boxes and
 * stored drafts are looked up by this key.
 */
const KEY = '5:1';
/**
 * Must match the domain and the user ID that `beforeEach` sets, because stored drafts are kept per
 * account.
 */
const ACCOUNT = 'acme|7';
/**
 * An error in which the server explains itself. Its message, "Not now", is what the tests expect
 * to find in the panel, the reply box or the toast.
 */
const refusal = { status: 403, error: { code: 'forbidden', message: 'Not now' } };

const panel = () => getState().threads.panel;
/**
 * Replies that are still being sent live in the send bar's state and not in the panel, which is
 * why they survive closing the thread.
 */
const pending = () => pendingReplies(getState().sendBar.pendingSends, { roomId: 5, rootServerId: 1 }, undefined);
/**
 * Lists what the user would see: server IDs for replies the server knows, then the text of those
 * still being sent. With reply 20 loaded and "Hi" on its way, the result is [20, 'Hi']. Null if no
 * thread is open.
 */
const shown = () =>
  panel() && [...(panel()?.replies ?? []), ...pending()].map(({ serverId, message }) => serverId ?? message);
/**
 * Reads the panel at the moment of the call, so a thread must be open. The cast hides a null panel
 * from the type checker.
 */
const send = (text: string) => dispatch(sendThreadReplyAsync(panel() as ThreadPanel, { text }));
/**
 * The summary of the thread that the conversation keeps on the first message. It is separate from
 * the panel and exists even when the thread is closed, so many tests check that both agree.
 */
const line = () => getState().messages.byId.get('root')?.thread;
/**
 * Reads the draft from local storage, whereas `readReplyDraft` asks the store. The two can differ
 * while a returned reply waits in the box.
 */
const draft = () => readThreadDrafts(ACCOUNT, Date.now())[KEY]?.body;

/**
 * Builds the server's form of a reply to message 1. The client ID follows from the number, for
 * example "u21" for 21, so two calls with the same number describe the same reply unless `members`
 * overrides it.
 */
const reply = (id: number, members: Payload = {}) =>
  messagePayload({ id, client_uuid: `u${id}`, parent_message_id: 1, in_thread: true, thread_only: true, ...members });

/**
 * Builds a response of the server. By default the count equals the number of replies given, so a
 * test that wants a partly loaded thread passes a higher `reply_count` together with `has_more:
 * true`.
 */
const thread = (ids: number[], members: Payload = {}) => ({
  parent: messagePayload({ id: 1 }),
  replies: ids.map((id) => reply(id)),
  reply_count: ids.length,
  has_more: false,
  following: true,
  last_read_reply_id: null,
  ...members,
});

/**
 * The answer stays in force for all later requests until a test sets another one, so it must be
 * set before the load that should receive it.
 */
const respondWith = (value: unknown) => vi.spyOn(chatService, 'showThread').mockResolvedValue(value as never);
const open = () => dispatch(openThreadPanel({ chatId: 'G5', roomId: 5, messageServerId: 1 }));
/**
 * Plays the part of a push event about a reply. The returned promise lets a test wait for the
 * listeners that `joinRealtime` has registered.
 */
const arrive = (message: Payload, isSelf = false) =>
  dispatch(announce('threadReplied', { chatId: 'G5', roomId: 5, message, isSelf }));

// The store, local storage and the global flags are shared by all tests, so each test starts by
// resetting them. The order matters: the old session ends before the new credentials are set, and
// the chat exists before its message is added and the chat is selected.
beforeEach(() => {
  // Comes first because some tests install fake timers, and a later test that waits for real time
  // would hang with them.
  vi.useRealTimers();
  localStorage.clear();
  AppNav.Set('domain', 'acme');
  AppNav.Set('UserID', '7');
  endSession();
  KV.isServerDown = false;
  dispatch({ type: 'navigation/resetStates' });
  // User 7 is the signed-in user, so payloads with `user_id: 7` are the user's own replies. The
  // token "t" is what requests are expected to carry.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ messageIds: ['root'] }) }));
  // This is the message whose `thread` member `line` reads. Its server ID, 1, is the parent of the
  // replies that `reply` builds.
  dispatch(addMessages({ root: aMessage({ id: 'root', serverId: 1 }) }));
  dispatch(navigationSliceActions.selectChat('G5'));
});

it('restricted users can’t reply in threads', () => {
  dispatch(addChats({ G5: aChat({ canReplyInThread: true }) }));
  expect(selectCanReply(getState(), 'G5')).toBe(true);
  // The chat still allows replies in threads at this point, so the second result shows that the
  // restriction on the person outweighs the chat's permission.
  dispatch(addUpdatePeopleData({ id: 7, name: 'Me', isRestricted: true }));
  expect(selectCanReply(getState(), 'G5')).toBe(false);
});

describe('loading a thread', () => {
  it('when the newest replies are loaded again, keeps the older ones only if no reply is missing in between', async () => {
    respondWith(thread([20, 21], { has_more: true, reply_count: 4 }));
    await open();
    respondWith(thread([18, 19]));
    await dispatch(loadOlderRepliesAsync());
    expect(shown()).toEqual([18, 19, 20, 21]);

    // Reply 22 arrives after the request has started and is missing from the response. It must be
    // kept, and the count becomes 4 + 1 = 5.
    vi.spyOn(chatService, 'showThread').mockImplementation(async () => {
      await arrive(reply(22));
      return thread([20, 21], { has_more: true, reply_count: 4 }) as never;
    });
    await dispatch(loadThreadPanel());
    expect(shown()).toEqual([18, 19, 20, 21, 22]);
    // The response says that older replies exist, but 18 and 19 are already loaded and nothing
    // precedes them. `hasMore` therefore keeps the value from the earlier load of older replies.
    expect(panel()).toMatchObject({ replyCount: 5, hasMore: false });

    // The server no longer has the newest reply, but no event has reported its deletion.
    respondWith(thread([20, 21], { has_more: true, reply_count: 4 }));
    // Reply 22 is dropped this time, because it was there before the request began and the
    // response doesn't list it. The older replies stay, since the response still overlaps with
    // them at 20 and 21.
    await dispatch(loadThreadPanel());
    expect(shown()).toEqual([18, 19, 20, 21]);

    // The response says that there are no replies before 20, so 18 and 19 were deleted.
    respondWith(thread([20, 21]));
    await dispatch(loadThreadPanel());
    expect(shown()).toEqual([20, 21]);

    // None of the loaded replies appears in this response, so an unknown number may lie between 21
    // and 90. Keeping the old ones would show a gap as if the thread were complete.
    respondWith(thread([90, 91], { has_more: true, reply_count: 74 }));
    await dispatch(loadThreadPanel());
    expect(shown()).toEqual([90, 91]);
    expect(panel()).toMatchObject({ replyCount: 74, hasMore: true });
  });

  it('unloads the older replies of a long thread, and loads them again when the user asks for them', async () => {
    // The IDs run from 20 to 169. Releasing keeps the newest 100 of them, which start at 70.
    const ids = Array.from({ length: 150 }, (_, index) => 20 + index);
    respondWith(thread(ids));
    await open();
    dispatch(threadsActions.olderReleased());
    expect(shown()).toEqual(ids.slice(50));
    respondWith(thread(ids.slice(0, 50)));
    await dispatch(loadOlderRepliesAsync());
    // The fourth argument holds the options of the request. Older replies are requested before ID
    // 70, the oldest one that is still loaded, so the 50 released replies fit without a gap or a
    // duplicate.
    expect(vi.mocked(chatService.showThread).mock.lastCall?.[3]).toMatchObject({ beforeId: ids[50] });
    expect(shown()).toEqual(ids);
  });

  it('shows an error if a thread can’t be loaded, but keeps replies that are already shown', async () => {
    vi.spyOn(chatService, 'showThread').mockRejectedValue(refusal);
    await open();
    // Nothing was loaded before this error, so the panel has only the error to show. After a
    // successful load, the same error leaves the status at "ready".
    expect(panel()).toMatchObject({ status: 'failed', error: 'Not now' });
    respondWith(thread([20]));
    await dispatch(loadThreadPanel());
    vi.spyOn(chatService, 'showThread').mockRejectedValue(refusal);
    await dispatch(loadThreadPanel());
    expect(panel()?.status).toBe('ready');
  });

  it("closes a thread that the server no longer has, and doesn't treat this as an error", async () => {
    respondWith(thread([20]));
    await open();
    // The code tells the two cases apart by the kind of error: the 403 in the test above keeps the
    // panel, while this 404 for a missing message closes it.
    vi.spyOn(chatService, 'showThread').mockRejectedValue({ status: 404, error: { code: 'message_not_found' } });
    await dispatch(reloadOpenThread());
    expect(panel()).toBeNull();
  });

  it('if the user follows a thread while it is loading, keeps this choice when the response arrives', async () => {
    vi.spyOn(chatService, 'followThread').mockResolvedValue({ following: true } as never);
    // The choice is made inside the mock, which places it after the request was sent and before
    // its answer. The answer still says `following: false`, and applying it would undo what the
    // user just did.
    vi.spyOn(chatService, 'showThread').mockImplementation(async () => {
      await dispatch(toggleThreadFollowAsync());
      return thread([20], { following: false }) as never;
    });
    await open();
    expect([panel()?.following, line()?.following]).toEqual([true, true]);
  });

  it('when a thread is opened with the ID of one of its replies, loads the whole thread', async () => {
    // When asked for reply 20, the server treats it as the start of a thread without replies. Its
    // parent ID, 1, tells the loader which thread to request next.
    const ownThread = thread([], { parent: reply(20) });
    vi.spyOn(chatService, 'showThread').mockImplementation(
      async (_token, _room, id) => (id === 20 ? ownThread : thread([20, 21])) as never,
    );
    await dispatch(openThreadPanel({ chatId: 'G5', roomId: 5, messageServerId: 20, highlightServerId: 20 }));
    // The highlight stays on reply 20 while the root changes to 1, so the user still lands on the
    // reply they opened.
    expect(panel()).toMatchObject({ status: 'ready', rootServerId: 1, highlightServerId: 20 });
    expect(shown()).toEqual([20, 21]);
  });

  // Each row gives the title, the members that override the default response, and the expected
  // position of the line. In the first row, 21 comes right after the last read reply but is the
  // user's own, so the line goes above 22.
  it.each([
    ['the first unread reply by somebody else', { last_read_reply_id: 20 }, 22],
    ['no reply if the user doesn’t follow the thread', { last_read_reply_id: 20, following: false }, null],
    ['no reply if the last read reply is unknown', { last_read_reply_id: undefined }, null],
  ])('shows the "new messages" line above %s', async (_which, members, marked) => {
    // `members` is spread last, and a member that is explicitly undefined still replaces the
    // default null. That is how the third row produces an unknown last read reply.
    const replies = [reply(20), reply(21, { user_id: 7 }), reply(22)];
    respondWith(thread([], { replies, ...members }));
    await open();
    expect(panel()?.newLineServerId).toBe(marked);
  });
});

describe('receiving a reply', () => {
  it('counts a sent reply only once, although the server reports it in an event and in the response', async () => {
    respondWith(thread([20]));
    await open();
    // The steps inside the mock fix the order: the reply is shown as pending, then the event
    // arrives, and only then the response. Both carry the client ID of the pending reply, which
    // links all three.
    vi.spyOn(chatService, 'sendMessage').mockImplementation(async (_token, _room, { clientUuid }) => {
      expect(shown()).toEqual([20, 'Hi']);
      await arrive(reply(21, { user_id: 7, client_uuid: clientUuid, body: 'Hi', parent_replies_count: 2 }), true);
      return reply(21, { client_uuid: clientUuid, body: 'Hi' }) as never;
    });
    await send(' Hi ');
    // The pending "Hi" is replaced by reply 21 and doesn't stay beside it. The count is 2 because
    // the event already contained the new total and the response adds nothing.
    expect(shown()).toEqual([20, 21]);
    expect(panel()).toMatchObject({ replyCount: 2 });
    expect(line()).toMatchObject({ replyCount: 2, following: true });
  });

  it('counts a voice note in a closed thread only once if the response arrives after the event', async () => {
    // No thread is opened here, so there is no list of replies in which a duplicate could be
    // found. The count must still not rise to 3.
    const note = reply(21, { user_id: 7 });
    await arrive({ ...note, parent_replies_count: 2 }, true);
    // The second announcement has the same IDs but no total, as a response would. It must be
    // recognised as the same reply instead of being counted again.
    await arrive(note, true);
    expect(line()).toMatchObject({ replyCount: 2 });
  });

  it('if a new reply gets a reaction or is deleted before the server’s response arrives, the response doesn’t undo this', async () => {
    respondWith(thread([20]));
    await open();
    const { messageDeleted, messageReacted } = TarnisRealtimeActions;
    const post = vi.spyOn(chatService, 'sendMessage');
    post.mockImplementationOnce(async (_token, _room, { clientUuid }) => {
      // The event adds the reply first, so that the reaction has a message to attach to. The
      // response was composed before the reaction and lists none, yet the 👍 of user 8 must remain.
      await arrive(reply(21, { user_id: 7, client_uuid: clientUuid }), true);
      dispatch(messageReacted({ room_id: 5, message_id: 21, reactions: [{ emoji: '👍', user_ids: [8] }] }));
      return reply(21, { client_uuid: clientUuid, reactions: [] }) as never;
    });
    await send('Hi');
    expect(panel()?.replies[1]?.reactions).toEqual([{ key: '👍', user_ids: [8] }]);

    post.mockImplementationOnce(async (_token, _room, { clientUuid }) => {
      // The deletion is reported before the client has learned from the response that its reply is
      // number 22. The deletion must be remembered, or the response would bring the reply back.
      dispatch(messageDeleted({ room_id: 5, id: 22 }));
      return reply(22, { client_uuid: clientUuid }) as never;
    });
    await send('Never mind');
    expect(shown()).toEqual([20, 21]);
  });

  it('marks a thread as read 1.5 seconds after the newest reply has arrived, and retries after an error', async () => {
    respondWith(thread([20]));
    await open();
    // Installed after the thread has opened, so that loading runs in real time and only the delay
    // before marking is controlled by the test.
    vi.useFakeTimers();
    KV.isOnFocus = true;
    const markRead = vi.spyOn(chatService, 'markThreadRead').mockResolvedValue(undefined);
    // Only the first request fails. The default set on the line before answers the retry.
    markRead.mockRejectedValueOnce({ status: 503 });
    await arrive(reply(21));
    vi.advanceTimersByTime(1000);
    await arrive(reply(22));
    // Reply 22 came 1000 ms after 21 and restarted the wait. The request is therefore due at 2500
    // ms, not at 1500 ms, and at 2499 ms nothing has been sent.
    vi.advanceTimersByTime(1499);
    expect(markRead).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(markRead).toHaveBeenCalledWith('t', 5, 1);
    // The asynchronous variant also lets promises settle between timers, which the retry needs
    // because it is scheduled only after the failed request has been rejected.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(markRead).toHaveBeenCalledTimes(2);
  });

  it('moves the "new messages" line to the first reply that arrives while another view covers the thread', async () => {
    // With 0 as the last read reply, every reply counts as unread, so the line starts above 20. A
    // reply that arrives while the thread is visible doesn't move it.
    respondWith(thread([20], { last_read_reply_id: 0 }));
    await open();
    await arrive(reply(21));
    expect(panel()?.newLineServerId).toBe(20);
    dispatch(threadsActions.newLineRemoved(1));
    // Covers the thread without closing it. Reply 22 is the first that the user can't see, so it
    // gets the line, and 23 must not take it over.
    dispatch(navigationSliceActions.toggleDrivePanel(true));
    for (const id of [22, 23]) await arrive(reply(id));
    expect(panel()?.newLineServerId).toBe(22);
  });

  it('marks new replies as read when the user returns to the thread', async () => {
    respondWith(thread([20]));
    await open();
    vi.useFakeTimers();
    // The spy may still hold calls from opening the thread, so they are cleared before counting
    // starts.
    const markRead = vi.spyOn(chatService, 'markThreadRead').mockClear().mockResolvedValue(undefined);
    const later = () => vi.advanceTimersByTimeAsync(1500);
    // Returns to the thread, waits for the full delay and reports how many requests were sent.
    // `splice(0)` also empties the list, so each call counts only what happened since the one
    // before.
    const back = async () => {
      dispatch(lookAtOpenThread());
      await later();
      return markRead.mock.calls.splice(0).length;
    };
    KV.isOnFocus = false;
    await arrive(reply(21));
    await later();
    expect(await back()).toBe(0);
    KV.isOnFocus = true;
    // The first return marks reply 21 as read. The second finds nothing new and sends no request.
    // The array elements are evaluated from left to right, so the order is certain.
    expect([await back(), await back()]).toEqual([1, 0]);
    dispatch(navigationSliceActions.toggleDrivePanel(true));
    await arrive(reply(22));
    await later();
    // The window has the focus here, but the drive panel covers the thread. Both conditions must
    // hold before replies count as read.
    expect(await back()).toBe(0);
    dispatch(navigationSliceActions.toggleDrivePanel(false));
    expect(await back()).toBe(1);
  });

  it('loads the text of a new reply if the event about the reply doesn’t contain it', async () => {
    respondWith(thread([]));
    await open();
    dispatch(
      threadsActions.replyReceived({
        rootServerId: 1,
        reply: { ...panel()?.root, serverId: 21, message: 'Long' } as never,
      }),
    );
    const read = vi
      .spyOn(chatService, 'readOneMessage')
      .mockResolvedValue(reply(21, { body: 'Long and whole' }) as never);
    await arrive(reply(21, { body: '', body_omitted: true }));
    expect(read).toHaveBeenCalledOnce();
    // The text is loaded in the background after the event has been handled, so the test polls for
    // it instead of reading it once.
    await vi.waitFor(() => expect(panel()?.replies.at(-1)?.message).toBe('Long and whole'));
  });

  it('if the text of a new reply can’t be loaded, loads the thread again instead of showing the reply as unsupported', async () => {
    respondWith(thread([]));
    await open();
    vi.spyOn(chatService, 'readOneMessage').mockRejectedValue({ status: 503 });
    // Set after the thread has opened as empty, so only the reload that follows the failed request
    // can receive this answer.
    respondWith(thread([21], { replies: [reply(21, { body: 'Long and whole' })] }));
    await arrive(reply(21, { body: '', body_omitted: true }));
    const arrived = panel()?.replies[0] as ThreadMessage;
    // Between the event and the reload, the reply has no text at all. It must not be taken for a
    // kind of message that the app can't display.
    expect(isUnknownKind(toRowMessage(arrived, panel() as ThreadPanel))).toBe(false);
    await vi.waitFor(() => expect(panel()?.replies[0]?.message).toBe('Long and whole'));
  });
});

describe('sending a reply', () => {
  const file = (name: string) => ({ id: name, type: 'filePathOther' as const, fileObj: new File(['x'], name) });
  const files = () => selectReplyBox(getState(), KEY).files.map(({ fileObj }) => fileObj.name);
  // Replaces the upload with a fixed outcome per file. Media IDs are the positions counted from 1,
  // and only uploaded files get into `mediaIds`: for "uploaded", "failed" the result is [1], while
  // `items` still describes both.
  const upload = (...statuses: ('uploaded' | 'failed')[]) => {
    const items = statuses.map((status, place) => ({
      status,
      mediaId: place + 1,
      fileName: 'f',
      mimeType: '',
      fileSize: 1,
    }));
    const mediaIds = items.filter(({ status }) => status === 'uploaded').map(({ mediaId }) => mediaId);
    vi.spyOn(uploads, 'uploadChatMediaAsync').mockReturnValue((async () => ({ mediaIds, items })) as never);
  };
  // One mock serves all tests of this group, so calls are counted here. `beforeEach` resets it and
  // then makes it answer with reply 21, unless a test sets another behaviour.
  const sendMessage = vi.fn();
  const box = () => selectReplyBox(getState(), KEY);

  beforeEach(async () => {
    vi.spyOn(toasts, 'showToast').mockReturnValue('');
    vi.spyOn(chatService, 'sendMessage').mockImplementation(sendMessage);
    sendMessage.mockReset().mockResolvedValue(reply(21));
    respondWith(thread([20]));
    await open();
  });

  it('shows a reply in its thread while it is being sent, even after the thread was closed and opened again', async () => {
    sendMessage.mockImplementation(async () => {
      // Gives the sending code a turn to finish its synchronous steps, so the new draft is typed
      // after the reply has left the box.
      await Promise.resolve();
      dispatch(saveReplyDraft(KEY, 'And then'));
      dispatch(threadsActions.panelClosed());
      await open();
      // The thread has been closed and loaded again, and the server doesn't know "Hi" yet. It is
      // still shown because it comes from the pending sends, and the text typed afterwards is not
      // mixed up with it.
      expect([shown(), draft()]).toEqual([[20, 'Hi'], 'And then']);
      return reply(21);
    });
    await send('Hi');
    expect([shown(), draft()]).toEqual([[20, 21], 'And then']);
  });

  it('if the server refuses a reply, puts it back into the reply box and shows the error, even if the thread is closed', async () => {
    dispatch(threadsActions.alsoSendChanged(true));
    sendMessage.mockImplementation(async () => {
      await Promise.resolve();
      dispatch(saveReplyDraft(KEY, 'And then'));
      dispatch(threadsActions.panelClosed());
      throw refusal;
    });
    await send('Hi');
    // The refused text returns separately from what the user has typed since, so neither
    // overwrites the other in the box.
    await vi.waitFor(() => expect(box()).toMatchObject({ returnedText: 'Hi', error: 'Not now' }));
    // The store still has only the newer text as the draft, whereas local storage holds both, with
    // the returned text first. Nothing would be lost if the page were reloaded now.
    expect([draft(), dispatch(readReplyDraft(KEY)), pending()]).toEqual(['Hi\nAnd then', 'And then', []]);
    const words = "A reply couldn't be sent. You'll find it in its thread. Not now";
    expect(toasts.showToast).toHaveBeenCalledWith(words, 'error');
  });

  it('empties the reply box when the user discards a reply that could not be sent', () => {
    dispatch(returnToReplyBox({ draftKey: KEY, text: 'Hi', items: [file('a')], reason: 'Not now' }));
    dispatch(discardReplyDraft(KEY));
    // Discarding must clear both places. If the stored draft remained, the text would come back
    // when the thread is opened again.
    expect([box(), draft()]).toEqual([{ files: [], returnedText: null, error: null }, undefined]);
  });

  it('uses the same ID whenever a reply is sent again after a lost response', async () => {
    vi.useFakeTimers();
    // Only sending the message fails. All other requests succeed.
    vi.stubGlobal('fetch', async () => Response.json({}));
    sendMessage.mockRejectedValue(new TypeError('Failed to fetch'));
    for (const calls of [15, 30]) {
      // Not awaited yet: the pauses between attempts run on fake timers, so the promise can settle
      // only once the time has been advanced.
      const sending = send('Hi');
      await vi.advanceTimersByTimeAsync(62_000);
      await sending;
      // The mock isn't reset between the rounds, so the calls add up: 15 attempts for the first
      // send and 15 more for the second.
      expect([sendMessage.mock.calls.length, draft()]).toEqual([calls, 'Hi']);
      // Takes the returned text out of the box, as the reply box does when it shows it. The next
      // round then sends "Hi" again as the same reply.
      dispatch(threadsActions.boxTextTaken(KEY));
    }
    // All 30 requests carry one client ID. A lost response leaves open whether the server has
    // stored the reply, and a new ID would make a second copy possible.
    expect(new Set(sendMessage.mock.calls.map(([, , { clientUuid }]) => clientUuid)).size).toBe(1);
  });

  // The columns are the title, the text, the outcome per file, the number of messages sent and the
  // files left in the box. Without text, at least one uploaded file is needed to send anything, as
  // the first two rows show. In the third row the text is enough by itself.
  it.each([
    ['keeps its files when none could be uploaded', '', ['failed', 'failed'], 0, ['a', 'b']],
    ['keeps the file that could not be uploaded', '', ['uploaded', 'failed'], 1, ['b']],
    ['sends its text without the files that were refused', 'Look', ['failed', 'failed'], 1, ['a', 'b']],
  ] as const)('the reply box %s', async (_what, text, statuses, sends, left) => {
    dispatch(threadsActions.boxFilesChanged({ draftKey: KEY, files: [file('a'), file('b')] }));
    upload(...statuses);
    await send(text);
    expect(sendMessage).toHaveBeenCalledTimes(sends);
    expect(files()).toEqual(left);
  });

  it('a reply goes to its own thread and to the channel, even if the user opens another thread while it is being sent', async () => {
    dispatch(threadsActions.alsoSendChanged(true));
    dispatch(threadsActions.boxFilesChanged({ draftKey: KEY, files: [file('a')] }));
    // The confirmation is the pause in which the user moves to another thread. Everything that
    // describes the reply has to be read before it, because afterwards the panel shows something
    // else.
    vi.spyOn(confirm, 'confirmBroadcastIfNeeded').mockReturnValue(async () => {
      await dispatch(openThreadPanel({ chatId: 'G5', roomId: 5, messageServerId: 2 }));
      return true;
    });
    upload('uploaded');
    await send('Lunch @here');
    // The target, the channel option and the file all belong to the thread in which the reply was
    // written, not to the one opened during the confirmation.
    expect(sendMessage.mock.calls[0]?.[2]).toMatchObject({
      body: 'Lunch @here',
      parentMessageId: 1,
      alsoSendToChannel: true,
      mediaIds: [1],
    });
    expect(panel()?.alsoSend).toBe(false);
  });
});

it('keeps the drafts of up to fifty replies, for thirty days', () => {
  const now = Date.now();
  const month = 30 * 24 * 60 * 60 * 1000;
  // Three entries that reading must skip: one is a second past the limit of thirty days, one has
  // no text, and one has a time that isn't a number.
  const stored = {
    old: { body: 'x', at: now - month - 1000 },
    blank: { body: '', at: now },
    odd: { body: 'x', at: '1' },
  };
  localStorage.setItem(threadDraftsKey(ACCOUNT), JSON.stringify(stored));
  expect(readThreadDrafts(ACCOUNT, now)).toEqual({});
  for (let key = 0; key < 51; key += 1) {
    // Gives each draft a time of its own, one millisecond apart. With equal times it would be
    // undecided which draft is the oldest.
    vi.spyOn(Date, 'now').mockReturnValue(now + key);
    writeThreadDraft(ACCOUNT, `5:${key}`, 'x');
  }
  const kept = Object.keys(readThreadDrafts(ACCOUNT, now));
  // The 51st draft exceeds the limit, so the oldest one, "5:0", is dropped and the newest one,
  // "5:50", is kept.
  expect([kept.length, kept.includes('5:0'), kept.includes('5:50')]).toEqual([50, false, true]);
  // A draft of blanks counts as empty and removes its entry. After the last one, the storage key
  // itself is gone and no empty object stays behind.
  for (const key of kept) writeThreadDraft(ACCOUNT, key, ' ');
  expect(localStorage.getItem(threadDraftsKey(ACCOUNT))).toBeNull();
});

describe('actions on a message in a thread', () => {
  beforeEach(async () => {
    vi.spyOn(toasts, 'showToast').mockReturnValue('');
    respondWith(thread([20, 21]));
    await open();
  });

  it('shows a deleted reply again, and counts it again, when the server refuses to delete it', async () => {
    vi.spyOn(chatService, 'deleteMessage').mockImplementation(async () => {
      // Checked while the request is under way: the reply has already disappeared and the count
      // has gone from 2 to 1, before the server has answered.
      expect([shown(), line()?.replyCount]).toEqual([[21], 1]);
      throw refusal;
    });
    expect(await dispatch(deleteThreadMessageAsync({ serverId: 20 }))).toBe(false);
    // Reply 20 is back in its old place before 21, not at the end. The conversation's line and the
    // panel must both return to 2, since each has its own count.
    expect([shown(), line()?.replyCount, panel()?.replyCount]).toEqual([[20, 21], 2, 2]);
    expect(toasts.showToast).toHaveBeenCalledWith('Not now', 'error');
  });

  it('removes a new reaction if the server refuses it', async () => {
    const reactions = () => panel()?.replies[0]?.reactions;
    // The first reaction is accepted and the second refused. Undoing the second must leave the
    // first alone, so the whole list can't simply be emptied.
    vi.spyOn(chatService, 'addReaction').mockResolvedValueOnce(undefined).mockRejectedValueOnce(refusal);
    await dispatch(toggleThreadReactionAsync({ serverId: 20, emoji: '👍' }));
    await dispatch(toggleThreadReactionAsync({ serverId: 20, emoji: '🎉' }));
    expect(reactions()).toEqual([{ key: '👍', user_ids: [7] }]);
  });

  it('keeps a reaction and the saved mark that the user adds to a reply while the thread is loading again', async () => {
    vi.spyOn(chatService, 'addReaction').mockResolvedValue(undefined);
    vi.spyOn(chatService, 'saveMessage').mockResolvedValue({ saved: true });
    // Both changes happen after the request was sent, and the response knows of neither. They
    // touch different replies, so the check covers each kind of change separately.
    vi.spyOn(chatService, 'showThread').mockImplementationOnce(async () => {
      await dispatch(toggleThreadReactionAsync({ serverId: 20, emoji: '👍' }));
      await dispatch(toggleSavedAsync({ roomId: 5, serverId: 21, save: true }));
      return thread([20, 21]) as never;
    });
    await dispatch(loadThreadPanel());
    expect(panel()?.replies).toMatchObject([{ reactions: [{ key: '👍', user_ids: [7] }] }, { saved: true }]);
  });

  it('removes a reply when another user deletes it, and shows the new number of replies in the conversation', async () => {
    // The event brings the new total of 1, which replaces the count instead of lowering it by one.
    // It says nothing about following, so that value has to survive the update.
    const parentThread = { rootServerId: 1, replyCount: 1, lastReplyAt: 5, repliers: [] };
    await dispatch(announce('messageRemoved', { roomId: 5, serverId: 21, removed: null, parentThread }));
    expect([shown(), panel()?.replyCount, line()]).toEqual([
      [20],
      1,
      expect.objectContaining({ replyCount: 1, following: true }),
    ]);
  });

  it('posts a clip in the thread, even if the user replies to one of its replies', async () => {
    respondWith(thread([20]));
    await open();
    const record = vi.spyOn(clips, 'startClipReplyAsync');
    const msg = toRowMessage(panel()?.replies[0] as ThreadMessage, panel() as ThreadPanel);
    dispatch(handleThreadMenuAction({ msg, choice: { action: 'reply_with_clip' }, onRequestDelete() {} }));
    // The clip is started from reply 20, but its parent is 1. Threads have a single level, so an
    // answer to a reply belongs to the first message.
    expect(record).toHaveBeenCalledWith(expect.objectContaining({ parentMessageId: 1, inThread: true }));
  });

  it('the menu of a reply has no entries that work only in the conversation, such as the one that creates a task', () => {
    // Task creation is switched on so that the conversation's menu offers it. Otherwise its
    // absence from the thread's menu would prove nothing.
    dispatch(tasksConfigLoaded({ enabled: true, canCreate: true } as TasksConfig));
    const [msg] = (panel()?.replies ?? []).map((each) => toRowMessage(each, { chatId: 'G5', roomId: 5 }));
    // Entries without an action give an empty array, which `flatMap` drops. What remains is the
    // list of actions in the order of the menu.
    const offered = (entries: MenuEntry[]) => entries.flatMap((entry) => ('action' in entry ? [entry.action] : []));
    const here = offered(threadMessageMenu(getState(), msg as Message));
    const there = offered(buildMessageMenu(messageMenuFlags(messageActionContext(getState(), msg as Message))));
    expect(there).toContain('create_task');
    expect(here).toEqual(['save', 'remind', 'pin', 'forward', 'copy_message', 'copy_link', 'translate']);
  });

  it('lets the author edit a reply, unless the chat is archived', () => {
    dispatch(authSliceActions.configSuccess({ conf: { AllowEditChatMessages: true } }));
    const [reply] = (panel()?.replies ?? []).map((each) => toRowMessage(each, { chatId: 'G5', roomId: 5 }));
    // User 7 is the signed-in user, so this copy of the reply counts as the user's own.
    const own = { ...reply, userId: 7, createdAt: Date.now() } as Message;
    // Builds the menu from the current state at each call, so the second check sees the chat after
    // it has been archived.
    const canEdit = () =>
      threadMessageMenu(getState(), own).some((entry) => 'action' in entry && entry.action === 'edit');
    expect(canEdit()).toBe(true);
    dispatch(addChats({ G5: aChat({ archived: true }) }));
    expect(canEdit()).toBe(false);
  });

  it('offers "Download all" while one of the files is being downloaded', () => {
    const file = { id: 3, name: 'plan.pdf', downloadUrl: 'https://acme.example.com/3' };
    const msg = aMessage({ id: 'm', serverId: 20, attachment: file, attachments: [file, { ...file, id: 4 }] as never });
    // File 3 of the message is at 40 percent, while file 4 isn't being downloaded. One running
    // download must not hide the entry that fetches both.
    dispatch({ type: 'fileDownloads/fileDownloadProgress', payload: { id: 'm', fileId: 3, percent: 40 } });
    expect(threadMessageMenu(getState(), msg)).toContainEqual({
      type: 'item',
      action: 'download_attachment',
      labelKey: 'download_all_word',
    });
  });

  it('closes the thread when its first message is deleted, tells the user, and keeps their unsent reply', async () => {
    const remove = () =>
      dispatch(announce('messageRemoved', { roomId: 5, serverId: 1, removed: null, parentThread: null }));
    dispatch(saveReplyDraft('5:1', 'I think that'));
    await remove();
    expect(panel()).toBeNull();
    expect(toasts.showToast).toHaveBeenCalledWith('chat_reply_target_removed', 'info', expect.anything());
    expect(dispatch(readReplyDraft('5:1'))).toBe('I think that');
  });
});

it('hides a thread while another view covers it, and closes it when another chat is opened', async () => {
  respondWith(thread([20]));
  await open();
  expect(isThreadPanelVisible(getState())).toBe(true);
  dispatch(navigationSliceActions.toggleNotepadPanel(true));
  // A covered thread keeps its loaded data and is only hidden. Selecting another chat, by
  // contrast, clears the panel.
  expect([isThreadPanelVisible(getState()), panel()?.status]).toEqual([false, 'ready']);
  dispatch(navigationSliceActions.selectChat('G6'));
  expect(panel()).toBeNull();
});

describe('opening a thread at an old reply', () => {
  // The IDs run from 20 to 149.
  const all = Array.from({ length: 130 }, (_each, place) => 20 + place);
  // Returns at most 50 replies before the given ID, as a server with pages would. Without an ID
  // the limit is infinite, which gives 100 to 149. For 100 it gives 50 to 99, and for 50 the
  // remaining 20 to 49 with `has_more: false`.
  const older = (beforeId = Number.POSITIVE_INFINITY) => {
    const before = all.filter((id) => id < beforeId);
    return thread(before.slice(-50), { has_more: before.length > 50, reply_count: 130 });
  };

  it('loads older replies until the requested reply is shown, even if the thread is already open', async () => {
    vi.spyOn(chatService, 'showThread').mockImplementation(
      async (_token, _room, _root, options) => older(options?.beforeId as number) as never,
    );
    await open();
    expect(shown()).toHaveLength(50);
    await dispatch(openThreadPanel({ chatId: 'G5', roomId: 5, messageServerId: 1, highlightServerId: 60 }));
    // One more page, 50 to 99, already contains reply 60, so loading stops there. Replies 20 to 49
    // remain unloaded.
    expect(shown()).toEqual(all.slice(30));
  });

  it('waits for older replies that are already being loaded, and then continues to the requested reply', async () => {
    vi.spyOn(chatService, 'showThread').mockImplementation(async (_token, _room, _root, options) => {
      // The first request for older replies is slower than the request that opens the thread again.
      if (options?.beforeId === 100) await new Promise((resolve) => setTimeout(resolve, 20));
      return older(options?.beforeId as number) as never;
    });
    await open();
    // Deliberately not awaited, so this request is still running when the thread is opened again
    // with a reply to highlight.
    void dispatch(loadOlderRepliesAsync());
    await dispatch(openThreadPanel({ chatId: 'G5', roomId: 5, messageServerId: 1, highlightServerId: 30 }));
    // Reply 30 is two pages away. The slow page, 50 to 99, must be waited for before the last one,
    // 20 to 49, is requested. If loading gave up because a request was already running, reply 30
    // would be missing.
    expect(shown()).toEqual(all);
  });
});

describe('changes in an open thread', () => {
  it('replies that are deleted or edited while the thread is being loaded again stay deleted or edited', async () => {
    respondWith(thread([20, 21, 22]));
    await open();
    vi.spyOn(chatService, 'showThread').mockImplementation(async () => {
      // The response is built before the two events, so it still has reply 21 and the old text of
      // 22, as if the server had answered just before the changes.
      const before = thread([20, 21, 22]);
      dispatch(TarnisRealtimeActions.messageDeleted({ roomId: 5, id: 21 }));
      dispatch(TarnisRealtimeActions.messageUpdated({ roomId: 5, id: 22, body: 'Corrected' }));
      return before as never;
    });
    await dispatch(loadThreadPanel());
    expect(shown()).toEqual([20, 22]);
    // The response counts 3 replies, and the deletion it doesn't know about lowers this to 2. The
    // empty object matches any reply, so only the text of the second one is compared.
    expect(panel()).toMatchObject({ replyCount: 2, replies: [{}, { message: 'Corrected' }] });
  });

  it('after missed push events, loads the open thread again, even while another view covers it', async () => {
    respondWith(thread([20]));
    await open();
    // A covered thread receives no special treatment here: its replies would otherwise be out of
    // date when the user uncovers it.
    dispatch(navigationSliceActions.toggleNotepadPanel(true));
    respondWith(thread([20, 21]));
    await dispatch(announce('threadsStale'));
    expect(shown()).toEqual([20, 21]);
  });
});
