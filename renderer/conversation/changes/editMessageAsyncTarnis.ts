import { log } from '../../foundation/log/log';
import { toStoredText } from '../../foundation/messageText/htmlEntities';
import { bodyWithGroups, splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { AppThunk } from '../../foundation/store/store';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { chatService } from '../../server/chatService/chatService';
import { changeMessage } from './changeMessage';

interface EditOf {
  roomId: string | number;
  serverId: number;
  /** In mention markup. */
  body: string;
}

/** Gives a message another text. Resolves to whether the server has it. */
export const editText =
  ({ roomId: room, serverId, body }: EditOf): AppThunk<Promise<boolean>> =>
  (dispatch, getState) => {
    const roomId = Number(room);
    const written = toStoredText(body);
    const { body: message, mentionTags } = splitMentionTags(written);
    const text = { message, mentionTags, bodyWithGroups: bodyWithGroups(written) };
    const edited = { ...text, isEdited: true, editedAt: Date.now() };
    return dispatch(
      changeMessage({
        roomId,
        serverId,
        tag: '[message panel editMessageAsyncTarnis]',
        lay: () => edited,
        send: () => chatService.editMessage(getState().auth.sessionId, room, serverId, { body }),
        isIn: (told) => told.message === message,
        messageOf: (answer) => toMessage(answer, { teamId: roomId }),
      }),
    );
  };

interface Edit extends Omit<EditOf, 'serverId'> {
  messageId: string;
}

/** The same for a message of the conversation. */
export const editMessageAsyncTarnis =
  ({ messageId, roomId, body }: Edit): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stored = getState().messages.byId.get(messageId);
    if (!stored || !roomId) return false;
    if (!stored.serverId) {
      log.error(`[editMessageAsyncTarnis] no serverId for ${messageId}`);
      return false;
    }
    return dispatch(editText({ roomId, serverId: stored.serverId, body }));
  };
