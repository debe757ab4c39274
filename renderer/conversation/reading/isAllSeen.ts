import { isWithin } from '../../../common/isWithin';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showUnread } from '../../chats/store/unreadState';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { rereadRoomListFields } from '../../realtime/rooms/refreshRoom';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostResponses/fateOf';
import { requireResponse } from '../../server/requireResponse';
import { heldRooms } from '../store/heldRooms';
import { newestKnown } from './hasNewest';
import { recordOf, resetRoomReadState, roomReadState } from './roomReadState';
import { followUnreadMark, isMark } from './unreadMarks';

/**
 * Milliseconds. After an event about a new message in a room, the push connection is trusted for this time to report
 * the next one.
 */
const HEARS_FOR_MS = 30_000;
/**
 * Milliseconds. If a response takes longer, the computer may have slept during the request. The response could then be
 * outdated, so the request is repeated.
 */
const RESPONSE_VALID_MS = 5000;

/** When the last event about a new message arrived over the current push connection. Keyed by room. */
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
      // There was no push connection for some time. Other clients may have missed which rooms were read, so these rooms
      // are reported once more.
      if (heardOver) resetRoomReadState();
      heardOver = socketId;
    }
    heardAt.set(String(getState().chats.byId.get(chatId)?.teamId), Date.now());
  };

/**
 * True when the push connection is certain to report every message of the room. Then the server doesn't have to be
 * asked for new messages.
 */
function isHeard(room: string): boolean {
  if (!heardOver || heardOver !== tarnisPusher.getSocketId()) return false;
  const { failures, isUnsure } = recordOf(room);
  return isWithin(HEARS_FOR_MS, heardAt.get(room) ?? 0) && failures === 0 && !isUnsure;
}

/**
 * Treats a refusal as "no unread messages". A server that refuses to return the room may still accept that it was read.
 */
function nothingIfRefused(failure: unknown): { last_message_id?: null; unread_count?: number } {
  if (isRefused(failure)) return {};
  throw failure;
}

/**
 * Returns whether the room may be marked as read. The server always marks the whole room, including messages that this
 * device doesn't know yet. So the server is first asked whether there are such messages, or whether the user has marked
 * the room as unread on another device. While push events are certain to report every message, the server isn't asked.
 * Otherwise, a busy room would never be marked as read, because a new message arrives during each request.
 */
export const isAllSeen =
  (room: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // While this request waited, the user may have left the room or marked it as unread. The room must then not be
    // marked as read.
    const isGone = () => heldRooms.has(room) || !roomReadState.has(room);
    if (isGone()) return false;
    if (isHeard(room)) return true;
    const stillSignedIn = whileSignedIn(getState);
    const askedAt = Date.now();
    const ask = async () => {
      // This ID is read before the request, because another device may mark the room as read before the response.
      const told = recordOf(room).toldServerId;
      const there = await chatService.getRoom(getState().auth.sessionId, room).catch(nothingIfRefused);
      return { told, there: requireResponse(there) };
    };
    let response = await ask();
    if (stillSignedIn() && !isWithin(RESPONSE_VALID_MS, askedAt)) response = await ask();
    if (!stillSignedIn() || isGone()) return false;
    const { told, there } = response;
    const { seenServerId, isMeant } = recordOf(room);
    if (Number(there.last_message_id ?? 0) > seenServerId) {
      dispatch(rereadRoomListFields(room, { unread: true, lastMessage: true }));
      return false;
    }
    // If another message has arrived since the request, the user has not seen it, and the room must stay unread.
    if (newestKnown(getState(), room) > seenServerId) return false;
    const unreadCount = there.unread_count ?? 0;
    if (isMeant || !isMark(getState(), room, unreadCount, told)) return true;
    const chat = findChatByRoomId(getState(), room);
    dispatch(followUnreadMark(room, true));
    if (chat) dispatch(showUnread(chat.id, unreadCount));
    return false;
  };
