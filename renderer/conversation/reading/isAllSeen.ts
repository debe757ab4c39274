import { isWithin } from '../../../common/isWithin';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showUnread } from '../../chats/store/unreadState';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { rereadRoomListFields } from '../../realtime/rooms/refreshRoom';
import { answered } from '../../server/answered';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { heldRooms } from '../store/heldRooms';
import { newestKnown } from './hasNewest';
import { recordOf, resetRoomReadState, roomReadState } from './roomReadState';
import { followUnreadMark, isMark } from './unreadMarks';

/**
 * Milliseconds after a message event of a room. During this time, the push connection is trusted to report the next
 * one.
 */
const HEARS_FOR_MS = 30_000;
/** Milliseconds. A slower response may be from before the computer went to sleep, so the request is repeated. */
const ANSWER_HOLDS_MS = 5000;

/** Keyed by room: when the last message event arrived over the current push connection. */
const heardAt = new Map<string, number>();
let heardOver: string | null = null;
atSessionEnd(() => {
  heardAt.clear();
  heardOver = null;
});

/** Called when the push connection reports a new message. */
export const noteHeard =
  (chatId: string): AppThunk =>
  (_dispatch, getState) => {
    const socketId = tarnisPusher.getSocketId();
    if (!socketId) return;
    if (socketId !== heardOver) {
      heardAt.clear();
      // Messages may have arrived while there was no connection.
      if (heardOver) resetRoomReadState();
      heardOver = socketId;
    }
    heardAt.set(String(getState().chats.byId.get(chatId)?.teamId), Date.now());
  };

/** True when the push connection certainly reports every message of the room, so that none can be missing. */
function isHeard(room: string): boolean {
  if (!heardOver || heardOver !== tarnisPusher.getSocketId()) return false;
  const { failures, isUnsure } = recordOf(room);
  return isWithin(HEARS_FOR_MS, heardAt.get(room) ?? 0) && failures === 0 && !isUnsure;
}

/**
 * A server that refuses to return the room may still accept that it was read. So the refusal counts as no unread
 * messages.
 */
function nothingIfRefused(failure: unknown): { last_message_id?: null; unread_count?: number } {
  if (isRefused(failure)) return {};
  throw failure;
}

/**
 * Returns whether the room may be marked as read. The server always marks the whole room. That would include messages
 * that arrived while the computer was asleep or offline, and messages that the user has marked as unread on another
 * device. So the server is first asked for the state of the room, unless push events are certain to have reported
 * everything. In a busy room, waiting for that response would never work, because the next message arrives before it.
 */
export const isAllSeen =
  (room: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // The user may have left the room or marked it as unread on another device while this request waited.
    const isGone = () => heldRooms.has(room) || !roomReadState.has(room);
    if (isGone()) return false;
    if (isHeard(room)) return true;
    const stillSignedIn = whileSignedIn(getState);
    const askedAt = Date.now();
    const ask = async () => {
      // Copied before the request, because another device may mark the room as read before the response.
      const told = recordOf(room).toldServerId;
      const there = await chatService.getRoom(getState().auth.sessionId, room).catch(nothingIfRefused);
      return { told, there: answered(there) };
    };
    let answer = await ask();
    if (stillSignedIn() && !isWithin(ANSWER_HOLDS_MS, askedAt)) answer = await ask();
    if (!stillSignedIn() || isGone()) return false;
    const { told, there } = answer;
    const { seenServerId, isMeant } = recordOf(room);
    if (Number(there.last_message_id ?? 0) > seenServerId) {
      dispatch(rereadRoomListFields(room, { unread: true, lastMessage: true }));
      return false;
    }
    // Another message has arrived since the response.
    if (newestKnown(getState(), room) > seenServerId) return false;
    const unreadCount = there.unread_count ?? 0;
    if (isMeant || !isMark(getState(), room, unreadCount, told)) return true;
    const chat = findChatByRoomId(getState(), room);
    dispatch(followUnreadMark(room, true));
    if (chat) dispatch(showUnread(chat.id, unreadCount));
    return false;
  };
