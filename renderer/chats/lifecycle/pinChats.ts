import { log } from '../../foundation/log/log';
import { inOrder } from '../../foundation/session/inOrder';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { reloadRoomAfterFailure } from '../../realtime/rooms/refreshRoom';
import type { Chat } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { chatActionTypes as types } from '../store/chatActionTypes';
import { setChatOverlay, setChatOverlayWhile } from '../store/chatOverlay';
import { savePinnedOrder } from '../store/storedChatChoices';
import { addOpenChat, removeChatIdFromOpened, removeChatIdFromPinned, updateChat } from './chatUpdates';

/** Pins or unpins a chat in the chat list, without telling the server. */
export const setPinned =
  (chatId: string, isPinned: boolean, pinnedAt: Chat['pinnedAt'] = null): AppThunk =>
  (dispatch) => {
    setChatOverlay(chatId, { isPinned, pinnedAt });
    dispatch(updateChat({ id: chatId, isPinned, pinnedAt }));
    if (isPinned) {
      dispatch(removeChatIdFromOpened(chatId));
      dispatch({ type: types.ADD_PINNED_CHAT, chatId });
    } else {
      dispatch(removeChatIdFromPinned(chatId));
      dispatch(addOpenChat(chatId));
    }
  };

interface PinChanges {
  /** The pinned state on the server, as far as the app knows. */
  told: Pick<Chat, 'isPinned' | 'pinnedAt'>;
  underWay: number;
}

/** Chats that are being pinned or unpinned, keyed by chat ID. */
const pinChanges = new Map<string, PinChanges>();
atSessionEnd(() => pinChanges.clear());

/** Pins or unpins a chat at once. If the server refuses, the chat returns to its state on the server. */
export const togglePinUnPin =
  (chatId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { chats, auth } = getState();
    const chat = chats.byId.get(chatId);
    if (!chat?.teamId) return;
    const { isPinned, pinnedAt, teamId } = chat;
    const stillSignedIn = whileSignedIn(getState);
    const changes = pinChanges.get(chatId) ?? { told: { isPinned, pinnedAt }, underWay: 0 };
    pinChanges.set(chatId, changes);
    changes.underWay += 1;
    const wanted = { isPinned: !isPinned, pinnedAt: isPinned ? null : new Date().toISOString() };
    dispatch(setPinned(chatId, wanted.isPinned, wanted.pinnedAt));
    if (chats.isLockPinnedChats) savePinnedOrder(auth.currentUserId, getState().chats.pinnedChatIds);
    try {
      const tellServer = isPinned ? chatService.unpinRoom : chatService.pinRoom;
      const tell = () => inOrder(`pin ${teamId}`, () => tellServer(auth.sessionId, teamId));
      await setChatOverlayWhile(chatId, { isPinned: wanted.isPinned }, tell);
      changes.told = wanted;
    } catch (failure) {
      log.error('[chats Actions]: togglePinUnPin ', failure);
      if (!stillSignedIn()) return;
      // If the user has already clicked the pin again, the newer choice stays visible.
      const isLast = changes.underWay === 1 && getState().chats.byId.has(chatId);
      if (isLast) dispatch(setPinned(chatId, changes.told.isPinned, changes.told.pinnedAt));
      dispatch(reloadRoomAfterFailure(failure, teamId));
    } finally {
      changes.underWay -= 1;
      if (changes.underWay === 0 && pinChanges.get(chatId) === changes) pinChanges.delete(chatId);
    }
  };
