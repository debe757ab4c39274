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

/** So long after a message of a room the page is sure to hear the next one. */
const HEARS_FOR_MS = 30_000;
/** An answer that took longer may be from before a sleep. */
const ANSWER_HOLDS_MS = 5000;

/** When each room's last message came over the push connection, which is another one after each loss. */
const heardAt = new Map<string, number>();
let heardOver: string | null = null;
atSessionEnd(() => {
  heardAt.clear();
  heardOver = null;
});

/** Somebody has written in the chat, and the page was told. */
export const noteHeard =
  (chatId: string): AppThunk =>
  (_dispatch, getState) => {
    const socketId = tarnisPusher.getSocketId();
    if (!socketId) return;
    if (socketId !== heardOver) {
      heardAt.clear();
      // What came while there was no connection is still to be read.
      if (heardOver) resetRoomReadState();
      heardOver = socketId;
    }
    heardAt.set(String(getState().chats.byId.get(chatId)?.teamId), Date.now());
  };

/** Nothing can have come to the room that the page doesn't know of. */
function isHeard(room: string): boolean {
  if (!heardOver || heardOver !== tarnisPusher.getSocketId()) return false;
  const { failures, isUnsure } = recordOf(room);
  return isWithin(HEARS_FOR_MS, heardAt.get(room) ?? 0) && failures === 0 && !isUnsure;
}

/** A server that refuses to say how a room stands may take the read all the same. */
function nothingIfRefused(failure: unknown): { last_message_id?: null; unread_count?: number } {
  if (isRefused(failure)) return {};
  throw failure;
}

/**
 * The server takes all of a room for read: also what came while this device slept, or heard nothing, and what was marked
 * unread elsewhere meanwhile. Unless the page surely hears the room, the server is asked first what it would take. In a
 * lively room the next message would come before its answer.
 */
export const isAllSeen =
  (room: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // The person may have left the room meanwhile, or marked it unread elsewhere: a read waits for its turn, and an answer.
    const isGone = () => heldRooms.has(room) || !roomReadState.has(room);
    if (isGone()) return false;
    if (isHeard(room)) return true;
    const stillSignedIn = whileSignedIn(getState);
    const askedAt = Date.now();
    const ask = async () => {
      // Another device may read the room meanwhile: the count is from before that.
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
    // One has come since the answer was given.
    if (newestKnown(getState(), room) > seenServerId) return false;
    const unreadCount = there.unread_count ?? 0;
    if (isMeant || !isMark(getState(), room, unreadCount, told)) return true;
    const chat = findChatByRoomId(getState(), room);
    dispatch(followUnreadMark(room, true));
    if (chat) dispatch(showUnread(chat.id, unreadCount));
    return false;
  };
