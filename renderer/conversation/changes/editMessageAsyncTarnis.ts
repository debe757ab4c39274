import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { log } from '../../foundation/log/log';
import { splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { plainMessageText } from '../../realtime/messages/plainMessageText';
import type { Message } from '../../server/chatAdapters/records';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { updateMessage } from '../store/messageUpdates';

/** Shows the text of a message in the chat list, when it is the chat's last. */
export const updatePreviewOf =
  ({ id, chatId, teamId }: Message): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const message = state.messages.byId.get(id);
    if (!chatId || !message || state.chats.byId.get(chatId)?.lastMsgId !== id) return;
    dispatch(updateChat({ id: chatId, lastMsgPreview: plainMessageText(state, teamId, message) }));
  };

interface Edit {
  messageId: string;
  roomId: string | number;
  /** In mention markup. */
  body: string;
}

/** The new text shows at once; the old one comes back when the server refuses. */
export const editMessageAsyncTarnis =
  ({ messageId, roomId, body }: Edit): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stored = getState().messages.byId.get(messageId);
    if (!stored || !roomId) return;
    const { serverId, chatId, isGroupChat, message, mentionTags, isEdited, editedAt } = stored;
    if (!serverId) {
      log.error(`[editMessageAsyncTarnis] no serverId for ${messageId}`);
      return;
    }
    const show = (fields: Partial<Message>) => {
      dispatch(updateMessage({ ...fields, id: messageId }));
      dispatch(updatePreviewOf(stored));
    };
    const edit = splitMentionTags(body);
    const stillSignedIn = whileSignedIn(getState);
    /** The person may have edited it once more. */
    const isLatest = () => stillSignedIn() && getState().messages.byId.get(messageId)?.message === edit.body;
    show({ message: edit.body, mentionTags: edit.mentionTags, isEdited: true, editedAt: Date.now() });
    try {
      const answer = await chatService.editMessage(getState().auth.sessionId, roomId, serverId, { body });
      const edited = toMessage(answer, { teamId: Number(roomId), isGroupChat, chatId });
      if (edited?.serverId && isLatest()) dispatch(updateMessage({ ...edited, id: messageId }));
    } catch (failure) {
      log.error('[messagePanel actions] editMessageAsyncTarnis : ', (failure as Error)?.message);
      if (isLatest()) show({ message, mentionTags, isEdited, editedAt });
      if (stillSignedIn()) dispatch(handleCommonErr(failure, '[message panel editMessageAsyncTarnis]'));
    }
  };
