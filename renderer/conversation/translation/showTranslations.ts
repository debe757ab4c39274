import type { AppThunk } from '../../foundation/store/store';
import { updateMessage } from '../store/messageUpdates';

/** Shows or hides the translations of all loaded messages of a chat. */
export const showTranslations =
  (chatId: string, isShown: boolean): AppThunk =>
  (dispatch, getState) => {
    const { chats, messages } = getState();
    for (const id of chats.byId.get(chatId)?.messageIds ?? []) {
      if (messages.byId.get(id)?.translatedText) dispatch(updateMessage({ id, translationVisible: isShown }));
    }
  };
