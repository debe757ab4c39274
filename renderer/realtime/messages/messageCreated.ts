import { z } from 'zod';
import { isRoomNotLoaded } from '../../chats/store/createChatRecord';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk } from '../../foundation/store/store';
import { addNamedPeople } from '../../people/addNamedPeople';
import { checkName } from '../../people/checkName';
import { messageCreatedSchema } from '../../server/apiSchemas/messages';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { messageBody, type Payload } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { notifyNewMessage } from '../notices/notifyNewMessage';
import { queueThreadReplyNotice } from '../notices/threadNotices';
import { queueDeliveredAck } from '../presence/queueDeliveredAck';
import { typingStopped } from '../presence/typingEvents';
import { refreshRoom } from '../rooms/refreshRoom';
import { safely } from '../safely';
import { tarnisRealtimeSliceActions as slice } from '../state/tarnisRealtimeSlice';
import { messageOfNewRoom } from './messageOfNewRoom';
import { loadOmittedBody } from './omittedBodies';
import { removeSentCopy, storeMessage } from './storeMessage';
import { isSystemNotice, knownNoticeBody, rereadSystemNotice } from './systemNotices';
import { unloadMessageLater } from './unloadMessageLater';
import { updateChatRow } from './updateChatRow';
import { updateUnreadMentions } from './updateUnreadMentions';

type Id = string | number;

const TAG = '[tarnisRealtime/messageCreated]';

function reportOddities(payload: Payload): void {
  const { error } = messageCreatedSchema.safeParse(payload);
  if (error) log.warn(TAG, 'message:created payload shape mismatch', z.prettifyError(error));
  if (payload.user_id && !payload.user_name && !payload.sender_name) {
    const text = 'message:created carries no author name (user_name) — group bubbles fall back to the people store';
    log.warn(TAG, text, { userId: payload.user_id, messageId: payload.id });
  }
}

/** Updates the photo of a message's author, because no other event reports a new photo. */
const noticePhoto =
  ({ userId, userImage: photo }: Message, { user_avatar_updated_at: version }: Payload): AppThunk =>
  (dispatch, getState) => {
    const known = getState().peopleData.peopleById.get(userId);
    if (photo && version && known && known.photo !== photo) {
      dispatch(addNamedPeople([{ id: known.id, name: known.name, photo }]));
    }
  };

/** Removes Ask AI's typing indicator and its partial answer when the finished message arrives. */
const endAskAiWork =
  (roomId: number, { userId }: Message, { client_message_id: clientMessageId }: Payload): AppThunk =>
  (dispatch, getState) => {
    const { aiTypingByRoom, aiStreamByRoom } = getState().tarnisRealtime;
    if (userId && aiTypingByRoom[roomId]) dispatch(slice.aiTypingChanged({ roomId, userId, typing: false }));
    const stream = aiStreamByRoom[roomId];
    if (stream && stream.clientMessageId === clientMessageId) {
      dispatch(slice.aiStreamChanged({ roomId, clientMessageId: stream.clientMessageId, clear: true }));
    }
  };

/**
 * Returns null if the payload isn't a valid message. If the text of a system message was already loaded in the user's
 * language, uses that text.
 */
function messageOf(payload: Payload, { id: chatId, teamId, isGroupChat }: Chat): Message | null {
  const message = toMessage(payload, { teamId, isGroupChat, chatId });
  if (!message?.id) return null;
  const notice = isSystemNotice(payload) ? knownNoticeBody(teamId as number, message.serverId) : null;
  return notice ? { ...message, message: notice.body, mentionTags: notice.mentionTags } : message;
}

/** Shows a message in its chat. If it is new, notifies the user and other features. */
const addToChat =
  (chat: Chat, message: Message, payload: Payload, isSelf: boolean): AppThunk =>
  (dispatch, getState) => {
    const chatId = chat.id;
    const roomId = chat.teamId as number;
    const { id: key, userId, serverId } = message;
    dispatch(endAskAiWork(roomId, message, payload));
    const kind = dispatch(storeMessage(message, payload));
    const isNew = kind === 'new';
    if (isNew && chat.isDirty) dispatch(unloadMessageLater(message));
    if (payload.body_omitted === true) dispatch(loadOmittedBody(message));
    dispatch(updateChatRow(chatId, { message, payload, kind, isSelf }));
    const noticeBody = serverId ? dispatch(rereadSystemNotice(payload, { chatId, roomId, serverId, key })) : null;
    if (!isSelf && userId && getState().tarnisRealtime.typingByRoom[roomId]) dispatch(typingStopped(roomId, userId));
    if (!isNew) return;
    if (isSelf) dispatch(announce('ownMessageArrived', { chatId, body: messageBody(payload.body) }));
    if (!isSelf && serverId) dispatch(queueDeliveredAck(roomId, serverId));
    if (!isSelf && !message.isSystemMsg) dispatch(announce('messageArrived', { chatId, key }));
    dispatch(notifyNewMessage({ payload, message, roomId, chatId, chat, noticeBody }));
  };

interface Created {
  roomId?: Id | null;
  message?: Payload | null;
}

/**
 * Handles a message from a push event or a response. The same message can arrive several times, but the user is
 * notified only once.
 */
export const messageCreated = safely('messageCreated', ({ roomId: given, message: payload }: Created): AppThunk => {
  return (dispatch, getState) => {
    const room = (given ?? payload?.room_id ?? payload?.roomId) as Id | undefined;
    const { isLoggedIn, currentUserId } = getState().auth;
    // Ignores a message from a response that arrived after the sign-out.
    if (!payload || !room || !isLoggedIn) return;
    reportOddities(payload);
    if (payload.card) dispatch(announce('cardArrived'));
    const chat = findChatByRoomId(getState(), room);
    if (!chat?.teamId || isRoomNotLoaded(chat)) {
      void dispatch(messageOfNewRoom(room, payload));
      return;
    }
    // A message in an archived channel means that the channel was restored. Only the open channel gets an event about
    // that, so the room is loaded again.
    if (chat.archived) void dispatch(refreshRoom(room));

    const message = messageOf(payload, chat);
    if (!message) return;
    // The event for a deletion may arrive before the message itself. The deleted message must not appear.
    if (getState().messages.deleted.has(messageAddress(message))) {
      dispatch(removeSentCopy(payload));
      return;
    }
    const { id: chatId, teamId: roomId } = chat;
    const isSelf = String(message.userId) === String(currentUserId);
    if (!isSelf) dispatch(updateUnreadMentions(chat, message, payload));
    dispatch(noticePhoto(message, payload));
    dispatch(checkName(message));

    if (payload.in_thread === true && isChannelChat(chat)) {
      const isAlsoInRoom = payload.thread_only !== true;
      dispatch(announce('threadReplied', { chatId, roomId, message: payload, isSelf }));
      dispatch(queueThreadReplyNotice({ chatId, roomId, payload, message, isAlsoInRoom }));
      if (!isAlsoInRoom) return;
    }
    dispatch(addToChat(chat, message, payload, isSelf));
  };
});
