import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { AppThunk } from '../../foundation/store/store';
import type { RealtimeEvents } from '../../realtime/featureHooks';
import { updateMessage } from '../store/messageUpdates';

/**
 * Called when a message was edited. Updates its text in all replies that quote it, and in the reply that the user is
 * writing.
 */
export const correctQuotes =
  ({ roomId, serverId, body }: RealtimeEvents['messageEdited']): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    if (!chat) return;
    for (const id of chat.messageIds) {
      const quoted = getState().messages.byId.get(id)?.repliedMsg;
      if (quoted?.id === serverId && !quoted.isDeleted && quoted.message !== body) {
        dispatch(updateMessage({ id, repliedMsg: { ...quoted, message: body } }));
      }
    }
    const repliedTo = chat.replyMessageBody;
    if (repliedTo?.serverId !== serverId) return;
    const { body: text, mentionTags } = splitMentionTags(body);
    dispatch(updateChat({ id: chat.id, replyMessageBody: { ...repliedTo, message: text, mentionTags } }));
  };
