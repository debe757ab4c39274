import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import type { AppThunk } from '../../foundation/store/store';

/** What the chat list shows of a draft; null when there is none. A room list that is being read may be older. */
export const showDraftPreview =
  (chatId: string, draftPreview: string | null): AppThunk =>
  (dispatch) => {
    setChatOverlay(chatId, { draftPreview });
    dispatch(updateChat({ id: chatId, draftPreview }));
  };
