// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { askAiActions } from '../../askAi/state/askAiSlice';
import { authSliceActions } from '../../auth/authSlice';
import * as bootstrap from '../../bootstrap/bootstrapSelectors';
import { sendMessageAsync } from '../../composer/send/sendMessageAsync';
import { flushAllReads } from '../../conversation/reading/readMarking';
import { addMessages } from '../../conversation/store/messageUpdates';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { selectChatId } from '../../navigation/selectChatId';
import { announce } from '../../realtime/featureHooks';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import { aChat, aMessage, chatPayload, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { threadsActions } from '../../threads/threadsSlice';
import { markReadFromNotification } from '../markReadFromNotification';
import './ChatsActions';
import { loadCacheData } from './cachedChats';
import { addChats, setOpenedList, updateChat } from './chatUpdates';
import { clearAllOpenChats, closeChat } from './closeChat';
import { openChat, openNoteToSelf } from './openChat';

/**
 * The tests use the app's real store, which they share, so `beforeEach` has to undo what an
 * earlier test left behind. The helpers below read the state anew on each call, because a state
 * object taken before a dispatch doesn't show the change.
 */
const { dispatch, getState } = store;
const chats = () => getState().chats;
const chat = (id: string) => chats().byId.get(id);
const selected = () => getState().navigation.selectedChatId;
/**
 * Runs the timers that are due now and lets pending promises continue, without moving the clock
 * forward.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

// Starts each test with a signed-in user 7 and three loaded, open group chats. Timers are replaced
// first, so that whatever the later steps schedule runs on the fake clock.
beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  localStorage.clear();
  // There is no desktop process in the tests. `on` returns a function, because callers may use its
  // result to unsubscribe.
  KV.api = { ipc: { send() {}, on: () => () => {} } } as never;
  dispatch(TarnisRealtimeActions.teardown());
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The chats start as not dirty. This lets a test see that closing a chat marks it as dirty, and
  // that cached messages are not added to a loaded chat.
  const three = [5, 6, 8].map((room) => aChat({ id: `G${room}`, teamId: room, isDirty: false }));
  dispatch(addChats(Object.fromEntries(three.map((each) => [each.id, each]))));
  dispatch(setOpenedList(['G5', 'G6', 'G8']));
  // Returns only the id that was asked for. Tests that need a name or unread messages replace this
  // response.
  vi.spyOn(chatService, 'getRoom').mockImplementation(async (_token, room) => ({ id: Number(room) }));
  vi.spyOn(chatService, 'markRead').mockResolvedValue(undefined);
  vi.spyOn(chatService, 'listMembers').mockResolvedValue([]);
  // Message 77, created at 1500, gets the key '5_1500_77' in room 5: room, creation time and
  // server id. The keys in the tests below follow this pattern.
  vi.spyOn(chatService, 'listMessages').mockResolvedValue({
    messages: [messagePayload({ id: 77, created_at: 1500 })] as never,
    hasMore: false,
  });
});
afterEach(() => {
  // Runs before the real timers return, so that timers it stops are still those of the fake clock.
  dispatch(TarnisRealtimeActions.teardown());
  vi.useRealTimers();
});

describe('closing chats', () => {
  // Each row holds the closed chat, the selected chat and the expected selection. G8 is last in
  // the list, so the chat before it follows; G5 is first, so the one after it does. In the third
  // row another chat is selected, and the selection must not move.
  it.each([
    ['G8', 'G8', 'G6'],
    ['G5', 'G5', 'G6'],
    ['G5', 'G6', 'G6'],
  ])('when chat %s is closed while chat %s is selected, chat %s is selected afterwards', (closed, open, next) => {
    dispatch(selectChatId(open));
    dispatch(closeChat(closed));
    expect(selected()).toBe(next);
    expect(chats().openChatIds).not.toContain(closed);
    expect(chat(closed)?.isDirty).toBe(true);
    // The two times are equal because the fake clock stands still between the calls.
    expect(chatCloseTimes.get(closed)).toBe(Date.now());
  });

  it('when a chat is closed, selects the next chat in the list and skips archived chats', () => {
    // G6 stays in `openChatIds` but has no row, so the candidates are G5 and G8. Once G5 is
    // closed, G8 is the only candidate left, and closing it selects nothing.
    dispatch(updateChat({ id: 'G6', archived: true }));
    dispatch(selectChatId('G5'));
    dispatch(closeChat('G5'));
    expect(selected()).toBe('G8');
    dispatch(closeChat('G8'));
    expect(selected()).toBe('');
  });

  it('when a channel is closed, selects the next channel, and not a direct message', () => {
    // These two fields turn G6 into a direct message, so it belongs to another section than G5 and
    // G8.
    dispatch(updateChat({ id: 'G6', isChannel: false, convSubType: null }));
    dispatch(selectChatId('G5'));
    dispatch(closeChat('G5'));
    expect(selected()).toBe('G8');
    // G8 is now the only channel, so the choice falls back to the whole list, G6 and G8. G8 is its
    // last entry, and the one before it is selected.
    dispatch(closeChat('G8'));
    expect(selected()).toBe('G6');
  });

  it.each(['showNotepadPanel', 'showAskAiPanel'] as const)(
    'keeps the notepad or Ask AI open when the chat behind it is closed (%s)',
    (panel) => {
      const { toggleNotepadPanel, openAskAiPanel } = navigationSliceActions;
      dispatch(selectChatId('G5'));
      // Picks the action that opens the panel named in the test case.
      dispatch({ showNotepadPanel: toggleNotepadPanel, showAskAiPanel: openAskAiPanel }[panel](true));
      const before = getState().navigation;
      dispatch(closeChat('G5'));
      // Compares the whole navigation state, so that a panel which opens or closes by accident
      // also fails the test. Ask AI needs this most, because deselecting the chat closes it and
      // `selectNone` has to open it again.
      expect(getState().navigation).toEqual({ ...before, selectedChatId: '' });
    },
  );

  it('selects no other chat when a chat is closed while the window has no focus, because selecting a chat marks it as read', () => {
    dispatch(selectChatId('G5'));
    KV.isOnFocus = false;
    dispatch(closeChat('G5'));
    // Set back before the check, because `beforeEach` doesn't do it and a failed check would leave
    // the later tests without focus.
    KV.isOnFocus = true;
    expect(selected()).toBe('');
  });

  it('closes the info panel when its own chat is closed, but not when another chat is closed', () => {
    dispatch(selectChatId('G5'));
    dispatch(navigationSliceActions.setTeamInfoPanelVisible(true));
    const isShownAfter = (closed: string) => {
      dispatch(closeChat(closed));
      return getState().navigation.showTeamInfoPanel;
    };
    // G8 has to be closed first. Closing G5 hides the panel, and the check for G8 would then prove
    // nothing.
    expect([isShownAfter('G8'), isShownAfter('G5')]).toEqual([true, false]);
  });

  it('when a chat is closed, selects the next one even if a thread panel covers the conversation', () => {
    // In a narrow window the thread panel covers the conversation. The chat must still count as
    // watched, or closing it would select nothing.
    dispatch(navigationSliceActions.setNarrow(true));
    dispatch(selectChatId('G5'));
    dispatch(threadsActions.panelOpened({ chatId: 'G5', roomId: 5, rootServerId: 77, highlightServerId: null }));
    dispatch(closeChat('G5'));
    expect(selected()).toBe('G6');
  });

  it('closing all open chats keeps those that are unread', () => {
    // G5 and G8 count as read and are closed. G6 stays open but isn't selected, because
    // `clearAllOpenChats` deselects first and then closes each chat without changing the
    // selection.
    dispatch(updateChat({ id: 'G6', isFullAckReceived: false }));
    dispatch(selectChatId('G5'));
    dispatch(clearAllOpenChats());
    expect([selected(), chats().openChatIds]).toEqual(['', ['G6']]);
  });
});

describe('opening chats', () => {
  it('marks a chat as read when it is opened, and remembers how many messages were new', async () => {
    dispatch(updateChat({ id: 'G6', unreadCount: 3, isUnread: true, hasSelfMention: true, lastScrollTop: 90 }));
    dispatch(selectChatId('G6'));
    // Checked before any response can arrive: the counts are cleared at once, and the old count of
    // 3 moves to `openUnreadCount`.
    expect(chat('G6')).toMatchObject({ unreadCount: 0, isUnread: false, hasSelfMention: false, openUnreadCount: 3 });
    expect(chat('G6')).toMatchObject({ lastScrollTop: undefined, landOnAnchorPending: true });
    await settled();
    expect(chatService.markRead).toHaveBeenCalledWith('t', '6');
    dispatch(selectChatId('G6'));
    // The chat has no unread messages by now, but selecting it again must not replace the
    // remembered 3 with 0.
    expect(chat('G6')?.openUnreadCount).toBe(3);
  });

  it('opens a chat at a message, and highlights it for five seconds, also if a message in another chat is opened then', async () => {
    dispatch(openChat(5, true, '', 5, 1500));
    // The key has no server id yet. After the history is loaded, it has to be matched to the full
    // key '5_1500_77'.
    dispatch(selectChatId('G5', '5_1500'));
    await settled();
    expect(chat('G5')).toMatchObject({ highlightMessageId: '5_1500_77', messageIdInView: '5_1500_77' });
    dispatch(selectChatId('G6', '6_1500_77'));
    // Stops one millisecond before the five seconds are over. Opening G6 in between must neither
    // end the highlight in G5 early nor cancel its timer, so the next millisecond has to remove
    // it.
    await vi.advanceTimersByTimeAsync(4999);
    expect(chat('G5')?.highlightMessageId).toBe('5_1500_77');
    await vi.advanceTimersByTimeAsync(1);
    expect(chat('G5')?.highlightMessageId).toBeNull();
  });

  it('a chat that is opened at an older message stays unread, and opens at its unread messages the next time', async () => {
    // The newest message is 99, but the chat is opened at 77. The user hasn't seen the end of the
    // chat, so the count of 3 has to stay and the server must not be told that it was read.
    dispatch(updateChat({ id: 'G6', unreadCount: 3, isUnread: true, lastMsgId: '6_9000_99' }));
    dispatch(selectChatId('G6', '6_1500_77'));
    await settled();
    expect(chatService.listMessages).toHaveBeenLastCalledWith('t', 6, expect.objectContaining({ aroundId: 77 }));
    expect(chat('G6')).toMatchObject({ unreadCount: 3, isBottomScroll: true, messageIdInView: '6_1500_77' });
    expect(chatService.markRead).not.toHaveBeenCalled();
    vi.mocked(chatService.listMessages).mockResolvedValue({
      messages: [messagePayload({ id: 99, created_at: 9000 })] as never,
      hasMore: true,
    });
    // The same chat is selected again, this time without a message. It now loads its newest
    // messages, and its list holds only 99; the older 77 is gone from it.
    dispatch(selectChatId('G6'));
    await settled();
    expect(chat('G6')).toMatchObject({ unreadCount: 0, messageIds: ['6_9000_99'], landOnAnchorPending: true });
  });

  // The first array says whether the window has the focus when the chat is opened, whether it
  // still has it when the response arrives, and whether the notepad is opened in between. The
  // second holds the expected unread count and the number of `markRead` calls. The last row shows
  // that a missing focus alone doesn't keep a chat unread: what counts is that the user leaves
  // after opening it.
  it.each([
    ['marks it as read', [true, true], [0, 1]],
    ['leaves it unread if the user has left the window by then', [true, false], [1, 0]],
    ['leaves it unread if an app covers it by then', [true, true, true], [1, 0]],
    ['marks it as read if the user clicked a notification and the window gets the focus later', [false, false], [0, 1]],
  ])(
    'when the user opens a chat whose newest message is not loaded yet, loads this message and then %s',
    async (_, [isThere, isThereThen, isInApp], expected) => {
      const older = aMessage({ id: '6_1500_77', chatId: 'G6', teamId: 6, serverId: 77 });
      dispatch(addMessages({ [older.id]: older }));
      const unread = { unreadCount: 1, isUnread: true, lastMsgId: '6_9000_99' };
      // Only message 77 is loaded, while `lastMsgId` names 99. Opening the chat therefore has to
      // wait for the response before it can count as read.
      dispatch(updateChat({ id: 'G6', messageIds: [older.id], ...unread }));
      const messages = [messagePayload({ id: 99, created_at: 9000 })] as never;
      vi.mocked(chatService.listMessages).mockResolvedValue({ messages, hasMore: false });
      vi.mocked(chatService.getRoom).mockResolvedValue({ id: 6, last_message_id: 99, unread_count: 1 });
      KV.isOnFocus = isThere === true;
      dispatch(selectChatId('G6'));
      // Changes after the chat is selected but before the response is handled, which happens in
      // `settled`.
      KV.isOnFocus = isThereThen === true;
      if (isInApp) dispatch(navigationSliceActions.toggleNotepadPanel(true));
      await settled();
      KV.isOnFocus = true;
      // The message has to be loaded in all cases; only the marking as read differs.
      expect(chat('G6')?.messageIds).toContain('6_9000_99');
      expect([chat('G6')?.unreadCount, vi.mocked(chatService.markRead).mock.calls.length]).toEqual(expected);
    },
  );

  it('marks an opened chat as read, even if the server never sends its newest message', async () => {
    // The chat names 99 as its newest message, but the history response contains only 77. Waiting
    // for 99 would keep the chat unread forever.
    dispatch(updateChat({ id: 'G6', lastMsgId: '6_9000_99' }));
    vi.mocked(chatService.getRoom).mockResolvedValue({ id: 6, last_message_id: 99, unread_count: 1 });
    // Opens the chat twice, because the second opening must work too, when the missing message has
    // already been asked for. The number of calls grows by one each time.
    for (const times of [1, 2]) {
      dispatch(updateChat({ id: 'G6', unreadCount: 1, isUnread: true }));
      dispatch(selectChatId('G6'));
      await settled();
      expect(chat('G6')?.unreadCount).toBe(0);
      expect(chatService.markRead).toHaveBeenCalledTimes(times);
    }
  });

  it('when the user opens a room that is missing from the chat list, loads its name', async () => {
    vi.spyOn(chatService, 'getRoom').mockResolvedValue(chatPayload({ id: 9, name: 'Hikers' }) as never);
    dispatch(openChat(9, true));
    await settled();
    // The chat has to be selected, be at the top of the open chats and have its name. The next
    // check covers the team record, which is stored separately.
    expect([selected(), chats().openChatIds[0], chat('G9')?.name]).toEqual(['G9', 'G9', 'Hikers']);
    expect(getState().teamData.teamById.get(9)?.name).toBe('Hikers');
  });

  it('opens a direct chat at once, and sends its messages when the server has created the room', async () => {
    const direct = chatPayload({ id: 40, room_type: 'direct', other_user_id: 9, other_user_name: 'Ben Fox' });
    // Replaced by the real `resolve` below. A promise runs its executor at once, so `respond` is
    // set before anything calls it.
    let respond = (_room: unknown) => {};
    const slow = new Promise((resolve) => {
      respond = resolve;
    });
    const create = vi.spyOn(chatService, 'createRoom').mockReturnValue(slow as never);
    const post = vi
      .spyOn(chatService, 'sendMessage')
      .mockResolvedValue({ message: messagePayload({ id: 90 }) } as never);
    dispatch(openChat('9', false));
    expect(selected()).toBe('P9');
    // Both messages are sent while the room doesn't exist yet. They have to wait in the chat and
    // must not each create a room of their own.
    const sends = ['Hi', 'Ben'].map((message) => dispatch(sendMessageAsync({ chatId: 'P9', message })));
    // Leaves the chat and opens it again, with the id as a number instead of a string. This must
    // join the request that is under way: one room is asked for, nothing is posted, and two
    // messages wait.
    dispatch(selectChatId('G5'));
    dispatch(openChat(9, false));
    await settled();
    expect([create.mock.calls.length, post.mock.calls.length, chat('P9')?.messageIds.length]).toEqual([1, 0, 2]);
    respond(direct);
    await Promise.all(sends);
    expect(create).toHaveBeenCalledOnce();
    // Both messages go to room 40, which the server has just created, and not to user 9. They keep
    // the order in which they were written.
    expect(post.mock.calls.map(([, room, { body }]) => [room, body])).toEqual([
      [40, 'Hi'],
      [40, 'Ben'],
    ]);
    expect(getState().peopleData.peopleById.get(9)?.name).toBe('Ben Fox');
  });

  it('sends a file to group 44 and not to user 44, even if the group is missing from the chat list', async () => {
    // Creating a room would mean that 44 was taken for a user. This response exists only so that
    // such a mistake is counted and ends quickly.
    const create = vi.spyOn(chatService, 'createRoom').mockRejectedValue({ status: 422 });
    const upload = vi.spyOn(chatService, 'createMedia').mockRejectedValue({ status: 403, error: { message: 'Gone.' } });
    void dispatch(sendMessageAsync({ chatId: 'G44', attachments: [new File(['a'], 'a.txt')] }));
    // Waits until one of the two requests is made, whichever it is. The check below then tells
    // which one it was.
    await vi.waitFor(() => expect(create.mock.calls.length + upload.mock.calls.length).toBe(1));
    expect([create.mock.calls.length, upload.mock.calls.map(([, room]) => room)]).toEqual([0, [44]]);
  });

  it('marks a direct chat as read if it was opened before the app knew about its unread messages', async () => {
    // The unread count of 2 is first known from this response, after the chat was opened. It has
    // to be handled as if it had been there at the time of opening.
    const direct = chatPayload({ id: 40, room_type: 'direct', other_user_id: 9, unread_count: 2 });
    vi.spyOn(chatService, 'createRoom').mockResolvedValue(direct as never);
    dispatch(openChat(9, false));
    await settled();
    expect(chat('P9')).toMatchObject({ unreadCount: 0, openUnreadCount: 2 });
    // The server is told the room id 40, although the chat itself is named after user 9.
    expect(chatService.markRead).toHaveBeenCalledWith('t', '40');
  });

  it('shows a message as failed, with the reason, when the server refuses to create its direct chat', async () => {
    const refusal = { status: 403, error: { code: 'direct_off', message: 'Not with them.' } };
    vi.spyOn(chatService, 'createRoom').mockRejectedValue(refusal);
    dispatch(openChat(10, false));
    await dispatch(sendMessageAsync({ chatId: 'P10', message: 'Hi' }));
    // The text isn't lost: it is kept among the failed messages of the chat. The chat stays
    // selected and shows the server's own words as the reason.
    expect(getState().failedMessages.failedMessagesChats.P10).toMatchObject([{ msgObj: { message: 'Hi' } }]);
    expect([selected(), chat('P10')?.historyLoadError]).toEqual(['P10', 'Not with them.']);
  });

  it('opens Ask AI when the user chooses "Ask AI" among the people, because the assistant has no direct chats', () => {
    dispatch(authSliceActions.configSuccess({ conf: { AskAiChatAccount: { id: 90, name: 'Ask AI' } } }));
    dispatch(askAiActions.askAiSettingsLoaded({ available: true } as never));
    dispatch(openChat('90', false));
    // The chat P90 must not even exist in the store, or an empty direct chat with the assistant
    // would be left behind.
    expect([getState().navigation.showAskAiPanel, chat('P90')]).toEqual([true, undefined]);
  });

  it("opens the other user's profile instead of a direct chat if the signed-in user has no access to chats", () => {
    vi.spyOn(bootstrap, 'selectChatAppAccessible').mockReturnValue(false);
    dispatch(navigationSliceActions.togglePeoplePanel(true));
    dispatch(openChat(9, false));
    const { modals, navigation } = getState();
    // The people panel stays open behind the profile, and no chat is selected.
    expect([modals.userProfileModal.userId, navigation.showPeoplePanel, selected()]).toEqual([9, true, '']);
  });

  it("opens the user's chat with themselves only if the company has turned on such chats", async () => {
    const own = chatPayload({ id: 41, room_type: 'direct', is_note_to_self: true, created_by_id: 7 });
    vi.spyOn(chatService, 'openNoteToSelf').mockResolvedValue(own as never);
    await dispatch(openNoteToSelf());
    // The setting isn't there yet, so the call must end without a request to the server.
    expect(chatService.openNoteToSelf).not.toHaveBeenCalled();
    dispatch(authSliceActions.configSuccess({ conf: { NoteToSelfEnabled: true } }));
    // User 7 is the signed-in user, so an ordinary attempt to open a direct chat has to lead to
    // the chat with themselves.
    dispatch(openChat(7, false));
    await settled();
    expect(selected()).toBe('P7');
  });

  it("when the user opens a message from its notification, loads the room if the chat list doesn't have it", async () => {
    vi.spyOn(chatService, 'getRoom').mockResolvedValue(chatPayload({ id: 9 }) as never);
    // 'x' is no usable room id. It must neither throw nor select anything that keeps the next
    // message, in room 9, from being opened.
    for (const roomId of ['x', 9]) await dispatch(announce('messageWanted', { roomId, serverId: 77 }));
    expect(selected()).toBe('G9');
  });

  it('opens a message even if its room is still being loaded', async () => {
    vi.spyOn(chatService, 'getRoom').mockResolvedValue(chatPayload({ id: 9 }) as never);
    // Not awaited on purpose: the message is asked for while the first load of the room is still
    // running.
    dispatch(announce('unlistedRoomHeard', { roomId: 9 }));
    await dispatch(announce('messageWanted', { roomId: 9, serverId: 77 }));
    expect(selected()).toBe('G9');
  });
});

it('counts an important message as confirmed only once, even if the user reads its notification twice', async () => {
  dispatch(updateChat({ id: 'G5', messageIds: ['5_1500_77'], unreadCount: 1, importantMessageCount: 2 }));
  dispatch(addMessages({ '5_1500_77': aMessage({ id: '5_1500_77' }) }));
  const response = { message: messagePayload({ body: 'Revealed' }) };
  const acknowledge = vi.spyOn(chatService, 'acknowledgeMessage').mockResolvedValue(response as never);
  // The notification has only the room and the creation time, both as strings. The server id 77 in
  // the check below has to come from the loaded message.
  const notified = { teamId: '5', createdAt: '1500', isImportantMsg: 'Yes' };
  for (let times = 0; times < 2; times += 1) await dispatch(markReadFromNotification(notified));
  expect(acknowledge).toHaveBeenCalledWith('t', '5', 77);
  // The count goes from 2 to 1 and not to 0, because the second reading finds the message
  // confirmed already.
  expect(chat('G5')).toMatchObject({ unreadCount: 0, importantMessageCount: 1 });
  expect(getState().messages.byId.get('5_1500_77')).toMatchObject({ message: 'Revealed', markAsAcked: true });
});

it('when the user reads a notification while offline, marks the chat as read on the server later', async () => {
  dispatch(updateChat({ id: 'G5', unreadCount: 1, isUnread: true }));
  // `fetch` rejects with a `TypeError` when there is no connection. Only the first call fails; the
  // line below lets the later ones succeed.
  const tell = vi.spyOn(chatService, 'markRead').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  tell.mockResolvedValue(undefined as never);
  await dispatch(markReadFromNotification({ teamId: 5 }));
  await settled();
  // The chat counts as read here although the server wasn't reached. The failed call has to be
  // remembered, so that the flush below sends it again.
  expect([chat('G5')?.unreadCount, tell.mock.calls.length]).toEqual([0, 1]);
  dispatch(flushAllReads());
  await settled();
  expect(tell.mock.calls.length).toBe(2);
});

it('adds the messages cached on this device without replacing newer versions that are already loaded', () => {
  const kept = (id: string, message: string) => aMessage({ id, message, chatId: 'G5' }) as never;
  // G5 has to be dirty, because `loadCacheData` skips chats that are marked as not dirty. G6 is
  // left as it was, and so gets no messages.
  dispatch(updateChat({ id: 'G5', isDirty: true, messageIds: ['b', 'c'] }));
  dispatch(addMessages({ b: aMessage({ id: 'b', message: 'Edited' }), c: aMessage({ id: 'c' }) }));
  const owner = { isGroupChat: true, userId: null, date: 1 };
  dispatch(
    loadCacheData({
      messages: [
        { ...owner, id: 'G5', teamId: 5, messages: [kept('a', 'Old'), kept('b', 'Typo')] },
        { ...owner, id: 'G6', teamId: 6, messages: [kept('d', 'Read already')] },
        { ...owner, id: 'G9', teamId: 9, messages: [kept('e', 'Elsewhere')] },
      ],
      peopleData: [{ id: '9', data: { id: 9, name: 'Ben' }, convList: ['G5'] }],
    }),
  );
  // In G5 the cached ids a and b come before the loaded b and c, and the second b is dropped. G9
  // wasn't in the store, so its chat is created from the cache.
  expect([chat('G5')?.messageIds, chat('G6')?.messageIds, chat('G9')?.messageIds]).toEqual([
    ['a', 'b', 'c'],
    [],
    ['e'],
  ]);
  // The cached copy of b says 'Typo'. The loaded text must win, because it is newer.
  expect(getState().messages.byId.get('b')?.message).toBe('Edited');
  expect(getState().peopleData.peopleById.get(9)?.name).toBe('Ben');
});
