import { askedNow } from '../../foundation/session/ChangeLog';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { openRoom } from '../../realtime/session/openRoom';
import { answered } from '../../server/answered';
import { chatService } from '../../server/chatService/chatService';
import { repeatUntilKnown } from '../../server/lostAnswers/sendUntilKnown';
import { ingestRoom } from '../rooms/ingestRoom';

/** Running requests for rooms, keyed by chat ID. */
const underWay = new Map<string, Promise<number>>();
atSessionEnd(() => underWay.clear());

const askForRoom =
  (chatId: string): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    const roomId = () => getState().chats.byId.get(chatId)?.teamId;
    const stillSignedIn = whileSignedIn(getState);
    const userId = Number(chatId.slice(1));
    const asked = askedNow();
    try {
      if (!userId) throw new Error('Invalid user id');
      const ask = () =>
        userId === Number(currentUserId)
          ? chatService.openNoteToSelf(sessionId)
          : chatService.createRoom(sessionId, { roomType: 'direct', memberUserIds: [userId] });
      // Repeating this is safe, because two users can have only one direct room.
      const room = await repeatUntilKnown<unknown>({ tag: '[chat panel action openTarnisDirectChat]', send: ask });
      if (stillSignedIn() && dispatch(ingestRoom(answered(room), asked)) !== chatId) {
        throw new Error('Invalid room response');
      }
    } catch (failure) {
      // The room may have arrived anyway, because the other user wrote first.
      if (!roomId()) throw failure;
    }
    const room = roomId();
    if (!room || !stillSignedIn()) throw new Error('No session');
    if (getState().navigation.selectedChatId === chatId) dispatch(openRoom(room));
    return room;
  };

/**
 * Returns the ID of a chat's room. A direct chat can be open before the server has created its room. Then this waits
 * for the room, and rejects with the server's error if there will be none.
 */
export const roomOfChat =
  (chatId: string): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    // The ID of a group chat contains its room, so this works even after the group has left the list.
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
