/*
 * Runs the app's store for one simulated user and lets a test act on it and inspect it. `start`
 * signs in, attaches store subscriptions that stand in for the missing views, and loads the rooms.
 * The action tables then dispatch the same thunks as the app, while the remaining functions read
 * the store or compare it with the server. `endings`, `shownIds` and `written` belong to the
 * current sign-in: `start` and the actions fill them, and `stop` empties them before another user
 * signs in.
 */
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapUnsupported } from '../../bootstrap/desktopBootstrapSlice';
import { leftRooms } from '../../composer/drafts/leftRooms';
import { sendWritten } from '../../composer/send/sendWritten';
import { draftHtmlOf } from '../../composer/unsent/savedDrafts';
import { deleteMessageAsyncTarnis } from '../../conversation/changes/deleteMessagesAsync';
import { editMessageAsyncTarnis } from '../../conversation/changes/editMessageAsyncTarnis';
import { muteConversationAsync, unmuteConversationAsync } from '../../conversation/panel/header/muteConversation';
import { markAllConvsAsRead } from '../../conversation/reading/markConversationsRead';
import { markUnreadAsync } from '../../conversation/reading/markUnreadAsync';
import { flushRoomRead, markRoomReadAsync } from '../../conversation/reading/readMarking';
import { KV } from '../../foundation/KV';
import { AppNav } from '../../foundation/session/AppNav';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { renameChannelAsync } from '../../people/startChat/editGroup';
import { setRoomNotifyLevelAsync } from '../../people/status/setRoomNotifyLevelAsync';
import { leaveTeamAsync } from '../../people/teams/leaveTeams';
import { onRealtime } from '../../realtime/featureHooks';
import { handleUserActivity } from '../../realtime/presence/userActivity';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import type { Chat } from '../../server/chatAdapters/records';
import { toChat } from '../../server/chatAdapters/toChat';
import { chatService } from '../../server/chatService/chatService';
import { commonActions } from '../../server/connectivity/commonActions';
import '../../conversation/reading/joinRealtime';
import '../lifecycle/ChatsActions';
import { updateChat } from '../lifecycle/chatUpdates';
import { closeChat } from '../lifecycle/closeChat';
import { togglePinUnPin } from '../lifecycle/pinChats';
import { loadChatNavigationPanelDataAsync } from '../rooms/loadRoomList';
import { findChatByRoomId } from '../store/findChatByRoomId';
import { followMutes } from '../store/followMutes';
import { serverIdOfKey } from '../store/messageKeys';
import { chatViewsActions } from '../views/chatViewsSlice';
import { loadMentionsView, loadThreadsView } from '../views/loadChatViews';
import { openMentionsView, openThreadsView, showChatView } from '../views/openChatViews';
import { openSavedView, removeSavedRowAsync, toggleSavedAsync } from '../views/saved/savedThunks';
import { unfollowThreadAsync } from '../views/unfollowThreadAsync';
import { refreshUnreadGroups } from '../views/unreads/refreshUnreadGroups';
import { selectUnreadConversations } from '../views/unreads/unreadsViewSlice';

/**
 * The complete client of one user. Its modules have global state, so each client loads its own copies of them, and uses
 * its own `localStorage`.
 */

const { dispatch, getState } = store;

interface SignIn {
  sessionId: string;
  currentUserId: number;
  domain: string;
}

/**
 * Functions that undo the store subscriptions of the current sign-in. Set by `start`, run and
 * emptied by `stop`.
 */
let endings: Array<() => void> = [];

/**
 * Looks the chat up anew on each call, so callers must expect undefined when no chat is selected.
 */
const openChat = () => getState().chats.byId.get(getState().navigation.selectedChatId);

/** ID of the newest message that each opened room has shown, keyed by room ID. */
const shownIds = new Map<number, number>();

/** The messages that the user has written in this client since the sign-in. */
let written: string[] = [];

/** Imitates the conversation view, which marks the open chat as read while its newest message is visible. */
function followOpenChat(): () => void {
  // Chat and message count for which the room was last marked as read, for example "c1 3". A
  // fourth message makes it "c1 4", and the room is marked again. An empty string means that the
  // next visible state is marked in any case.
  let marked = '';
  let shownRoom: number | null | undefined;
  const endings = [
    onRealtime('personLeft', () => flushRoomRead(openChat()?.teamId)),
    onRealtime('personBack', () => markRoomReadAsync(openChat()?.teamId)),
  ];
  const end = store.subscribe(() => {
    const chat = openChat();
    if (chat?.teamId) {
      // Keys without a server ID count as 0. An empty chat gives -Infinity, which the next line
      // raises to 0. The stored ID never falls: if 15 was shown and that message is deleted, the
      // room stays at 15, because the user has already seen it.
      const newest = Math.max(...chat.messageIds.map((key) => serverIdOfKey(key) ?? 0));
      shownIds.set(chat.teamId, Math.max(newest, shownIds.get(chat.teamId) ?? 0));
    }
    if (chat?.teamId !== shownRoom) {
      const left = shownRoom;
      // Updated before the dispatch, because a dispatch runs this listener again before it
      // returns. With the old value still in place, the nested run would flush the same room
      // again, without end.
      shownRoom = chat?.teamId;
      dispatch(flushRoomRead(left));
    }
    const seesNewest = chat && !chat.isBottomScroll && !chat.isDirty && !getState().chatViews.open;
    // Forgetting the mark here makes the room be marked again once its newest message is visible,
    // even if no message has arrived since. That covers a return from another view.
    if (!seesNewest || chat.messageIds.length === 0) {
      marked = '';
      return;
    }
    if (chat.isShowNewMessageText) dispatch(updateChat({ id: chat.id, isShowNewMessageText: false }));
    const shows = `${chat.id} ${chat.messageIds.length}`;
    if (shows === marked) return;
    // Set before the dispatch for the same reason as `shownRoom`: the nested runs of this listener
    // must find the mark and stop at the comparison above.
    marked = shows;
    dispatch(markRoomReadAsync(chat.teamId));
  });
  return () => {
    for (const stopHearing of endings) stopHearing();
    end();
  };
}

/** Imitates the view of unread messages, which loads the messages again when an unread count changes. */
function followUnreads(): () => void {
  // Summary of the unread chats at the last refresh, such as "c1 2 true,c2 1 false". The last part
  // of an entry tells whether the group of the chat is loaded, so a group that appears or is
  // dropped also causes a refresh.
  let shown = '';
  return store.subscribe(() => {
    if (getState().chatViews.open !== 'unreads') return;
    const unread = selectUnreadConversations(getState())
      .map(({ chatId, unreadCount }) => `${chatId} ${unreadCount} ${chatId in getState().unreadsView.groups}`)
      .join();
    if (unread === shown) return;
    // Stored before the dispatch, so that store changes during the refresh don't start it again
    // unless the summary differs.
    shown = unread;
    void dispatch(refreshUnreadGroups());
  });
}

async function start({ sessionId, currentUserId, domain }: SignIn): Promise<void> {
  // Stands in for the desktop bridge: `send` does nothing, `invoke` resolves to null, and `on`
  // returns a function that does nothing, so that callers can still unsubscribe.
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  // `KV` outlives a sign-in. Without this reset, a user who signs in after "looks away" would
  // start without focus.
  Object.assign(KV, { isOnFocus: true, isServerDown: false });
  dispatch({ type: 'navigation/resetStates' });
  AppNav.Set('domain', domain);
  dispatch(authSliceActions.setCredentials({ sessionId, currentUserId, isLoggedIn: true, domain }));
  dispatch(bootstrapUnsupported());
  // Needs the credentials that were set above. The subscriptions start before the rooms load, so
  // they also see the changes that loading makes.
  endings = [followOpenChat(), followUnreads(), dispatch(followMutes())];
  // Loading begins before the realtime bootstrap but is awaited after it, so the two overlap.
  // `start` resolves when the rooms are loaded and doesn't wait for the realtime connection.
  const loading = dispatch(loadChatNavigationPanelDataAsync());
  dispatch(TarnisRealtimeActions.bootstrap());
  await loading;
}

/**
 * The subscriptions end first, so the store changes of the teardown can't mark rooms as read or
 * refresh views. `shownIds` must be cleared too, or `newestHeard` would credit the next user with
 * messages that only this one has seen.
 */
function stop(): void {
  for (const end of endings) end();
  endings = [];
  dispatch(TarnisRealtimeActions.teardown());
  shownIds.clear();
  written = [];
}

/**
 * Finds the last message of the open chat that the signed-in user wrote. Undefined if there is
 * none or if no chat is open, so the actions that use it must check.
 */
const ownMessage = () => {
  const { auth, messages } = getState();
  const keys = openChat()?.messageIds ?? [];
  return keys.map((key) => messages.byId.get(key)).findLast((message) => message?.userId === auth.currentUserId);
};

/**
 * Actions of a user in one room. `simulateTwoClients` logs the keys. Words in them, such as "opens", show which actions
 * can open a room.
 */
const onRoom: Record<string, (chat: Chat, roomId: number) => unknown> = {
  opens: ({ id }) => dispatch(selectChatId(id)),
  'opens once more': ({ id }) => dispatch(selectChatId(id)),
  closes: ({ id }) => dispatch(closeChat(id)),
  pins: ({ id }) => dispatch(togglePinUnPin(id)),
  // The time passed on lies 20 seconds ahead.
  mutes: (_chat, roomId) => dispatch(muteConversationAsync(roomId, Date.now() + 20_000)),
  unmutes: (_chat, roomId) => dispatch(unmuteConversationAsync(roomId)),
  'is told less of': ({ id }, roomId) =>
    dispatch(setRoomNotifyLevelAsync({ chatId: id, roomId, level: 'mentions', defaultLevel: 'all' })),
  renames: ({ isChannel }, roomId) => isChannel && dispatch(renameChannelAsync(roomId, `named-${Date.now() % 1000}`)),
  leaves: ({ id, isGroupChat }, roomId) => isGroupChat && dispatch(leaveTeamAsync(id, roomId)),
  saves({ messageIds }, roomId) {
    // Takes the last message of the room, if it is loaded. One without a server ID is skipped,
    // since the request needs that ID. `save` is the opposite of the current state, so repeating
    // the action saves and unsaves in turn.
    const message = getState().messages.byId.get(messageIds.at(-1));
    if (message?.serverId) dispatch(toggleSavedAsync({ roomId, serverId: message.serverId, save: !message.saved }));
  },
};

/**
 * Actions of a user in the open chat, in a view or in the whole app. `simulateTwoClients` calls some of them by their
 * key.
 */
const anywhere: Record<string, () => unknown> = {
  'marks unread'() {
    const { teamId: roomId, messageIds = [] } = openChat() ?? {};
    const { auth, messages } = getState();
    // Picks the last message that isn't the user's own. Nothing is dispatched if there is none, or
    // if it has no server ID.
    const theirs = messageIds
      .map((key) => messages.byId.get(key))
      .findLast((each) => each?.userId !== auth.currentUserId);
    if (roomId && theirs?.serverId) dispatch(markUnreadAsync({ roomId, serverId: theirs.serverId }));
  },
  'shows threads': () => dispatch(openThreadsView()),
  'shows mentions': () => dispatch(openMentionsView()),
  'shows saved': () => dispatch(openSavedView()),
  'shows unreads'() {
    // The refresh is dispatched explicitly, because `followUnreads` stays idle when its summary is
    // the same as when the view was last open.
    dispatch(showChatView('unreads'));
    return dispatch(refreshUnreadGroups());
  },
  'removes a saved message'() {
    const [row] = getState().saved.saved.rows;
    return row && dispatch(removeSavedRowAsync(row));
  },
  'marks all as read': () => dispatch(markAllConvsAsRead()),
  'stops following a thread'() {
    const [card] = getState().chatViews.threads.rows;
    return card && dispatch(unfollowThreadAsync(card));
  },
  'leaves the view': () => dispatch(chatViewsActions.viewClosed()),
  writes() {
    const { id: chatId, teamId, isGroupChat } = openChat() ?? {};
    if (!chatId || !teamId) return;
    const fromUserId = Number(getState().auth.currentUserId);
    const message = `Own ${fromUserId} ${Math.floor(Math.random() * 1_000_000)}`;
    // Recorded before sending, so a message counts as written even if its request fails. The
    // random number in the text keeps messages apart, since `lostWords` finds them by text alone.
    written.push(message);
    dispatch(sendWritten({ fromUserId, chatId, teamId, isGroupChat, message, items: [] }));
  },
  'edits their message'() {
    const own = ownMessage();
    if (own?.teamId) {
      dispatch(editMessageAsyncTarnis({ messageId: own.id, roomId: own.teamId, body: `Better ${own.serverId}` }));
    }
  },
  'deletes their message'() {
    const own = ownMessage();
    if (own?.teamId) dispatch(deleteMessageAsyncTarnis({ messageId: own.id, roomId: own.teamId }));
  },
  'looks away'() {
    KV.isOnFocus = false;
    dispatch(flushRoomRead(openChat()?.teamId));
  },
  'looks back'() {
    KV.isOnFocus = true;
    dispatch(handleUserActivity());
    dispatch(markRoomReadAsync(openChat()?.teamId));
  },
  'takes the server for down': () => dispatch(commonActions.setServerDown()),
  'finds the server up': () => dispatch(commonActions.setServerUP()),
};

/**
 * Chat fields that `faults` compares for each room the server lists, opened or not.
 */
const ofList = [
  'unreadCount',
  'isUnread',
  'isFullAckReceived',
  'hasSelfMention',
  'importantMessageCount',
  'isPinned',
  'isMuted',
  'notifyLevel',
  'lastMsgPreview',
  'lastMsgId',
] as const satisfies readonly (keyof Chat)[];

/**
 * Chat fields that may be outdated until the user opens the room. Only then does the client receive events about their
 * changes.
 */
const ofRoom = [
  'name',
  'isPublic',
  'archived',
  'memberCount',
  'isRoomAdmin',
  'canSendIM',
  'canAddMembers',
  'canEditDetails',
  'canReplyInThread',
] as const satisfies readonly (keyof Chat)[];

/** Returns the differences between this client and the server. Empty when there are none. */
async function faults(openedRoomId?: number): Promise<string[]> {
  // The state is captured before the requests. Changes that reach the store while they run are not
  // compared, so the client should have settled before this is called.
  const { auth, chats, chatViews } = getState();
  const wrong: string[] = [];
  const check = (name: string, here: unknown, there: unknown) => {
    // Compares by identity, so only fields with primitive values belong in the lists above. A
    // difference reads like "general: unreadCount is 2, on the server 0".
    if (here !== there) wrong.push(`${name} is ${here}, on the server ${there}`);
  };
  const [rooms, threads, mentions] = await Promise.all([
    chatService.listRooms(auth.sessionId, { perPage: 100 }),
    chatService.listThreads(auth.sessionId, { limit: 1 }),
    chatService.listMentions(auth.sessionId, { limit: 1 }),
  ]);
  // Server rooms pass through `toChat`, so both sides have the same shape. If the response has no
  // rooms, the list is empty, and each local chat is reported further down.
  const told = (rooms?.rooms ?? []).flatMap((room) => toChat(room) ?? []);
  for (const there of told) {
    const here = findChatByRoomId({ chats }, there.teamId);
    const label = `${there.name || there.id}:`;
    if (!here) {
      wrong.push(`${label} has no chat`);
      continue;
    }
    const fields = there.teamId === openedRoomId ? [...ofList, ...ofRoom] : ofList;
    for (const field of fields) check(`${label} ${field}`, here[field], there[field]);
    // A chat may stand among the open or the pinned chats, but not in both. Being in neither is a
    // fault only for the opened room, because other chats can be closed.
    const places = [chats.openChatIds, chats.pinnedChatIds].filter((ids) => ids.includes(here.id)).length;
    if (places > 1 || (places === 0 && there.teamId === openedRoomId)) wrong.push(`${label} stands in ${places} lists`);
  }
  // The loop above starts from the server's rooms, so it can't notice a chat that only the client
  // still has. This one looks the other way.
  for (const { id, teamId } of chats.byId.rows()) {
    if (!told.some((there) => there.teamId === teamId)) wrong.push(`${id} is no longer theirs`);
  }
  // Counts chats, not messages: unread counts of 3, 0 and 1 give 2.
  check('the count of unread chats', chats.unreadChatCount, told.filter(({ unreadCount }) => unreadCount > 0).length);
  check('the count of threads', chatViews.unreadThreadCount, threads?.unread_thread_count);
  check('the count of mentions', chatViews.unreadMentionCount, mentions?.unread_count);
  return wrong;
}

/**
 * Returns the messages of the open chat, one line each. Unsent ones are left out, because the server doesn't have them.
 */
const shownMessages = (): string[] =>
  (openChat()?.messageIds ?? []).flatMap((key) => {
    const message = getState().messages.byId.get(key);
    return message?.isSendFailed ? [] : [`${message?.serverId} ${message?.message}`];
  });

/**
 * Returns the messages that were written but lost: the server doesn't have them, and the client neither shows them as
 * unsent nor has them as a draft.
 */
function lostWords(arrived: ReadonlySet<string>): string[] {
  const state = getState();
  const { messages, chats } = state;
  const drafts = chats.byId.rows().map(({ id }) => draftHtmlOf(state, id));
  const left = leftRooms.all(selectAccountKey(state) ?? '');
  // Searches the serialized state for each text, wherever it is kept. This works because the
  // written texts consist of letters, digits and spaces, which JSON doesn't escape.
  const kept = JSON.stringify([messages.byId.rows(), drafts, left]);
  return written.filter((text) => !arrived.has(text) && !kept.includes(text));
}

/** True when the open view shows an error instead of its rows, or above them. */
function saysItFailed(): boolean {
  const { chatViews, saved, unreadsView } = getState();
  const lists = { threads: [chatViews.threads], mentions: [chatViews.mentions], saved: [saved.saved], unreads: [] };
  const { open } = chatViews;
  // No open view, or one that isn't in `lists`, gives an empty array and so no failure. The unread
  // view is judged by its groups instead, where one failed group is enough.
  const shown = open && open in lists ? lists[open as keyof typeof lists] : [];
  const groups = open === 'unreads' ? Object.values(unreadsView.groups) : [];
  return [...shown, ...groups].some((list) => list.status === 'failed' || ('readFailed' in list && list.readFailed));
}

/**
 * Returns the rows of the open view, one line each. Null when the view shows an error, because its rows may then be
 * outdated.
 */
function viewRows(): string[] | null {
  if (saysItFailed()) return null;
  const { chatViews, saved, unreadsView } = getState();
  switch (chatViews.open) {
    case 'threads':
      return chatViews.threads.rows.map(
        (row) => `${row.rootServerId} ${row.root.message} ${row.replyCount} ${row.unread}`,
      );
    case 'mentions':
      return chatViews.mentions.rows.map((row) => `${row.id} ${row.text}`);
    case 'saved':
      return saved.saved.rows.map((row) => `${row.messageId} ${row.text}`);
    case 'unreads':
      // Sorted, because the order of the groups depends on when each was added. Two clients with
      // the same rows would otherwise give different lists.
      return Object.entries(unreadsView.groups)
        .flatMap(([id, { rows }]) => rows.map((row) => `${id} ${row.messageId} ${row.text}`))
        .sort();
    default:
      return [];
  }
}

async function reloadView(): Promise<void> {
  const { open } = getState().chatViews;
  if (open === 'threads') await dispatch(loadThreadsView());
  if (open === 'mentions') await dispatch(loadMentionsView());
  if (open === 'saved') await dispatch(openSavedView());
  if (open === 'unreads') {
    // Drops the loaded groups first, so that the refresh doesn't build on their old rows.
    for (const id of Object.keys(getState().unreadsView.groups)) {
      dispatch({ type: 'unreadsView/groupForgotten', payload: id });
    }
    await dispatch(refreshUnreadGroups());
  }
}

export const client = {
  start,
  stop,
  onRoom,
  anywhere,
  /** Imitates a movement of the mouse, so that the user counts as present. */
  touch: () => dispatch(handleUserActivity()),
  faults,
  shownMessages,
  lostWords,
  viewRows,
  reloadView,
  openChat,
  chatOf: (roomId: number) => findChatByRoomId(getState(), roomId),
  newestHeard(roomId: number) {
    const last = serverIdOfKey(findChatByRoomId(getState(), roomId)?.lastMsgId) ?? 0;
    // The list and the opened chat can be at different points: with a last message of 40 in the
    // list and 42 shown in the room, the result is 42. It is 0 when neither knows a message.
    // `ReadMarks.checkHeard` treats higher IDs as unheard.
    return Math.max(last, shownIds.get(roomId) ?? 0);
  },
  open: (chatId: string) => dispatch(selectChatId(chatId)),
};
