import { removeChatIdFromPinned } from '../../chats/lifecycle/chatUpdates';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { runOwnRemoval } from '../../foundation/session/runOwnRemoval';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import { showNotification } from '../../notifications/showNotification';
import { isRoomClosed, reloadRoomAfterFailure } from '../../realtime/rooms/refreshRoom';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { chatService } from '../../server/chatService/chatService';
import type { Token } from '../../server/chatService/serviceAnswers';
import { sendOrFind } from '../../server/lostResponses/sendOrFind';
import { showFailure } from '../showFailure';
import { getTeamDataAsync } from './loadTeams';
import { removeTeamRecord } from './teamDataSlice';

type Id = string | number;

export const removeTeam =
  (roomId: Id): AppThunk =>
  (dispatch, getState) => {
    if (getState().teamData.teamById.has(roomId)) dispatch(removeTeamRecord({ id: roomId }));
  };

/** Removes a room from all lists after the user has left it or it was deleted. */
export const deleteTeamFromAllPlaces =
  (chatId: string, roomId: Id): AppThunk =>
  (dispatch, getState) => {
    try {
      const { chats } = getState();
      if (chats.byId.has(chatId)) {
        dispatch(lateBound.getChatsActions().closeChat(chatId));
        // Deletes the time that `closeChat` has stored. Otherwise, the chat would stay hidden after the user is added
        // to the room again.
        chatCloseTimes.del(chatId);
        if (chats.pinnedChatIds.includes(chatId)) dispatch(removeChatIdFromPinned(chatId));
      }
      dispatch(removeTeam(roomId));
    } catch (failure) {
      log.error('[teamActions] deleteTeamFromAllPlaces', failure);
    }
  };

/**
 * Leaves or deletes a room. If the response is lost, checks whether the room is gone, so that the user sees no false
 * error.
 */
const endRoom = (token: Token, roomId: Id, options?: { forAll: true }): Promise<unknown> => {
  const end = () => chatService.deleteRoom(token, roomId, options);
  const isEnded = async () => {
    try {
      await chatService.getRoom(token, roomId);
      return null;
    } catch (failure) {
      return isRoomClosed(failure) || null;
    }
  };
  return runOwnRemoval(`room ${roomId}`, () => sendOrFind<unknown>(end, isEnded));
};

export const deleteTeamAsync =
  (chatId: string, roomId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      await endRoom(getState().auth.sessionId, roomId, { forAll: true });
      if (stillSignedIn()) dispatch(deleteTeamFromAllPlaces(chatId, roomId));
    } catch (failure) {
      log.error('[teamActions] deleteTeamAsync', failure);
      if (!stillSignedIn()) return;
      dispatch(showFailure(failure, '[team panel action deleteTeamAsync]'));
      // The server may have refused the request because the room has changed, so the room is loaded again.
      if (toServerRefusal(failure).code) void dispatch(getTeamDataAsync(roomId));
    }
  };

export const leaveTeamAsync =
  (chatId: string, roomId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      await endRoom(getState().auth.sessionId, roomId);
      if (!stillSignedIn()) return;
      dispatch(deleteTeamFromAllPlaces(chatId, roomId));
      showNotification({ type: 'CLEAR', id: String(roomId), isGroup: true });
    } catch (failure) {
      log.error('[teamActions] leaveTeamAsync', failure);
      if (!stillSignedIn()) return;
      dispatch(showFailure(failure, '[team panel action leaveTeamAsync]'));
      dispatch(reloadRoomAfterFailure(failure, roomId));
    }
  };
