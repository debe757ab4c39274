import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { readChatOverlay } from '../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isReadingRoom } from '../../notifications/notificationState';
import type { Chat } from '../../server/chatAdapters/records';
import { toChat } from '../../server/chatAdapters/toChat';
import { flag, numberOrNull, type Payload, toMillis } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { announce } from '../featureHooks';

type Room = string | number | null | undefined;

/** What of the room is wanted: its own settings, or single fields of its row in the list. */
type Wanted = 'room' | 'mentions' | 'important' | 'lastTime' | 'lastMessage';

/** The rooms that are being read, each with what was asked for since its reading began. */
const readings = new Map<string, Set<Wanted>>();
atSessionEnd(() => readings.clear());

const listFields: Record<Exclude<Wanted, 'room'>, (room: Payload, chat: Chat, isFocused: boolean) => Partial<Chat>> = {
  mentions: (room, _chat, isFocused) => (isFocused ? {} : { hasSelfMention: flag(room.has_self_mention) }),
  important: (room) => ({
    importantMessageCount: numberOrNull(room.important_message_count) ?? 0,
    hasImportantMessages: flag(room.has_important_messages),
  }),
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
  (room: Payload, chat: Chat, wanted: readonly Wanted[], readStart: number): AppThunk =>
  (dispatch, getState) => {
    if (wanted.includes('room')) dispatch(announce('roomRead', { room, readStart }));
    const isFocused = isReadingRoom(getState(), chat.id);
    // A message that came since is newer than the answer.
    const isOld = (each: Wanted) => each === 'lastMessage' && readChatOverlay(chat.id, readStart)?.lastMsgId;
    const fields = wanted.map((each) =>
      each === 'room' || isOld(each) ? {} : listFields[each](room, chat, isFocused),
    );
    const changes: Partial<Chat> = Object.assign({}, ...fields);
    if (Object.keys(changes).length > 0) dispatch(updateChat({ ...changes, id: chat.id }));
  };

/** One reading at a time for each room: whatever events ask for during it is served by one more. */
const readRoom =
  (roomId: Room, ...wanted: Wanted[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!roomId || wanted.length === 0) return;
    const key = String(roomId);
    const running = readings.get(key);
    if (running) {
      for (const each of wanted) running.add(each);
      return;
    }
    const waiting = new Set(wanted);
    readings.set(key, waiting);
    const stillSignedIn = whileSignedIn(getState);
    const listedChat = () => (stillSignedIn() ? findChatByRoomId(getState(), key) : undefined);
    while (waiting.size > 0 && listedChat()) {
      const served = [...waiting];
      waiting.clear();
      const readStart = Date.now();
      try {
        const room = await chatService.getRoom(getState().auth.sessionId, key);
        const chat = listedChat();
        if (room && chat) dispatch(takeOver(room, chat, served, readStart));
      } catch (failure) {
        const operation = served.includes('room') ? 'refreshRoom' : 'rereadRoomListFields';
        log.warn(`[tarnisRealtime/${operation}] room re-read failed`, failure);
      }
    }
    if (readings.get(key) === waiting) readings.delete(key);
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
