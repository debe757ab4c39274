import { updateChat } from '../../chats/lifecycle/chatUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { previewOf } from '../../realtime/messages/updateChatRow';
import type { Message } from '../../server/chatAdapters/records';

/** Updates the preview in the chat list if the message is the last one of its chat. */
export const updatePreviewOf =
  ({ id, chatId, teamId }: Message): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const message = state.messages.byId.get(id);
    if (!chatId || !message || state.chats.byId.get(chatId)?.lastMsgId !== id) return;
    dispatch(updateChat({ id: chatId, lastMsgPreview: previewOf(state, teamId, message) }));
  };
