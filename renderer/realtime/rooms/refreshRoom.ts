import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { isRereadSince, readChatOverlay, setChatOverlay } from '../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { unreadFields } from '../../chats/store/unreadState';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { type Asked, askedNow, ChangeLog } from '../../foundation/session/ChangeLog';
import { atSessionEnd, pauseInSession, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { isReadingRoom } from '../../notifications/notificationState';
import { answered } from '../../server/answered';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Chat } from '../../server/chatAdapters/records';
import { toChat } from '../../server/chatAdapters/toChat';
import { flag, numberOrNull, type Payload, toMillis } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { announce } from '../featureHooks';
import { mentionsMe } from '../presence/mentionsMe';

type Room = string | number | null | undefined;

/** What of the room is wanted: its own settings, or single fields of its row in the list. */
type Wanted = 'room' | 'mentions' | 'important' | 'unread' | 'lastTime' | 'lastMessage';

/** The rooms that are being read, each with what was asked for since its reading began. */
const readings = new Map<string, Set<Wanted>>();
atSessionEnd(() => readings.clear());

/** What was asked for of rooms that the list didn't have. */
const missed = new ChangeLog<Record<Wanted, true>>();

const listFields: Record<Exclude<Wanted, 'room'>, (room: Payload, chat: Chat, isFocused: boolean) => Partial<Chat>> = {
  mentions: (room, _chat, isFocused) => (isFocused ? {} : { hasSelfMention: flag(room.has_self_mention) }),
  important: (room) => ({
    importantMessageCount: numberOrNull(room.important_message_count) ?? 0,
    hasImportantMessages: flag(room.has_important_messages),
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
  (room: Payload, chat: Chat, wanted: readonly Wanted[], asked: Asked): AppThunk =>
  (dispatch, getState) => {
    if (wanted.includes('room')) dispatch(announce('roomRead', { room, asked }));
    const isFocused = isReadingRoom(getState(), chat.id);
    const fields = wanted.map((each) => (each === 'room' ? {} : listFields[each](room, chat, isFocused)));
    const told: Partial<Chat> = Object.assign({}, ...fields);
    // What has changed since, as by a message that came, is newer than the answer.
    const newer = readChatOverlay(chat.id, asked) ?? {};
    const changes = Object.fromEntries(Object.entries(told).filter(([name]) => !(name in newer))) as Partial<Chat>;
    if (Object.keys(changes).length === 0) return;
    // A room list that is being read may be older.
    setChatOverlay(chat.id, changes);
    dispatch(updateChat({ ...changes, id: chat.id }));
  };

/** The server has said that there is no such room, or not for this person. */
export const isRoomClosed = (failure: unknown): boolean =>
  ['room_not_found', 'forbidden'].includes(toServerRefusal(failure).code ?? '');

/** How often a room is asked for that an event told of. */
export const MOST_TRIES = 6;

/**
 * One reading at a time for each room: whatever events ask for during it is served by one more. One that got no answer is
 * tried again, since no other event may come that asks for it.
 */
const readRoom =
  (roomId: Room, ...wanted: Wanted[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!roomId || wanted.length === 0) return;
    const key = String(roomId);
    if (!findChatByRoomId(getState(), key)) {
      missed.note(key, Object.fromEntries(wanted.map((each) => [each, true])));
      return;
    }
    const running = readings.get(key);
    if (running) {
      for (const each of wanted) running.add(each);
      return;
    }
    const waiting = new Set(wanted);
    readings.set(key, waiting);
    const stillSignedIn = whileSignedIn(getState);
    const listedChat = () => (stillSignedIn() ? findChatByRoomId(getState(), key) : undefined);
    let failures = 0;
    while (waiting.size > 0 && listedChat()) {
      const served = [...waiting];
      waiting.clear();
      const asked = askedNow();
      try {
        const room = answered(await chatService.getRoom(getState().auth.sessionId, key));
        const chat = listedChat();
        if (chat) dispatch(takeOver(room, chat, served, asked));
      } catch (failure) {
        const operation = served.includes('room') ? 'refreshRoom' : 'rereadRoomListFields';
        log.warn(`[tarnisRealtime/${operation}] room re-read failed`, failure);
        failures += 1;
        const chat = listedChat();
        // The event that closed the room was missed, unless the person has come back into it since.
        if (chat && isRoomClosed(failure) && !isRereadSince(chat.id, asked)) {
          dispatch(lateBound.getTarnisRealtimeActions().roomDeleted({ roomId: key }));
        }
        if (isRefused(failure) || failures >= MOST_TRIES || !listedChat()) continue;
        const isWantedAnew = waiting.size > 0;
        for (const each of served) waiting.add(each);
        if (!isWantedAnew) await pauseInSession(retryDelaySeconds(failures) * 1000);
      }
    }
    if (readings.get(key) === waiting) readings.delete(key);
  };

/** For a room that an answer has brought into the list: what events asked for since it was asked for isn't in it. */
export const readWhatWasMissed =
  (roomId: Room, asked: Asked): AppThunk =>
  (dispatch) => {
    const wanted = Object.keys(missed.since(String(roomId), asked) ?? {}) as Wanted[];
    void dispatch(readRoom(roomId, ...wanted));
  };

/** After a change that the server was asked for: unless it has said no, it may have made it, and the answer was lost. */
export const lookUpUnlessRefused =
  (failure: unknown, roomId: Room): AppThunk =>
  (dispatch) => {
    if (!isRefused(failure)) void dispatch(refreshRoom(roomId));
  };

/** Reads a room of the list again. */
export const refreshRoom = (roomId: Room, withMentions = false) =>
  withMentions ? readRoom(roomId, 'room', 'mentions') : readRoom(roomId, 'room');

export const rereadRoomListFields = (roomId: Room, wanted: Partial<Record<keyof typeof listFields, boolean>>) =>
  readRoom(roomId, ...(Object.keys(listFields) as (keyof typeof listFields)[]).filter((field) => wanted[field]));

/** After the person was mentioned in the room, or has read a mention there. */
export const refreshMentionsAndRoom =
  (roomId: Room): AppThunk =>
  (dispatch) => {
    if (!roomId) return;
    dispatch(announce('mentionsChanged', { roomId }));
    dispatch(refreshRoom(roomId, true));
  };

/**
 * After a message of the room was changed or removed: the mention that the list shows may be gone with its old text, or the
 * new text has one. What is still being read may tell of how it was.
 */
export const recheckMention =
  (roomId: Room, text?: unknown): AppThunk =>
  (dispatch, getState) => {
    const { auth, channels, chats } = getState();
    const chat = findChatByRoomId({ chats }, roomId);
    if (!chat) return;
    const isListRead = chats.isChatsListInProgress || channels.roomList.loading;
    const isShown = chat.hasSelfMention;
    if (!isShown && mentionsMe(text, auth.currentUserId)) dispatch(refreshMentionsAndRoom(roomId));
    else if (isShown || isListRead || readings.has(String(roomId))) void dispatch(readRoom(roomId, 'mentions'));
  };
