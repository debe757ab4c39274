import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { returnEditToComposer } from '../../composer/edit/returnEditToComposer';
import { updateChatHistoryIndexDb } from '../../foundation/database/historyCacheWriters';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { Table } from '../../foundation/store/Table';
import { isShownAtEnd } from '../../notifications/notificationState';
import { isOvertaken, newestServerId } from '../../realtime/messages/messageOrder';
import { previewOf } from '../../realtime/messages/updateChatRow';
import { inUseSeconds, isOutOfSight } from '../../realtime/presence/activityTracker';
import { isUserPresent } from '../../realtime/presence/userActivity';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { roomReadState } from '../reading/roomReadState';
import { changeOfMessage } from '../store/changeOfMessage';
import {
  beginMessageLoad,
  endMessageLoad,
  hasChangedSince,
  hasLostEventsSince,
  isMessageReloadedSince,
  recordMessageLoad,
} from '../store/messageLoadOrder';
import { addMessages, unloadMessages } from '../store/messageUpdates';
import { withPending } from '../store/pendingChanges';
import { addUnknownAuthors } from './addUnknownAuthors';
import { type HistoryPage, loadHistoryPage, type PageRequest } from './loadHistoryPage';
import { mergeHistoryPage, type Stretch, serverIdRange } from './mergeHistoryPage';

interface Laying {
  /** Server ID of a message that the page must contain. Otherwise the page is ignored. */
  wanted?: number;
  /**
   * If true, a page that doesn't continue the loaded messages replaces them. Otherwise, such a page is ignored.
   * `loadPageIntoChat` also sets this for some newest pages.
   */
  replaces?: boolean;
  /** Returns the key of the message to scroll to. Without this function, the scroll position stays. */
  keyInView?: (shown: readonly string[], page: readonly Message[]) => string | null | undefined;
}

export interface PageOutcome {
  page: HistoryPage;
  /** False when the page was ignored. */
  isShown: boolean;
  /** True when the page must be loaded again, because messages may have changed after it was requested. */
  isOutdated: boolean;
}

type Shown = Pick<Chat, 'messageIds' | 'looseFrom'>;

/**
 * Returns the keys of the loaded messages, without those after a gap. `looseFrom` is the server ID of the first message
 * after the gap.
 */
export const joinedKeys = ({ messages }: RootState, { messageIds, looseFrom }: Shown): string[] =>
  looseFrom ? messageIds.filter((key) => (messages.byId.get(key)?.serverId ?? 0) < looseFrom) : messageIds;

/** Returns the lowest and highest server ID of the loaded messages, without those after a gap. */
export const shownRange = (state: RootState, chat: Shown) =>
  serverIdRange(joinedKeys(state, chat).map((key) => state.messages.byId.get(key)));

/**
 * True when the user has written a message after a gap in the loaded messages. The user is then at the end of the chat,
 * so the newest page can replace the loaded messages.
 */
const hasWrittenBelow = ({ messages, auth }: RootState, { messageIds, looseFrom }: Chat): boolean =>
  looseFrom !== undefined &&
  messageIds.some((key) => {
    const { serverId, userId } = messages.byId.get(key) ?? {};
    return (serverId ?? 0) >= looseFrom && String(userId) === String(auth.currentUserId);
  });

const isSameList = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((key, index) => key === other[index]);

/**
 * Returns the messages of a page, without deleted ones. If a message has changed since the page was requested, returns
 * the newer version from the store.
 */
function currentMessages({ messages }: RootState, page: readonly Message[], loadNumber: number) {
  let isOutdated = false;
  const current = page.flatMap((message) => {
    const { id, teamId, serverId } = message;
    if (messages.deleted.has(messageAddress(message))) return [];
    const known = messages.byId.get(id);
    const hasChanged = hasChangedSince(teamId, serverId, loadNumber);
    const isOlder = hasChanged || isMessageReloadedSince(teamId, serverId, loadNumber);
    // This message has changed since the page was requested, for example through a push event, which may contain only
    // some of its fields. So the page must be loaded again.
    if (hasChanged || (isOlder && !known)) isOutdated = true;
    recordMessageLoad(teamId, serverId, loadNumber);
    if (known && isOlder) return known;
    const isDelivered = message.isDelivered ?? known?.isDelivered ?? null;
    const told = { ...known, ...changeOfMessage(known, withPending(teamId, serverId, message)), isDelivered };
    // Keeps the same object for an unchanged message, so that React doesn't draw its row again.
    return known && JSON.stringify(known) === JSON.stringify(told) ? known : told;
  });
  return { current, isOutdated };
}

/**
 * True when the room may have messages newer than the server ID `to`. `highest` is the server ID of the newest loaded
 * message.
 */
export function hasNewerHere(chat: Chat, highest: number, to: number): boolean {
  const newest = newestServerId(chat);
  // `newest` is 0 when the chat's last message is being sent or was deleted. `isBottomScroll` then says whether
  // messages after `to` exist.
  return chat.isDirty || Math.max(highest, newest) > to || (newest === 0 && chat.isBottomScroll);
}

/** True when messages newer than this page are still to be loaded. */
function hasNewerThan(page: HistoryPage, chat: Chat, highest: number, isJoined: boolean): boolean {
  const { isNewest, hasNewer, to } = page;
  if (isNewest) return false;
  if (isJoined && (highest > to || (highest === to && hasNewer === undefined))) return chat.isBottomScroll;
  return hasNewer ?? hasNewerHere(chat, highest, to);
}

/** Returns corrections for the chat list, which may show an outdated last message if a push event was lost. */
function lastMessageFields(state: RootState, chat: Chat, { messages, to }: Stretch): Partial<Chat> {
  const last = messages.findLast(({ serverId, threadOnly }) => serverId && !threadOnly);
  const known = newestServerId(chat);
  // A message that is being sent is newer than all messages of the page, so the chat list keeps showing it.
  const isSending = known === 0 && state.messages.byId.has(chat.lastMsgId);
  if (known > to || isSending || known === (last?.serverId ?? 0)) return {};
  const fields = {
    lastMsgId: last?.id,
    lastMsgPreview: last ? previewOf(state, chat.teamId, last) : '',
    lastMsgCreatedAt: last?.createdAt ?? chat.lastMsgCreatedAt,
  };
  setChatOverlay(chat.id, fields);
  return fields;
}

/**
 * Shows the "new messages" line above the first message that was missed during a connection loss, and scrolls to it, if
 * the list is at the end of this room. Otherwise, users who start a laptop again would miss the messages of the night.
 */
const drawLineAboveNews =
  (chatId: string, page: readonly Message[], highest: number): AppThunk =>
  (dispatch, getState) => {
    const { auth, chats, messages } = getState();
    const { teamId, messageIds = [] } = chats.byId.get(chatId) ?? {};
    const hasMissed = highest > 0 && page.some(({ serverId }) => (serverId ?? 0) > highest);
    // Users who work in another window may watch this chat on a second screen. For them, the list stays at its end.
    const isWatchedAside = !KV.isOnFocus && !isOutOfSight();
    if (!hasMissed || isWatchedAside || !isShownAtEnd(getState(), chatId)) return;
    // Messages count as unseen after a minute without input. But the user may still be reading them, and must not return
    // to them at each short connection loss.
    const isReadingIdly = !isOutOfSight() && inUseSeconds() > 0 && !isUserPresent();
    // `highest` can belong to the missed messages, because more than 50 of them are loaded in several pages.
    const lastSeen = (!isReadingIdly && roomReadState.get(String(teamId))?.seenServerId) || highest;
    const seen = Math.min(lastSeen, highest);
    const newMessagesLineId = messageIds.find((key) => {
      const { serverId, userId, threadOnly, isDeleted } = messages.byId.get(key) ?? {};
      return (serverId ?? 0) > seen && !threadOnly && !isDeleted && String(userId) !== String(auth.currentUserId);
    });
    const line = { newMessagesLineId, newMessagesAbove: 0, landOnAnchorPending: true };
    if (newMessagesLineId) dispatch(updateChat({ id: chatId, ...line }));
  };

/**
 * Finds messages that were deleted during a connection loss. If the user was editing one of them, the edited text is
 * moved to the composer.
 */
const handBackEdits =
  (left: readonly string[], { messages, from, to }: HistoryPage): AppThunk =>
  (dispatch, getState) => {
    const there = new Set(messages.map(({ serverId }) => serverId));
    for (const key of left) {
      const removed = getState().messages.byId.get(key);
      const { serverId, teamId: roomId } = removed ?? {};
      if (!removed || !serverId || !roomId || serverId < from || serverId > to || there.has(serverId)) continue;
      dispatch(returnEditToComposer({ roomId, serverId, removed, parentThread: null }));
    }
  };

/**
 * Returns the messages that push events have added since the newest page was requested. They are added to the page,
 * which would otherwise always be outdated in a busy room.
 */
function cameMeanwhile({ messages }: RootState, chat: Chat, page: HistoryPage, asked: RunningPage): Message[] {
  if (page.hasNewer !== false || !asked.socketId || asked.socketId !== tarnisPusher.getSocketId()) return [];
  // During the request, the user has jumped to an old message. This has unloaded newer messages, so the result would be
  // incomplete.
  if (chat.isBottomScroll && !asked.isBottomScroll) return [];
  const keys = [...messages.byId.keysChangedSince(asked.messages)].filter((key) => !asked.messages.has(key));
  return keys
    .flatMap((key) => messages.byId.get(key) ?? [])
    .filter((each) => each.chatId === chat.id && (each.serverId ?? 0) > page.to && !each.threadOnly)
    .sort((one, other) => (one.serverId ?? 0) - (other.serverId ?? 0));
}

/**
 * Merges a page into the list of loaded messages. `isJoined` is true when no messages are missing between them, and
 * `highest` is the server ID of the newest loaded message.
 */
function mergePage(
  state: RootState,
  chat: Chat,
  page: HistoryPage,
  running: RunningPage,
  { isJoined, highest }: { isJoined: boolean; highest: number },
) {
  const { current, isOutdated: hasChanged } = currentMessages(state, page.messages, running.loadNumber);
  const isOutdated = hasChanged || hasLostEventsSince(chat.teamId, running.loadNumber);
  const since = isOutdated ? [] : cameMeanwhile(state, chat, page, running);
  const stretch = { from: page.from, to: since.at(-1)?.serverId ?? page.to, messages: [...current, ...since] };
  const kept = { older: isJoined && highest > 0, newer: isJoined || page.isNewest };
  const order = mergeHistoryPage(chat.messageIds, stretch, state.messages.byId, kept);
  const end = Math.max(stretch.to, isJoined ? highest : 0);
  const isBelow = (key: string) => (state.messages.byId.get(key)?.serverId ?? 0) > end;
  // True when messages may be missing between this page and the newer loaded messages.
  const isLoose = (chat.looseFrom ?? 0) > end && order.some(isBelow);
  // Messages may have arrived during the request. Push events don't add them to a chat whose newest messages aren't
  // loaded, so they may be missing.
  const lacksNewest = page.hasNewer === false && (isLoose || isOvertaken(chat, { serverId: end }));
  const isBottomScroll = lacksNewest || hasNewerThan(page, chat, highest, isJoined);
  return { current, stretch, order, isLoose, isBottomScroll, isOutdated: isOutdated || lacksNewest };
}

const layPage =
  (chat: Chat, page: HistoryPage, running: RunningPage, laying: Laying): AppThunk<PageOutcome> =>
  (dispatch, getState) => {
    const { wanted, replaces, keyInView } = laying;
    const state = getState();
    const { id: chatId, messageIds: shown } = chat;
    const { lowest, highest } = shownRange(state, chat);
    const isJoined = highest === 0 || (page.from <= highest + 1 && page.to + 1 >= lowest);
    const isUseful = !wanted || page.messages.some(({ serverId }) => serverId === wanted);
    if (!isUseful || !(isJoined || replaces)) {
      return { page, isShown: false, isOutdated: hasLostEventsSince(chat.teamId, running.loadNumber) };
    }

    const merged = mergePage(state, chat, page, running, { isJoined, highest });
    const { current, stretch, order, isLoose, isBottomScroll, isOutdated } = merged;
    const isCatchUp = page.isNewest && !keyInView;
    dispatch(addMessages(Object.fromEntries(current.map((message) => [message.id, message]))));
    dispatch(
      updateChat({
        id: chatId,
        messageIds: isSameList(order, shown) ? shown : order,
        lastGetHistoryTimeStamp: Date.now(),
        isTopScroll: isJoined && lowest < page.from ? chat.isTopScroll : page.from > 0,
        isBottomScroll,
        ...(!isLoose && { looseFrom: undefined }),
        // The chat is up to date after its newest page was loaded, or after a page has replaced all outdated messages.
        ...((page.isNewest || !isJoined) && { isDirty: false }),
        // If the newest messages could not be loaded, the error stays until they are loaded.
        ...((page.isNewest || !chat.isDirty) && { historyLoadError: null }),
        ...(keyInView && { messageIdInView: keyInView(order, current) }),
        ...(isCatchUp && { catchUpLandedAt: Date.now() }),
        ...(page.isNewest && lastMessageFields(state, chat, stretch)),
      }),
    );
    if (isCatchUp) dispatch(drawLineAboveNews(chatId, current, highest));
    const isKept = new Set(order);
    const left = shown.filter((key) => !isKept.has(key));
    dispatch(handBackEdits(left, page));
    if (left.length > 0) dispatch(unloadMessages(left));
    if (page.isNewest) dispatch(updateChatHistoryIndexDb(chatId, stretch.messages));
    dispatch(addUnknownAuthors(current));
    return { page, isShown: true, isOutdated };
  };

interface RunningPage {
  page: Promise<HistoryPage>;
  loadNumber: number;
  /**
   * `messages`, `isBottomScroll` and `socketId` are the values at the time of the request. They show what has changed
   * since.
   */
  messages: Table<Message>;
  isBottomScroll: boolean;
  socketId: string | null;
  /** Number of callers that wait for this page. */
  takers: number;
}

const runningPages = new Map<string, RunningPage>();
atSessionEnd(() => runningPages.clear());

/** Requests a page. If the same page is already being loaded, returns the running request. */
function loadOnce({ auth, messages }: RootState, chat: Chat, request: PageRequest, newestKnown: number): RunningPage {
  const name = `${chat.id} ${JSON.stringify(request)}`;
  const running = runningPages.get(name);
  if (running) return running;
  const loadNumber = beginMessageLoad();
  const page = loadHistoryPage(auth.sessionId, chat, request, newestKnown);
  const asked = { messages: messages.byId, isBottomScroll: chat.isBottomScroll, socketId: tarnisPusher.getSocketId() };
  const own = { ...asked, page, loadNumber, takers: 0 };
  runningPages.set(name, own);
  const forget = () => void (runningPages.get(name) === own && runningPages.delete(name));
  page.then(forget, forget);
  return own;
}

/**
 * Loads a page of messages into a chat. Always load messages with this function, because it prevents gaps between them.
 * Resolves to null when the user has signed out or the chat no longer exists.
 */
export const loadPageIntoChat =
  (chatId: string, request: PageRequest, laying: Laying = {}): AppThunk<Promise<PageOutcome | null>> =>
  async (dispatch, getState) => {
    const isRoomless = getState().chats.byId.get(chatId)?.teamId === null;
    if (isRoomless) await dispatch(lateBound.getChatsActions().roomOfChat(chatId));
    const asked = getState();
    const chat = asked.chats.byId.get(chatId);
    if (!chat?.teamId) return null;
    const stillSignedIn = whileSignedIn(getState);
    const { messageIds } = chat;
    const newestKnown = Math.max(newestServerId(chat), shownRange(asked, { messageIds }).highest);
    const running = loadOnce(asked, chat, request, newestKnown);
    running.takers += 1;
    try {
      const page = await running.page;
      const current = getState().chats.byId.get(chatId);
      if (!stillSignedIn() || !current) return null;
      // Older servers can't return the messages after a certain one, and return the newest page instead. This page
      // replaces the loaded messages.
      const isForNewest = request.afterId !== undefined || hasWrittenBelow(getState(), current);
      const replaces = laying.replaces || (page.isNewest && isForNewest);
      return dispatch(layPage(current, page, running, { ...laying, replaces }));
    } finally {
      running.takers -= 1;
      if (running.takers === 0) endMessageLoad(running.loadNumber);
    }
  };
