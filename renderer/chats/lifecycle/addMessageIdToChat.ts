/*
 * Records a message that came into a chat: in the chat's message list, in the history cache on
 * this device and in the order of the chat list. The message itself must already be in the store,
 * or it isn't cached.
 */
import { updateChatHistoryCahceIndexDb } from '../../foundation/database/historyCacheWriters';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { chatActionTypes as types } from '../store/chatActionTypes';
import { moveChatToFirstPosition, updateChat, updateLastMessageID } from './chatUpdates';

/** Adds a new message to its chat, and moves the chat to the top of its list. */
export const addMessageIdToChat =
  (chatId: string, key: string, add = true): AppThunk =>
  (dispatch, getState) => {
    try {
      if (add) dispatch({ type: types.ADD_MESSAGEID_TO_CHAT, chatId, messageId: key });
      const message = getState().messages.byId.get(key);
      if (message) dispatch(updateChatHistoryCahceIndexDb(chatId, [message], true));
      dispatch(moveChatToFirstPosition(chatId));
      dispatch(updateLastMessageID(chatId, key));
      // The selected chat keeps its scroll position. Any other chat forgets it and gets the new
      // message as its anchor.
      if (getState().navigation.selectedChatId !== chatId) {
        dispatch(updateChat({ id: chatId, lastScrollTop: undefined, messageIdInView: key }));
      }
    } catch (failure) {
      log.error('[ChatPanel/actions]', failure);
    }
  };
