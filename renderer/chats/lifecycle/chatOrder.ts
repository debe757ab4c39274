/*
 * Changes where a chat stands in the list: pinned, open, or at the top because of a new message. A
 * pin shows before the server knows of it: the store and the overlay change first, then the
 * request is sent, and a failure puts the former values back. A new message is added to its chat
 * and cached on this device before the chat moves up.
 */
import { updateChatHistoryCahceIndexDb } from '../../foundation/database/historyCacheWriters';
import { log } from '../../foundation/log/log';
import { inOrder } from '../../foundation/session/inOrder';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { lookUpUnlessRefused } from '../../realtime/rooms/refreshRoom';
import type { Chat } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { chatActionTypes as types } from '../store/chatActionTypes';
import { setChatOverlay, setChatOverlayWhile } from '../store/chatOverlay';
import { savePinnedOrder } from '../store/storedChatChoices';
import {
  addOpenChat,
  moveChatToFirstPosition,
  removeChatIdFromOpened,
  removeChatIdFromPinned,
  updateChat,
  updateLastMessageID,
} from './chatUpdates';

/** Moves a chat between the pinned and the open ones. */
export const setPinned =
  (chatId: string, isPinned: boolean, pinnedAt: Chat['pinnedAt'] = null): AppThunk =>
  (dispatch) => {
    setChatOverlay(chatId, { isPinned, pinnedAt });
    dispatch(updateChat({ id: chatId, isPinned, pinnedAt }));
    if (isPinned) {
      dispatch(removeChatIdFromOpened(chatId));
      dispatch({ type: types.ADD_PINNED_CHAT, chatId });
    } else {
      // The chat has to leave the pinned list first, because `addOpenChat` does nothing for a chat
      // that is still pinned.
      dispatch(removeChatIdFromPinned(chatId));
      dispatch(addOpenChat(chatId));
    }
  };

/** The list changes at once; when the server refuses, the chat goes back. */
export const togglePinUnPin =
  (chatId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { chats, auth } = getState();
    const chat = chats.byId.get(chatId);
    if (!chat?.teamId) return;
    const { isPinned, pinnedAt, teamId } = chat;
    // Taken before the request, so that a failure which arrives after sign-out doesn't change the
    // list.
    const stillSignedIn = whileSignedIn(getState);
    dispatch(setPinned(chatId, !isPinned, isPinned ? null : new Date().toISOString()));
    // `chats` is the state from before the change, so the new order is read with a fresh
    // `getState()`.
    if (chats.isLockPinnedChats) savePinnedOrder(auth.currentUserId, getState().chats.pinnedChatIds);
    try {
      const tellServer = isPinned ? chatService.unpinRoom : chatService.pinRoom;
      // Pin and unpin requests of a room share one key, so that quick clicks don't overtake each
      // other.
      const tell = () => inOrder(`pin ${teamId}`, () => tellServer(auth.sessionId, teamId));
      await setChatOverlayWhile(chatId, { isPinned: !isPinned }, tell);
    } catch (failure) {
      log.error('[chats Actions]: togglePinUnPin ', failure);
      if (!stillSignedIn()) return;
      // For a chat that wasn't pinned, this passes false and its old `pinnedAt`, which undoes the
      // true and the new time set above.
      dispatch(setPinned(chatId, isPinned, pinnedAt));
      dispatch(lookUpUnlessRefused(failure, teamId));
    }
  };

/** A message came into the chat, from here or from somebody else. */
export const addMessageIdToChat =
  (chatId: string, key: string, add = true): AppThunk =>
  (dispatch, getState) => {
    try {
      // With `add` false the list of ids stays as it is, but the steps below still run.
      if (add) dispatch({ type: types.ADD_MESSAGEID_TO_CHAT, chatId, messageId: key });
      const message = getState().messages.byId.get(key);
      if (message) dispatch(updateChatHistoryCahceIndexDb(chatId, [message], true));
      dispatch(moveChatToFirstPosition(chatId));
      dispatch(updateLastMessageID(chatId, key));
      if (getState().navigation.selectedChatId !== chatId) {
        dispatch(updateChat({ id: chatId, lastScrollTop: undefined, messageIdInView: key }));
      }
    } catch (failure) {
      log.error('[ChatPanel/actions]', failure);
    }
  };
