import { addChats } from '../../chats/lifecycle/chatUpdates';
import { createChatRecord } from '../../chats/store/createChatRecord';
import type { AppThunk } from '../../foundation/store/store';

/**
 * Adds a chat to the store if the chat list hasn't loaded it yet, because drafts and messages can only be added to a
 * stored chat.
 */
export const ensureChat =
  (chatId: string, teamId: number | null | undefined, name?: string): AppThunk =>
  (dispatch, getState) => {
    if (getState().chats.byId.has(chatId)) return;
    const chat = createChatRecord(chatId.slice(1), { isGroupChat: chatId.startsWith('G'), teamId });
    dispatch(addChats({ [chatId]: { ...chat, ...(name && { name }) } }));
  };
