import { isWithin } from '../../../common/isWithin';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showUnread } from '../../chats/store/unreadState';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { rereadRoomListFields } from '../../realtime/rooms/refreshRoom';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { requireResponse } from '../../server/requireResponse';
import { markedUnreadRooms } from '../store/markedUnreadRooms';
import { newestKnown } from './hasNewest';
import { recordOf, resetRoomReadState, roomReadState } from './roomReadState';
import { followUnreadMark, isMarkedUnreadElsewhere } from './unreadMarks';

/** Milliseconds for which the push connection counts as working after it has reported a new message. */
const HEARS_FOR_MS = 30_000;
/**
 * Milliseconds. If a response takes longer, the computer may have slept during the request. The response could then be
 * outdated, so the request is repeated.
 */
const RESPONSE_VALID_MS = 5000;

/** Time at which the current push connection last reported a new message. Keyed by room ID. */
const heardAt = new Map<string, number>();
let heardOver: string | null = null;
atSessionEnd(() => {
  heardAt.clear();
  heardOver = null;
});

/** Called when the push connection reports a new message. */
export const recordPushedMessage =
  (chatId: string): AppThunk =>
  (_dispatch, getState) => {
    const socketId = tarnisPusher.getSocketId();
    if (!socketId) return;
    if (socketId !== heardOver) {
      heardAt.clear();
      // A new push connection has replaced a lost one. Events may have been missed in between.
      if (heardOver) resetRoomReadState();
      heardOver = socketId;
    }
    heardAt.set(String(getState().chats.byId.get(chatId)?.teamId), Date.now());
  };

/**
 * True when push events are certain to report every new message of the room, so that the server needn't be asked. In a
 * busy room, a new message would arrive during each such request, and the room would stay unread.
 */
function isHeard(room: string): boolean {
  if (!heardOver || heardOver !== tarnisPusher.getSocketId()) return false;
  const { failures, isUnsure } = recordOf(room);
  return isWithin(HEARS_FOR_MS, heardAt.get(room) ?? 0) && failures === 0 && !isUnsure;
}

/**
 * If the server refuses to return the room, treats it as a room without new messages, because marking it as read may
 * still be allowed.
 */
function nothingIfRefused(failure: unknown): { last_message_id?: null; unread_count?: number } {
  if (isRefused(failure)) return {};
  throw failure;
}

/**
 * Returns whether the room can be marked as read. The server always marks all messages, even those that this device
 * doesn't know yet. So this function first asks for new messages, except when push events are certain to have reported
 * them.
 */
export const canMarkRead =
  (room: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // True when the user is no longer a member of the room, or has marked it as unread.
    const isGone = () => markedUnreadRooms.has(room) || !roomReadState.has(room);
    if (isGone()) return false;
    if (isHeard(room)) return true;
    const stillSignedIn = whileSignedIn(getState);
    const askedAt = Date.now();
    const ask = async () => {
      // Saved before the request, because `reportedServerId` changes if the user reads the room on another device
      // meanwhile.
      const told = recordOf(room).reportedServerId;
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
    // If another message has arrived during the request, the user has not seen it, and the room must stay unread.
    if (newestKnown(getState(), room) > seenServerId) return false;
    const unreadCount = there.unread_count ?? 0;
    if (isMeant || !isMarkedUnreadElsewhere(getState(), room, unreadCount, told)) return true;
    const chat = findChatByRoomId(getState(), room);
    dispatch(followUnreadMark(room, true));
    if (chat) dispatch(showUnread(chat.id, unreadCount));
    return false;
  };
