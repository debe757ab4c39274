// @vitest-environment jsdom
import { notifications } from '@mantine/notifications';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { featureEnabledSet, meetingUpserted } from '../../aiNotepad/aiNotepadSlice';
import { aNote } from '../../aiNotepad/testRecords';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapLoaded } from '../../bootstrap/desktopBootstrapSlice';
import { channelsActions } from '../../channels/channelsSlice';
import '../../chats/lifecycle/ChatsActions';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { openMessageInRoom } from '../../chats/lifecycle/openMessageInRoom';
import { isViewAwaited } from '../../foundation/inputGuard/intendedTextField';
import { platform } from '../../foundation/platform/platform';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import { openAppLinkAsync } from '../../links/openAppLinkAsync';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import { toChannelRow } from '../../server/chatAdapters/channelRows';
import type { ChannelRow } from '../../server/chatAdapters/records';
import { aChat, aMessage, chatPayload, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { messageActionsActions as actions } from '../changes/messageActionsSlice';
import {
  closeForwardDialog,
  forwardMessageAsync,
  openForwardDialog,
  searchForwardTargets,
} from '../forward/forwardMessage';
import type { ForwardTarget } from '../forward/forwardState';
import { markUnreadAsync } from '../reading/markUnreadAsync';
import { markRoomReadAsync } from '../reading/readMarking';
import { addMessages } from '../store/messageUpdates';
import { joinLinkedChannelAsync } from './linkJoin';
import { messagePermalink } from './messageLinks';
import { openChatTargetAsync } from './openChatLinks';

/**
 * The tests share the app's one store, so what one test leaves behind reaches the next unless
 * `beforeEach` resets it.
 */
const { dispatch, getState } = store;
const chat = (id = 'G5') => getState().chats.byId.get(id);
const forward = () => getState().messageActions.forward;
/**
 * Returns the texts of the notifications in the order they were shown. It depends on the spy that
 * `beforeEach` puts on `notifications.show`.
 */
const toasts = () => vi.mocked(notifications.show).mock.calls.map(([{ message }]) => message);
/**
 * Has the shape from which `toServerRefusal` reads the code. The code decides what a link does
 * next: "forbidden" leads to the question whether to join, "room_not_found" to a toast.
 */
const refusal = (code: string) => ({ error: { code, message: '' } });

// Ends the previous test's session before signing in again. Afterwards room 5 is in the chat list
// and open, while room 9 is unknown, so a link to room 5 opens directly and a link to room 9 must
// first ask the server.
beforeEach(() => {
  localStorage.clear();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  const person = { sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme.example' };
  dispatch(authSliceActions.setCredentials(person));
  dispatch(addChats({ G5: aChat({ isDirty: false, lastMsgId: '5_1_90' }) }));
  dispatch(navigationSliceActions.selectChat('G5'));
  vi.spyOn(notifications, 'show').mockReturnValue('');
  vi.spyOn(chatService, 'listMembers').mockResolvedValue([]);
  // Answers for whichever room is asked, with one message that carries that room's ID, so a room
  // that a test opens can load without its own mock.
  vi.spyOn(chatService, 'listMessages').mockImplementation(async (_token, room) => {
    return { messages: [messagePayload({ room_id: room })], hasMore: false } as never;
  });
});

describe('forwarding messages', () => {
  // All targets are named "Ops", which is why the error text expected below names the refusing
  // room "Ops".
  const target = (roomId: number, blockedReason: string | null = null) =>
    ({ roomId, name: 'Ops', blockedReason }) as ForwardTarget;
  const source = { roomId: 5, serverId: 77, preview: 'Hi', authorName: 'Ana' };

  beforeEach(() => {
    // The rooms must be mocked before the dialog opens, because opening it already loads the first
    // results. The first test waits for them without starting a search.
    vi.spyOn(chatService, 'listRooms').mockResolvedValue({ rooms: [chatPayload({ id: 9, archived: true })] } as never);
    dispatch(openForwardDialog(source));
  });

  it('lets the user select at most five rooms, and only those in which they may write', async () => {
    await vi.waitFor(() => expect(forward()?.results).toHaveLength(1));
    expect(forward()?.results[0]).toMatchObject({ roomId: 9, blockedReason: 'This channel is archived.' });
    // Rooms 1 to 5 fill the selection, so 6 is turned away. The second 2 then removes that room,
    // which leaves 1, 3, 4 and 5. Room 8 comes when a place is free again, so only its
    // `blockedReason` can keep it out.
    for (const room of [1, 2, 3, 4, 5, 6, 2]) dispatch(actions.forwardTargetToggled(target(room)));
    dispatch(actions.forwardTargetToggled(target(8, 'No')));
    // A note that is too long is cut to 2000 characters, not rejected.
    dispatch(actions.forwardNoteChanged('x'.repeat(2500)));
    expect(forward()?.selected.map(({ roomId }) => roomId)).toEqual([1, 3, 4, 5]);
    expect(forward()?.note).toHaveLength(2000);
  });

  it('ignores the results of an earlier search while the latest one is still running', async () => {
    // Both searches start before either is awaited, so "b" is the current query when the results
    // for "a" are delivered by hand. They must neither replace the query nor end the loading
    // state.
    const searches = ['a', 'b'].map((query) => dispatch(searchForwardTargets(query)));
    dispatch(actions.forwardResultsLoaded({ query: 'a', results: [target(1)] }));
    expect(forward()).toMatchObject({ query: 'b', searching: true });
    await Promise.all(searches);
    expect(forward()?.searching).toBe(false);
  });

  // Each row holds the end of the test's name, the server's response, whether the message counts
  // as sent, and the expected toasts. One room that accepts the message is enough for it to count
  // as sent.
  it.each([
    [
      'keeps the dialog open if no room has received the message',
      { forwarded: [], refused: [{ room_id: 1, reason: 'Full' }] },
      false,
      [],
    ],
    [
      'closes the dialog and shows why a room has refused the message',
      { forwarded: [{ room_id: 1, message_id: 1 }], refused: [{ room_id: 2, reason: 'Full' }] },
      true,
      ['Forwarded to 1 conversation. Full'],
    ],
  ])('forwarding a message %s', async (_name, response, isSent, told) => {
    vi.spyOn(chatService, 'forwardMessage').mockResolvedValue(response as never);
    // No room is selected yet, so there is nothing to forward and the result is false. The same
    // call is repeated once room 1 is selected.
    expect(await dispatch(forwardMessageAsync())).toBe(false);
    dispatch(actions.forwardTargetToggled(target(1)));
    expect(await dispatch(forwardMessageAsync())).toBe(isSent);
    // A closed dialog has no state to read, so `?? null` lets one expectation cover both rows:
    // null after sending, and the reason with the room's name otherwise.
    expect(forward()?.error ?? null).toBe(isSent ? null : 'Nothing was forwarded. Ops: Full');
    expect(toasts()).toEqual(told);
    // In the first row the dialog is still open here.
    dispatch(closeForwardDialog());
  });
});

describe('marking a chat as unread', () => {
  const message = { roomId: 5, serverId: 77 };

  it('keeps an open chat unread after the user has marked it as unread', async () => {
    // The server's count is 0, yet the chat must show 1 below, since a count of 0 would hide the
    // mark the user has just set.
    vi.spyOn(chatService, 'markMessageUnread').mockResolvedValue({ unread_count: 0 });
    // The second call starts while the first is running and resolves to false without marking
    // anything. Once both have ended, `busy` must be empty, or the message could not be marked
    // again.
    const both = [dispatch(markUnreadAsync(message)), dispatch(markUnreadAsync(message))];
    expect(await Promise.all(both)).toEqual([true, false]);
    // The chat is open, so the app may try to mark it as read right away. That must not undo the
    // user's choice.
    dispatch(markRoomReadAsync(5));
    expect(chat()).toMatchObject({ unreadCount: 1, isUnread: true });
    expect(getState().messageActions.busy).toEqual([]);
  });

  it('does not show a chat as unread if the server refuses this, and shows the reason', async () => {
    vi.spyOn(chatService, 'markMessageUnread').mockRejectedValue({ error: { code: 'x', message: 'Not here' } });
    expect(await dispatch(markUnreadAsync(message))).toBe(false);
    expect(chat()?.unreadCount).toBe(0);
    expect(toasts()).toEqual(['Not here']);
  });
});

describe('links to a chat', () => {
  // Follows a link as a click does. Message 77 is the default, and null stands for a link to the
  // room alone.
  const open = (roomId: number, messageId: number | null = 77) => dispatch(openChatTargetAsync({ roomId, messageId }));

  it("opens a linked room at the message, even if the chat list doesn't contain the room", async () => {
    vi.spyOn(chatService, 'getRoom').mockResolvedValue(chatPayload({ id: 9 }) as never);
    expect(await open(9)).toBe(true);
    expect(getState().navigation.selectedChatId).toBe('G9');
    // The ID consists of the room, a middle number that doesn't matter here, and the message.
    expect(chat('G9')?.highlightMessageId).toMatch(/^9_\d+_77$/);
  });

  it('opens no chat of an earlier session for users without access to the chat', async () => {
    // With no chat selected and a bootstrap without the chat app, anything selected at the end
    // must have come from one of the two calls.
    dispatch(navigationSliceActions.selectChat(''));
    dispatch(bootstrapLoaded({ rail: { landing: 'people', apps: [] } } as never));
    await dispatch(openMessageInRoom({ roomId: 5, messageId: 90 }));
    // `openChatTargetAsync` gives up before it shows anything, so that the browser can take the
    // link. The single toast therefore comes from `openMessageInRoom`.
    expect([await open(5), getState().navigation.selectedChatId]).toEqual([false, '']);
    expect(toasts()).toEqual(["That conversation isn't available to you"]);
  });

  it('loads the thread of a linked reply only once in a narrow window, where the thread covers the conversation', async () => {
    dispatch(updateChat({ id: 'G5', isChannel: true }));
    dispatch(navigationSliceActions.setNarrow(true));
    const parent = messagePayload({ id: 30, room_id: 5 });
    // The link names the thread's root, 30, and the reply, 40. Both the link and the opening panel
    // could ask for the thread, so the calls are counted.
    const look = vi.spyOn(chatService, 'showThread').mockResolvedValue({ parent, replies: [] } as never);
    expect(await dispatch(openChatTargetAsync({ roomId: 5, messageId: 40, threadRootId: 30 }))).toBe(true);
    expect(getState().threads.panel).toMatchObject({ rootServerId: 30, highlightServerId: 40 });
    expect([look.mock.calls.length, toasts()]).toEqual([1, []]);
  });

  it('scrolls the conversation to its first unread message if a linked reply is visible only in its thread', async () => {
    // The conversation loads only message 90, and the link to 40 doesn't name a thread. The app
    // learns from `showThread` that 40 belongs to the thread of message 30.
    const [parent, newest] = [30, 90].map((id) => messagePayload({ id, room_id: 5 }));
    dispatch(updateChat({ id: 'G5', isChannel: true, isDirty: true, unreadCount: 8, isUnread: true }));
    vi.mocked(chatService.listMessages).mockResolvedValue({ messages: [newest], hasMore: false } as never);
    vi.spyOn(chatService, 'showThread').mockResolvedValue({ parent, replies: [] } as never);
    await open(5, 40);
    expect(getState().threads.panel).toMatchObject({ rootServerId: 30, status: 'ready' });
    // Opening the room uses up its unread count, so the 8 must be kept in `openUnreadCount` for
    // the conversation to find its first unread message.
    expect(chat()).toMatchObject({ openUnreadCount: 8, landOnAnchorPending: true });
  });

  it("if a linked message can't be loaded, doesn't say that it was deleted", async () => {
    vi.mocked(chatService.listMessages).mockRejectedValue(new Error('no network'));
    // True, although the messages failed to load: the room itself is open, so the link must not go
    // to the browser as well.
    expect(await open(5, 40)).toBe(true);
    expect(JSON.stringify(toasts())).toContain('Couldn’t load this conversation’s messages.');
  });

  it('offers to join a linked channel, and opens it when the user has joined', async () => {
    const look = vi
      .spyOn(chatService, 'getRoom')
      .mockResolvedValue({ ...chatPayload({ id: 9 }), joined: false } as never);
    const wasAwaited: boolean[] = [];
    vi.spyOn(chatService, 'getChannel').mockImplementation(async () => {
      // `openChannel` calls `getChannel` before it passes the promise to `awaitView`. Without this
      // pause, `isViewAwaited` would be read too early.
      await settle();
      // Text that the user types while the channel is loading is meant for this channel, and must not reach the chat
      // that is still open.
      wasAwaited.push(isViewAwaited());
      return { channel: { id: 9, name: 'news' } } as never;
    });
    // A double click on the link must not cause a second request.
    expect(await Promise.all([open(9), open(9)])).toEqual([true, true]);
    expect([look.mock.calls.length, wasAwaited]).toEqual([1, [true]]);
    expect(getState().channels.linkJoin).toMatchObject({ channel: { name: 'news' }, messageId: 77 });
    // A server may also refuse to return the room at all. This must lead to the same dialog as
    // `joined: false`.
    look.mockRejectedValue(refusal('forbidden'));
    expect(await open(9)).toBe(true);
    const join = vi
      .spyOn(chatService, 'joinChannel')
      .mockRejectedValueOnce({ status: 422, error: { code: 'x', message: 'Full' } });
    await dispatch(joinLinkedChannelAsync());
    // `submitting` must be false again after a failure, because `joinLinkedChannelAsync` returns
    // at once while it is true, and the second attempt below would do nothing.
    expect(getState().channels.linkJoin).toMatchObject({ submitting: false, error: 'Full' });
    join.mockResolvedValue({ room: chatPayload({ id: 9 }) });
    look.mockResolvedValue(chatPayload({ id: 9 }) as never);
    await dispatch(joinLinkedChannelAsync());
    expect([getState().channels.linkJoin, getState().navigation.selectedChatId]).toEqual([null, 'G9']);
  });

  it('when joining a channel fails, keeps a join dialog that the user has since opened for another channel', async () => {
    // Opens the join dialog directly in the store, without a link or a request.
    const ask = (id: number) => {
      const channel = toChannelRow(chatPayload({ id, room_type: 'channel' })) as ChannelRow;
      dispatch(channelsActions.linkJoinOpened({ channel, messageId: null, threadRootId: null }));
    };
    // The promise runs its callback immediately, so `fail` already rejects `slow` when the test
    // calls it.
    let fail = (_failure: unknown) => {};
    const slow = new Promise((_resolve, reject) => {
      fail = reject;
    });
    vi.spyOn(chatService, 'joinChannel').mockReturnValue(slow as never);
    ask(9);
    // The thunk remembers channel 9 before it waits for the server. When the request fails, the
    // dialog shows channel 10, so the reason appears as a toast and the dialog for 10 stays
    // without an error.
    const joining = dispatch(joinLinkedChannelAsync());
    ask(10);
    fail({ status: 422, error: { code: 'x', message: 'Full' } });
    await joining;
    expect(getState().channels.linkJoin).toMatchObject({ channel: { id: 10 }, error: null });
    expect(toasts()).toEqual(['Full']);
  });

  // Each row holds the server's code, whether the app has dealt with the link, and the toasts. For
  // a room that no longer exists the browser could not help either, so the user is told. "busy"
  // says nothing about the room, so the browser may try.
  it.each([
    ['room_not_found', true, ['That conversation is no longer available.']],
    ['busy', false, []],
  ])(
    "opens a link in the browser if its room can't be loaded, but not if the room no longer exists: %s",
    async (code, isHandled, told) => {
      vi.spyOn(chatService, 'getRoom').mockRejectedValue(refusal(code));
      expect(await open(9)).toBe(isHandled);
      expect(toasts()).toEqual(told);
    },
  );

  it('a link to a message contains the IDs of the room and the message', () => {
    const link = 'https://acme.example/apps/chat/rooms/5?message=77#message-77';
    expect(messagePermalink({ roomId: 5, serverId: 77 }, 'acme.example')).toBe(link);
    // A given permalink is returned unchanged, even when the domain is empty.
    expect(messagePermalink({ roomId: 5, serverId: 77, permalink: 'x' }, '')).toBe('x');
    expect(messagePermalink({ roomId: 5, serverId: null }, 'acme.example')).toBeNull();
  });
});

it('when a message is deleted, removes its text from quotes and informs a user who is replying to it', () => {
  // The quoted message is 77, while the message that quotes it is 78. Deleting 77 must empty the
  // quote but leave message 78 in the store.
  const quoted = { id: 77, createdAt: 1, message: 'Hi', userId: 8, userName: null, ackType: null, attachment: null };
  dispatch(addMessages({ a: aMessage({ id: 'a', serverId: 78, repliedMsg: quoted }) }));
  dispatch(updateChat({ id: 'G5', messageIds: ['a'], replyMessageBody: aMessage() }));
  dispatch(TarnisRealtimeActions.messageDeleted({ roomId: 5, id: 77 }));
  expect(getState().messages.byId.get('a')?.repliedMsg).toMatchObject({ isDeleted: true, message: '' });
  expect(chat()?.replyMessageBody).toBeNull();
  expect(toasts()).toEqual(['The message you were replying to was removed from the conversation.']);
});

it('opens a linked note if the user has the notepad', async () => {
  // The note is in the store from the start, so the two results differ only because of the feature
  // setting.
  dispatch(meetingUpserted(aNote(12)));
  const url = 'https://acme.example/apps/ai-notepad/meetings/12';
  dispatch(featureEnabledSet(false));
  expect(await dispatch(openAppLinkAsync(url))).toBe(false);
  dispatch(featureEnabledSet(true));
  expect(await dispatch(openAppLinkAsync(url))).toBe(true);
  expect([getState().navigation.showNotepadPanel, getState().aiNotepad.selectedMeetingId]).toEqual([true, 12]);
});

it('a link in a note window opens in the main window', async () => {
  const open = vi.spyOn(platform.noteWindows, 'openInMainWindow').mockResolvedValue(true);
  // The query makes this page count as a note window. It is removed even if an expectation fails,
  // or later tests would run in a note window too.
  history.replaceState(null, '', '?noteWindow=12');
  onTestFinished(() => history.replaceState(null, '', location.pathname));
  const url = 'https://acme.example/apps/chat/rooms/5?message=77#message-77';
  expect(await dispatch(openAppLinkAsync(url))).toBe(true);
  expect(open).toHaveBeenCalledExactlyOnceWith(url);
});

it('a linked note opens in the browser if the notepad’s code can’t be loaded, for example after an update of the website', async () => {
  // Applies to later dynamic imports only. The factory throws as a failed download would, and the
  // link must then resolve to false instead of rejecting, so that the browser opens it.
  vi.doMock('../../aiNotepad/links/noteLinks', () => {
    throw new Error('Failed to fetch dynamically imported module');
  });
  dispatch(featureEnabledSet(true));
  expect(await dispatch(openAppLinkAsync('https://acme.example/apps/ai-notepad/meetings/12'))).toBe(false);
  vi.doUnmock('../../aiNotepad/links/noteLinks');
});
