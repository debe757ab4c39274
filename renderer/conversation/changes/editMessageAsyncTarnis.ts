import { serverIdOfKey } from '../../chats/store/messageKeys';
import { withMention } from '../../composer/mentions/withMention';
import { log } from '../../foundation/log/log';
import { toStoredText } from '../../foundation/messageText/htmlEntities';
import { bodyWithGroups, splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { AppThunk } from '../../foundation/store/store';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { chatService } from '../../server/chatService/chatService';
import { changeMessage, findKnown } from './changeMessage';
import { saveUntilConfirmed } from './savedChanges';

interface EditOf {
  roomId: string | number;
  serverId: number;
  /** The new text. Mentions have the form `@[Ann](mention:5)`. */
  body: string;
  /** A name that the user has typed, for example "@isa". It becomes a mention if the server finds the person. */
  awaitedMention?: string;
}

function toFields(body: string) {
  const written = toStoredText(body);
  const { body: message, mentionTags } = splitMentionTags(written);
  return { message, mentionTags, bodyWithGroups: bodyWithGroups(written) };
}

/** Changes the text of a message. Resolves to true when the server has saved the new text. */
export const editText =
  ({ roomId: room, serverId, body, awaitedMention: word }: EditOf): AppThunk<Promise<boolean>> =>
  (dispatch, getState) => {
    const roomId = Number(room);
    const editedAt = Date.now();
    let text = toFields(body);
    const known = findKnown(getState(), roomId, serverId);
    const change = changeMessage({
      roomId,
      serverId,
      tag: '[message panel editMessageAsyncTarnis]',
      apply: () => ({ ...text, isEdited: true, editedAt }),
      send: async () => {
        const whole = word ? await dispatch(withMention(body, word, room)) : body;
        text = toFields(whole);
        return chatService.editMessage(getState().auth.sessionId, room, serverId, { body: whole });
      },
      isIn: (told) => told.message === text.message,
      messageOf: (response) => toMessage(response, { teamId: roomId }),
    });
    const before = known ? [known.message] : [];
    return dispatch(saveUntilConfirmed({ roomId, serverId, body, before }, change));
  };

interface Edit extends Omit<EditOf, 'serverId'> {
  messageId: string;
}

/** Like `editText`, but finds the message by its key in the conversation. */
export const editMessageAsyncTarnis =
  ({ messageId, roomId, body, awaitedMention }: Edit): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!messageId || !roomId) return false;
    const stored = getState().messages.byId.get(messageId);
    // The message may have been unloaded while the user was editing it. Its key still contains the server ID.
    const serverId = stored ? stored.serverId : serverIdOfKey(messageId);
    if (!serverId) {
      log.error(`[editMessageAsyncTarnis] no serverId for ${messageId}`);
      return false;
    }
    return dispatch(editText({ roomId, serverId, body, awaitedMention }));
  };
