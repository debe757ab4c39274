import { addChats } from '../../chats/lifecycle/chatUpdates';
import { createChatRecord } from '../../chats/store/createChatRecord';
import type { AppThunk } from '../../foundation/store/store';

/** What is written to a chat needs it, also when the list hasn't come as far as that chat. */
export const haveChat =
  (chatId: string, teamId: number | null | undefined, name?: string): AppThunk =>
  (dispatch, getState) => {
    if (getState().chats.byId.has(chatId)) return;
    const chat = createChatRecord(chatId.slice(1), { isGroupChat: chatId.startsWith('G'), teamId });
    dispatch(addChats({ [chatId]: { ...chat, ...(name && { name }) } }));
  };
