import { serverIdOfKey } from '../../chats/store/messageKeys';
import { log } from '../../foundation/log/log';
import { toStoredText } from '../../foundation/messageText/htmlEntities';
import { bodyWithGroups, splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { AppThunk } from '../../foundation/store/store';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { chatService } from '../../server/chatService/chatService';
import { changeMessage, findKnown } from './changeMessage';
import { whileKept } from './keptChanges';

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
    const known = findKnown(getState(), roomId, serverId);
    const change = changeMessage({
      roomId,
      serverId,
      tag: '[message panel editMessageAsyncTarnis]',
      lay: () => edited,
      send: () => chatService.editMessage(getState().auth.sessionId, room, serverId, { body }),
      isIn: (told) => told.message === message,
      messageOf: (answer) => toMessage(answer, { teamId: roomId }),
    });
    const before = known ? [known.message] : [];
    return dispatch(whileKept({ roomId, serverId, body, before }, change));
  };

interface Edit extends Omit<EditOf, 'serverId'> {
  messageId: string;
}

/** The same for a message of the conversation. */
export const editMessageAsyncTarnis =
  ({ messageId, roomId, body }: Edit): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!messageId || !roomId) return false;
    const stored = getState().messages.byId.get(messageId);
    // The conversation may have let go of it while it was edited.
    const serverId = stored ? stored.serverId : serverIdOfKey(messageId);
    if (!serverId) {
      log.error(`[editMessageAsyncTarnis] no serverId for ${messageId}`);
      return false;
    }
    return dispatch(editText({ roomId, serverId, body }));
  };
