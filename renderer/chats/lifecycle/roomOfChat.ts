import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { openRoom } from '../../realtime/session/openRoom';
import { chatService } from '../../server/chatService/chatService';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { ingestRoom } from '../rooms/ingestRoom';

/** Running requests that create the rooms of direct chats, keyed by chat ID. */
const underWay = new Map<string, Promise<number>>();
atSessionEnd(() => underWay.clear());

const askForRoom =
  (chatId: string): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    const roomId = () => getState().chats.byId.get(chatId)?.teamId;
    const stillSignedIn = whileSignedIn(getState);
    const userId = Number(chatId.slice(1));
    const asked = nextRequestNumber();
    try {
      if (!userId) throw new Error('Invalid user id');
      const ask = () =>
        userId === Number(currentUserId)
          ? chatService.openNoteToSelf(sessionId)
          : chatService.createRoom(sessionId, { roomType: 'direct', memberUserIds: [userId] });
      // Repeating the request is safe, because two users can have only one direct room.
      const room = await repeatUntilKnown<unknown>({ tag: '[chat panel action openTarnisDirectChat]', send: ask });
      if (stillSignedIn() && dispatch(ingestRoom(requireResponse(room), asked)) !== chatId) {
        throw new Error('Invalid room response');
      }
    } catch (failure) {
      // If the other user wrote first, the room exists and can be used, although this request has failed.
      if (!roomId()) throw failure;
    }
    const room = roomId();
    if (!room || !stillSignedIn()) throw new Error('No session');
    if (getState().navigation.selectedChatId === chatId) dispatch(openRoom(room));
    return room;
  };

/**
 * Returns the ID of a chat's room. If the server has not created the room of a direct chat yet, waits for it. Rejects
 * with the server's error if the room can't be created.
 */
export const roomOfChat =
  (chatId: string): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    // The ID of a group chat contains the room ID, so a message can still be sent after the group has disappeared from
    // the chat list.
    const [, groupRoom] = /^G(\d+)$/.exec(chatId) ?? [];
    const known = getState().chats.byId.get(chatId)?.teamId ?? Number(groupRoom);
    if (known) return known;
    const asking = underWay.get(chatId) ?? dispatch(askForRoom(chatId));
    underWay.set(chatId, asking);
    try {
      return await asking;
    } finally {
      if (underWay.get(chatId) === asking) underWay.delete(chatId);
    }
  };
