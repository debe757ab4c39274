// @vitest-environment jsdom

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { HOUR_MS } from '../../common/durations';
import { authSliceActions } from '../auth/authSlice';
import { addChats, deleteChat } from '../chats/lifecycle/chatUpdates';
import { isChatMuted } from '../chats/store/unreadRules';
import { blockTyping, isFocusAllowed } from '../foundation/inputGuard/writing';
import { KV } from '../foundation/KV';
import { lateBound } from '../foundation/lateBound';
import { platform } from '../foundation/platform/platform';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { setLocalPref } from '../preferences/localPref';
import { aChat } from '../server/chatAdapters/testRecords';
import { threadsActions } from '../threads/threadsSlice';
import { companionPayloadOf } from './companionPayload';
import { decideChatNotification } from './decideChatNotification';
import { notifyDesktop } from './notifyDesktop';
import { setBadgeFromUnread, watchUnreadCount } from './unreadBadge';
import { updateBadge } from './updateBadge';

/**
 * Each entry holds the arguments of one IPC send, with the channel name first. The array is
 * emptied in place before each test, because the fake API keeps pushing to this same array.
 */
const messages: unknown[][] = [];

beforeEach(() => {
  localStorage.clear();
  messages.length = 0;
  KV.api = { ipc: { send: (...message: unknown[]) => messages.push(message) } } as never;
  // Without the focus, no chat counts as visible and the icon may flash. Tests that need a visible
  // chat set this to true themselves.
  KV.isOnFocus = false;
  KV.isCurrentUserDnd = false;
  // The tests share one store, so a chat or panel opened by one test could otherwise influence the
  // next.
  store.dispatch({ type: 'navigation/resetStates' });
  // The current user is 7. Messages from 9 therefore come from somebody else.
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 't' }));
});

describe('notifications about new messages', () => {
  const group = { isGroupChat: true, notifyLevel: 'mentions' as const };
  // The empty default chat has no isGroupChat, so it is treated as a direct chat, in which every
  // message concerns the user.
  const decide = (message: object, chat: object = {}) =>
    decideChatNotification(store.getState(), { message, chatId: 'G1', chat });

  it.each([
    ['shows no notification if the user has sent it', { user_id: '7' }, {}, 'self'],
    ['shows no notification in a muted room', {}, { isMuted: true }, 'muted'],
    ['shows a notification if the mute has ended', {}, { isMuted: true, muteEndTime: Date.now() - HOUR_MS }, 'shown'],
    ['shows no notification if the user has switched them off for the room', {}, { notifyLevel: 'none' }, 'level-none'],
    [
      'shows no notification if the user wants only mentions and is not mentioned',
      { body: 'hi' },
      group,
      'not-addressed',
    ],
    [
      'shows a notification for an important message, even if the user wants only mentions',
      { is_important: true },
      group,
      'shown',
    ],
    [
      'asks the server whether a reply that is also shown in the channel concerns the user',
      { in_thread: true },
      group,
      'ask-server',
    ],
    [
      'shows no notification for a reply that is shown only in its thread',
      { in_thread: true, thread_only: true },
      group,
      'not-addressed',
    ],
    [
      'shows a notification in a direct chat, even if the user wants only mentions',
      {},
      { notifyLevel: 'mentions' },
      'shown',
    ],
  ])('for a new message, the app %s', (_name, message, chat, reason) => {
    // The sender 9 is spread first so that a row can replace it. The row with '7' gives "self"
    // although the stored ID is the number 7, because both are compared as numbers.
    expect(decide({ user_id: 9, ...message }, chat).reason).toBe(reason);
  });

  it('shows no notification for the visible chat, and plays no sound if the user has switched sounds off', () => {
    expect(decide({})).toMatchObject({ showToaster: true, playSound: true, flashIcon: true });
    // The capital letter is deliberate input: the sound name is put in lower case before it is
    // compared with "none". Only the sound is dropped, and the notification still appears.
    setLocalPref({ chatNotifSound: 'None' });
    expect(decide({})).toMatchObject({ showToaster: true, playSound: false });
    setLocalPref({ notifyOnNewChatNew: false });
    // With notifications on, this thread reply would give "ask-server". The preference is checked
    // before that result is returned, so the server isn't asked in vain.
    expect(decide({ in_thread: true }, group)).toMatchObject({ reason: 'notifications-off', flashIcon: false });
    KV.isOnFocus = true;
    store.dispatch(navigationSliceActions.selectChat('G1'));
    // Notifications are still switched off here, but the check for a visible chat runs earlier and
    // determines the reason. The badge is updated all the same.
    expect(decide({})).toMatchObject({ reason: 'focused-room', updateBadge: true });
  });

  it('notifies the user while the notepad or calendar covers the message’s chat or thread', () => {
    KV.isOnFocus = true;
    const { selectChat, toggleNotepadPanel, toggleCalendarPanel, toggleChatNavigationPanel } = navigationSliceActions;
    store.dispatch(selectChat('G1'));
    store.dispatch(threadsActions.panelOpened({ roomId: 5, chatId: 'G1', rootServerId: 40, status: 'ready' } as never));
    // The root ID 40 matches the opened thread panel, so this reply is judged by whether that
    // panel is visible, not by whether the chat is.
    const reply = { message: { user_id: 9 }, chatId: 'G1', chat: {}, threadRootServerId: 40 };
    // The first reason is for a message in the chat itself, the second for the reply in the
    // thread.
    const reasons = () => [decide({}).reason, decideChatNotification(store.getState(), reply).reason];
    expect(reasons()).toEqual(['focused-room', 'focused-room']);
    for (const cover of [toggleNotepadPanel, toggleCalendarPanel]) {
      store.dispatch(cover(true));
      expect(reasons()).toEqual(['shown', 'shown']);
    }
    // Showing the chat panel again must uncover both the chat and its thread.
    store.dispatch(toggleChatNavigationPanel(true));
    expect(reasons()).toEqual(['focused-room', 'focused-room']);
  });
});

it('mutes a chat for ever if the time at which the mute ends is invalid', () => {
  // The second chat has no isMuted flag, but an end time one hour ahead is enough to mute it. An
  // empty chat and null both count as not muted.
  expect(
    [{ isMuted: true, muteEndTime: 'x' }, { muteEndTime: Date.now() + HOUR_MS }, {}, null].map((chat) =>
      isChatMuted(chat),
    ),
  ).toEqual([true, true, false, false]);
});

it('passes the sender, the room and the user’s chosen sound to the program that shows notifications on Windows', () => {
  // jsdom has no matchMedia, and the payload calls it to choose between a dark and a light
  // appearance.
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const request = {
    type: 'CHAT' as const,
    isGroup: true,
    title: 'Tea &amp; talk',
    userName: 'Ann',
    onlybody: 'hi',
    markAsRead: false,
  };
  // The request doesn't set isReadReceiptMsg; ISREADRECEIPTMSG is true here because markAsRead is
  // false. The room name must arrive with its ampersand decoded.
  expect(companionPayloadOf(request, { chatNotifSound: 'ting' })).toMatchObject({
    TITLE: 'Ann',
    NOTIFICATIONTEXT: 'hi',
    GROUPNAME: 'In Tea & talk',
    ISREADRECEIPTMSG: true,
    SOUNDTYPE: 'TING',
  });
  expect(companionPayloadOf({ ...request, soundType: 'none' }, {}).SOUNDTYPE).toBe('NONE');
});

it('hides the number of unread chats in Do Not Disturb, unless there is an important message', () => {
  KV.isCurrentUserDnd = true;
  updateBadge(5);
  updateBadge(5, true, false, false, false, true);
  KV.isOnFocus = true;
  updateBadge(3, true, false, true);
  // Do Not Disturb turns the first 5 into 0, while the extra arguments of the second call let its
  // 5 through. The last value is 1 for the two calls without the focus and 0 for the call with it.
  expect(messages).toEqual([
    ['updateBadge', 0, false, false, 1],
    ['updateBadge', 5, true, false, 1],
    ['updateBadge', 0, false, false, 0],
  ]);
  // In Do Not Disturb, the number of unread chats appears on the icon only while there is an important message.
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, unreadCount: 3 }) }));
  store.dispatch(setBadgeFromUnread());
  expect(messages.at(-1)).toMatchObject(['set-badge', { count: 0 }]);
  store.dispatch(addChats({ G6: aChat({ id: 'G6', teamId: 6, unreadCount: 1, hasImportantMessages: true }) }));
  store.dispatch(setBadgeFromUnread());
  // The badge counts chats, not messages: G5 with 3 unread and G6 with 1 give 2, not 4. One
  // important chat is enough to show the whole count, including G5.
  expect(messages.at(-1)).toMatchObject(['set-badge', { count: 2 }]);
  const stop = store.dispatch(watchUnreadCount());
  // Nothing calls setBadgeFromUnread after this change, so the new badge must come from the
  // watcher.
  store.dispatch(addChats({ G6: { hasImportantMessages: false } }));
  // Stopping before the expectation means that a failure can't leave the watcher running during
  // later tests.
  stop();
  expect(messages.at(-1)).toMatchObject(['set-badge', { count: 0 }]);
});

it('on macOS, shows no notification if the user signs out while its picture is loading', async () => {
  vi.spyOn(platform.env, 'isMac', 'get').mockReturnValue(true);
  vi.stubGlobal('fetch', async () => new Response('picture'));
  const notify = (title: string) => store.dispatch(notifyDesktop({ title, icon: 'https://acme.example/ann.png' }));
  notify('Ann');
  // The first call isn't awaited, so the session ends while Ann's picture is still being fetched.
  endSession();
  notify('Bob');
  // The arrays must have the same length, so a message for Ann would make this fail, even next to
  // the one for Bob.
  await vi.waitFor(() => expect(messages).toMatchObject([['show-notification', { title: 'Bob' }]]));
});

it('updates the number of unread chats on the icon and in the rail, even when a room is removed', () => {
  const stop = store.dispatch(watchUnreadCount());
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, unreadCount: 3 }) }));
  // One chat with 3 unread messages counts as 1, both on the icon and in the store.
  expect([messages.at(-1), store.getState().common.unreadChatsCount]).toMatchObject([['set-badge', { count: 1 }], 1]);
  // A removed chat must lower the count too, here from 1 to 0, without any change to its
  // unreadCount beforehand.
  store.dispatch(deleteChat('G5'));
  stop();
  expect([messages.at(-1), store.getState().common.unreadChatsCount]).toMatchObject([['set-badge', { count: 0 }], 0]);
});

it('a click on a notification brings the window to the front and opens the room', async () => {
  // Keeps the created notifications, so that the test can click them and read their options.
  const shown: Array<{ options: NotificationOptions }> = [];
  const Shown = class {
    /**
     * Does nothing until notifyDesktop's code puts its own handler here, so the click below tests
     * that handler.
     */
    onclick = () => {};
    constructor(
      _title: string,
      readonly options: NotificationOptions,
    ) {
      shown.push(this);
    }
    close() {}
  };
  vi.stubGlobal('Notification', Shown);
  // The click handler reaches the navigation through lateBound, so the action must be registered
  // before the click.
  lateBound.setNavigationActions({ selectChatId: navigationSliceActions.selectChat } as never);
  // The notification names only room 5. This chat must be in the store for the room to be resolved
  // to G5.
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
  store.dispatch(notifyDesktop({ title: 'Ann', body: 'hi', roomId: 5, messageId: 'm' }));
  // The notification is not created synchronously, so the test waits before it uses the first
  // entry.
  await vi.waitFor(() => expect(shown).toHaveLength(1));
  // The user was typing in another field, but has clicked the notification, so the opened chat can take the focus.
  blockTyping();
  (shown[0] as InstanceType<typeof Shown>).onclick();
  expect(isFocusAllowed(document.body)).toBe(true);
  expect(store.getState().navigation.selectedChatId).toBe('G5');
  // The click sends other messages as well, such as the badge, so this only checks that the list
  // contains this one.
  expect(messages).toContainEqual(['focus-main-window', 'notify:open-room']);

  store.dispatch(notifyDesktop({ title: 'Ann', body: 'hush', roomId: 5, playSound: false }));
  // Without playSound the notification is not silent; only an explicit false silences it.
  await vi.waitFor(() => expect(shown.map(({ options }) => options.silent)).toEqual([false, true]));
});
