import { MINUTE_MS } from '../../../common/durations';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { isRoomReloadedSince, readChatOverlay, recordServerChat } from '../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { unreadFields } from '../../chats/store/unreadState';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { ChangeLog, nextRequestNumber, type RequestNumber } from '../../foundation/session/ChangeLog';
import { atSessionEnd, pauseInSession, startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { isReadingRoom } from '../../notifications/notificationState';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Chat } from '../../server/chatAdapters/records';
import { toChat } from '../../server/chatAdapters/toChat';
import { flag, numberOrNull, type Payload, toMillis } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { requireResponse } from '../../server/requireResponse';
import { announce } from '../featureHooks';
import { mentionsMe, mentionsMeDirectly } from '../presence/mentionsMe';

type Room = string | number | null | undefined;

/** The parts of a room that can be loaded: its settings ("room"), or single fields of its row in the chat list. */
type Wanted = 'room' | 'mentions' | 'important' | 'unread' | 'lastTime' | 'lastMessage';

/** The rooms that are being loaded. For each room, the set contains what must be loaded after the current request. */
const runningLoads = new Map<string, Set<Wanted>>();
atSessionEnd(() => runningLoads.clear());

/**
 * Changes that events have reported for rooms that aren't in the chat list yet. When such a room is listed, its changes
 * are loaded.
 */
const missed = new ChangeLog<Record<Wanted, true>>();

const listFields: Record<Exclude<Wanted, 'room'>, (room: Payload, chat: Chat, isFocused: boolean) => Partial<Chat>> = {
  mentions: (room, _chat, isFocused) => (isFocused ? {} : { hasSelfMention: flag(room.has_self_mention) }),
  important: (room) => ({
    importantMessageCount: numberOrNull(room.important_message_count) ?? 0,
    hasImportantMessages: flag(room.has_important_messages),
    readReceiptMessageCount: numberOrNull(room.read_receipt_message_count) ?? 0,
    hasReadReceiptMessages: flag(room.has_read_receipt_messages),
  }),
  unread: (room, chat, isFocused) =>
    isFocused
      ? {}
      : { ...unreadFields(numberOrNull(room.unread_count) ?? 0), ...listFields.mentions(room, chat, false) },
  lastTime(room, chat) {
    const time = toMillis(room.last_message_at) || toMillis(room.updated_at);
    return time > (chat.lastMsgCreatedAt || 0) ? { lastMsgCreatedAt: time } : {};
  },
  lastMessage(room) {
    const { lastMsgId, lastMsgPreview = '', lastMsgCreatedAt = 0 } = toChat(room) ?? {};
    return { lastMsgId, lastMsgPreview, lastMsgCreatedAt };
  },
};

const takeOver =
  (room: Payload, chat: Chat, wanted: readonly Wanted[], asked: RequestNumber): AppThunk =>
  (dispatch, getState) => {
    if (wanted.includes('room')) dispatch(announce('roomReloaded', { room, asked }));
    const isFocused = isReadingRoom(getState(), chat.id);
    const fields = wanted.map((each) => (each === 'room' ? {} : listFields[each](room, chat, isFocused)));
    const told: Partial<Chat> = Object.assign({}, ...fields);
    // Fields that have changed since the request, for example because of a new message, are newer than the response and
    // stay as they are.
    const newer = readChatOverlay(chat.id, asked) ?? {};
    const changes = Object.fromEntries(Object.entries(told).filter(([name]) => !(name in newer))) as Partial<Chat>;
    if (Object.keys(changes).length === 0) return;
    // The room list may be loading at the same time. If it was requested earlier, these changes will also be applied to
    // the loaded list.
    recordServerChat({ ...changes, id: chat.id }, asked);
    dispatch(updateChat({ ...changes, id: chat.id }));
  };

/** True when the server says that the room doesn't exist or that the user has no access. */
export const isRoomClosed = (failure: unknown): boolean =>
  ['room_not_found', 'forbidden'].includes(toServerRefusal(failure).code ?? '');

/** Maximum number of attempts to load a room after an event. */
export const MOST_TRIES = 6;

/**
 * Loads the parts of a room that `waiting` contains. If events add further parts during the request, the room is loaded
 * once more afterwards. A failed request is repeated, unless the server has refused it.
 */
const loadWaiting =
  (key: string, waiting: Set<Wanted>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    runningLoads.set(key, waiting);
    const stillSignedIn = whileSignedIn(getState);
    const listedChat = () => (stillSignedIn() ? findChatByRoomId(getState(), key) : undefined);
    let failures = 0;
    while (waiting.size > 0 && listedChat()) {
      const served = [...waiting];
      waiting.clear();
      const asked = nextRequestNumber();
      try {
        const room = requireResponse(await chatService.getRoom(getState().auth.sessionId, key));
        const chat = listedChat();
        if (chat) dispatch(takeOver(room, chat, served, asked));
      } catch (failure) {
        const operation = served.includes('room') ? 'refreshRoom' : 'rereadRoomListFields';
        log.warn(`[tarnisRealtime/${operation}] room re-read failed`, failure);
        failures += 1;
        const chat = listedChat();
        // The room was deleted, or the user was removed from it. The page has missed that event, so the room disappears
        // now.
        if (chat && isRoomClosed(failure) && !isRoomReloadedSince(chat.id, asked)) {
          dispatch(lateBound.getTarnisRealtimeActions().roomDeleted({ roomId: key }));
        }
        if (isRefused(failure) || failures >= MOST_TRIES || !listedChat()) continue;
        const hasNewEvents = waiting.size > 0;
        for (const each of served) waiting.add(each);
        if (!hasNewEvents) await pauseInSession(retryDelaySeconds(failures) * 1000);
      }
    }
    if (runningLoads.get(key) === waiting) runningLoads.delete(key);
  };

/** Loads parts of a room after an event. If the room is already being loaded, they are loaded after that. */
const loadRoom =
  (roomId: Room, ...wanted: Wanted[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!roomId || wanted.length === 0) return;
    const key = String(roomId);
    const running = runningLoads.get(key);
    if (!findChatByRoomId(getState(), key)) missed.note(key, Object.fromEntries(wanted.map((each) => [each, true])));
    else if (running) for (const each of wanted) running.add(each);
    else await dispatch(loadWaiting(key, new Set(wanted)));
  };

/**
 * Called when a room was loaded as part of the chat list. Loads the changes that events have reported since the list was
 * requested.
 */
export const loadMissedChanges =
  (roomId: Room, asked: RequestNumber): AppThunk =>
  (dispatch) => {
    const wanted = Object.keys(missed.since(String(roomId), asked) ?? {}) as Wanted[];
    // The response to a running request for the room may be older than the list, and bring back an old unread count.
    if (runningLoads.has(String(roomId))) wanted.push('unread');
    void dispatch(loadRoom(roomId, ...wanted));
  };

/**
 * Called when a request to change a room has failed. If the server hasn't refused the change, it may have been saved,
 * so the room is loaded again.
 */
export const reloadRoomAfterFailure =
  (failure: unknown, roomId: Room): AppThunk =>
  (dispatch) => {
    if (!isRefused(failure)) void dispatch(refreshRoom(roomId));
  };

export const refreshRoom = (roomId: Room, withMentions = false) =>
  withMentions ? loadRoom(roomId, 'room', 'mentions') : loadRoom(roomId, 'room');

export const rereadRoomListFields = (roomId: Room, wanted: Partial<Record<keyof typeof listFields, boolean>>) =>
  loadRoom(roomId, ...(Object.keys(listFields) as (keyof typeof listFields)[]).filter((field) => wanted[field]));

export const refreshMentionsAndRoom =
  (roomId: Room): AppThunk =>
  (dispatch) => {
    if (!roomId) return;
    dispatch(announce('mentionsChanged', { roomId }));
    dispatch(refreshRoom(roomId, true));
  };

/** Milliseconds by which each member of a room lengthens the longest wait of `loadAfterRoomEvent`. */
const WAIT_PER_MEMBER_MS = 5;

/**
 * Dispatches `load` after an event that all members of a room get at the same time. Waits for a random time first, up to
 * a minute in a large channel, because the server would otherwise get thousands of requests at once. Further calls with
 * the same `name` are ignored during this time.
 */
export const loadAfterRoomEvent =
  (roomId: Room, name: string, load: AppThunk<unknown>): AppThunk =>
  (dispatch, getState) => {
    const members = findChatByRoomId(getState(), roomId)?.memberCount ?? 0;
    const waitMs = Math.random() * Math.min(members * WAIT_PER_MEMBER_MS, MINUTE_MS);
    startSessionTimer(`${name} of room ${roomId}`, waitMs, () => dispatch(load));
  };

/**
 * Called when a new or changed message mentions the user. Loads the mentions and the room again: at once after a direct
 * mention, which concerns only a few members, and later after a mention of everybody.
 */
export const loadNewMention =
  (roomId: Room, text: unknown): AppThunk =>
  (dispatch, getState) => {
    const load = refreshMentionsAndRoom(roomId);
    const isDirect = mentionsMeDirectly(text, getState().auth.currentUserId);
    dispatch(isDirect ? load : loadAfterRoomEvent(roomId, 'new mentions', load));
  };

/**
 * Called when a message of the room was changed or deleted. If this may have added or removed a mention of the user,
 * asks the server whether the chat list must show one.
 */
export const recheckMention =
  (roomId: Room, text?: unknown): AppThunk =>
  (dispatch, getState) => {
    const { auth, channels, chats } = getState();
    const chat = findChatByRoomId({ chats }, roomId);
    if (!chat) return;
    const isListLoading = chats.isChatsListInProgress || channels.roomList.loading;
    const isShown = chat.hasSelfMention;
    if (!isShown && mentionsMe(text, auth.currentUserId)) dispatch(loadNewMention(roomId, text));
    else if (isShown || isListLoading || runningLoads.has(String(roomId)))
      dispatch(loadAfterRoomEvent(roomId, 'mentions', loadRoom(roomId, 'mentions')));
  };
