import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { isRoomNotLoaded } from '../../chats/store/createChatRecord';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { hasAckableMessages } from '../../chats/store/unreadRules';
import { showUnread } from '../../chats/store/unreadState';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isReadingRoom } from '../../notifications/notificationState';

import type { Chat } from '../../server/chatAdapters/records';
import {
  filledTextOrNull,
  numberOrNull,
  type Payload,
  textOrEmpty,
  timeOrNull,
} from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { plainMessageText } from '../messages/plainMessageText';
import { eventRoomId } from './eventIds';
import { loadAfterRoomEvent, recheckMention, refreshRoom, rereadRoomListFields } from './refreshRoom';

const READ_RECEIPT_TYPES = ['r', 'd', 'read_receipt'];

function lastMessagePreview(state: RootState, payload: Payload): string {
  const preview = filledTextOrNull(payload.last_message_preview);
  if (preview) return plainMessageText(state, eventRoomId(payload), { message: preview });
  const isOwn = String(payload.last_message_user_id) === String(state.auth.currentUserId);
  // If a message asks for a read receipt, the server hides its text until the user clicks to read it.
  const isHidden = !isOwn && READ_RECEIPT_TYPES.includes(textOrEmpty(payload.last_message_ack_type).toLowerCase());
  if (isHidden) return translator.__('sender_message_notified_read');
  return payload.last_message_has_attachments ? translator.__('chat_sent_an_attachment') : '';
}

/** Updates the chat's last message after messages of the room were changed or deleted. */
const takeLastMessage =
  (chat: Chat, payload: Payload): AppThunk =>
  (dispatch, getState) => {
    if (payload.last_message_preview == null && payload.last_message_at == null) return;
    const time = timeOrNull(payload.last_message_at);
    const fields = {
      lastMsgPreview: lastMessagePreview(getState(), payload),
      ...(time !== null && { lastMsgCreatedAt: time }),
    };
    setChatOverlay(chat.id, fields);
    dispatch(updateChat({ id: chat.id, ...fields }));
    // If the time has changed, another message is now the last one. The event doesn't contain its ID, so the ID is
    // loaded.
    const isOther = payload.last_message_at !== undefined && time !== chat.lastMsgCreatedAt;
    const wanted = isOther ? 'lastMessage' : 'lastTime';
    if (isOther || time === null)
      dispatch(loadAfterRoomEvent(chat.teamId, wanted, rereadRoomListFields(chat.teamId, { [wanted]: true })));
  };

/**
 * Called when a message was changed or deleted. The user may not have read or confirmed a deleted message yet, so the
 * numbers of such messages are loaded again.
 */
const reloadCounts =
  (roomId: string | number): AppThunk =>
  (dispatch, getState) => {
    void dispatch(announce('roomRecounted', { roomId }));
    if (hasAckableMessages(findChatByRoomId(getState(), roomId)))
      void dispatch(rereadRoomListFields(roomId, { important: true }));
  };

/**
 * Handles the event about a room's unread count. It is sent, for example, when the user has read the room on any
 * device, or when a message was changed or deleted.
 */
export const inboxUnreadChanged =
  (payload: Payload): AppThunk =>
  (dispatch, getState) => {
    const roomId = eventRoomId(payload);
    if (!roomId) return;
    const count = numberOrNull(payload.unread_count ?? payload.unreadCount) ?? 0;
    const isRecount = payload.reason === 'room_resync';
    const isCleared = count === 0 && !isRecount;
    const state = getState();
    const chat = findChatByRoomId(state, roomId);
    const hadMention = isCleared && Boolean(chat?.hasSelfMention);
    if (isCleared) dispatch(announce('roomMarkedRead', { roomId }));
    if (isRecount) dispatch(loadAfterRoomEvent(roomId, 'counts', reloadCounts(roomId)));
    if (!chat || isRoomNotLoaded(chat)) {
      if (count > 0) dispatch(announce('unlistedRoomHeard', { roomId }));
      // A room list that is still loading may contain this room with its old unread count. The count is therefore
      // loaded again as soon as the room is listed.
      else dispatch(rereadRoomListFields(roomId, { unread: true, lastMessage: true }));
      return;
    }
    if (isRecount) dispatch(takeLastMessage(chat, payload));
    if (count > 0) dispatch(announce('roomUnread', { roomId, isMarked: payload.reason === 'marked_unread' }));
    // The user is looking at the chat, so the new messages count as read.
    if (count > 0 && isReadingRoom(state, chat.id)) return;
    // The user has read the chat on another device. If only unread chats are listed, it disappears. The open chat stays
    // until the user leaves it.
    const isRead = isCleared && !hasAckableMessages(chat) && chat.id !== state.navigation.selectedChatId;
    const isHidden = isRead && state.chats.isShowOnlyUnreadChats;
    dispatch(showUnread(chat.id, count, isHidden ? { isShowChat: false } : {}));
    if (hadMention) dispatch(refreshRoom(roomId, true));
    if (isRecount) dispatch(recheckMention(roomId, payload.last_message_preview));
    // The user has marked messages as unread on another device. One of them may mention the user, so the mentions are
    // loaded again.
    else if (count > chat.unreadCount) dispatch(rereadRoomListFields(roomId, { mentions: true }));
  };
