import { cutText } from '../../../common/cutText';
import { addOpenChat, moveChatToFirstPosition, updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { unreadFields } from '../../chats/store/unreadState';
import { rowMovesByItself } from '../../foundation/meantInput/hand';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isReadingRoom } from '../../notifications/notificationState';
import { wordsOf } from '../../server/chatAdapters/messageTags';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { filledTextOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { isCountedIn, isOvertaken, keysWith } from './messageOrder';
import { plainMessageText } from './plainMessageText';
import type { ArrivalKind } from './storeMessage';

const PREVIEW_LENGTH = 200;

interface Arrival {
  message: Message;
  payload: Payload;
  kind: ArrivalKind;
  isSelf: boolean;
}

/** The inbox brings the server's own count; without it, the page counts what the server hasn't told of yet. */
function unreadCountOf(chat: Chat, { message, payload, kind, isSelf }: Arrival, isFocused: boolean): number | null {
  const { unread_count: count } = payload;
  if (typeof count === 'number') return isFocused && count > 0 ? null : count;
  const isUncounted = kind === 'new' && !isSelf && !isFocused && !isCountedIn(chat, message);
  return isUncounted ? (chat.unreadCount || 0) + 1 : null;
}

/** Where the message goes among those that the chat shows. */
function placeFields(state: RootState, chat: Chat, { message, kind }: Arrival): Partial<Chat> {
  if (kind === 'known') return {};
  const isNew = kind === 'new';
  // The person reads older messages.
  if (isNew && chat.isBottomScroll) return { isShowNewMessageText: true };
  const isOpen = state.navigation.selectedChatId === chat.id;
  // What a closed chat lacks is read when it opens. An open one goes on, also while its history can't be read; and
  // whoever doesn't see what they have sent sends it again.
  const isShown = !isNew || !chat.isDirty || (isOpen && chat.messageIds.length > 0);
  const messageIds = isShown ? keysWith(state, chat, message) : chat.messageIds;
  const isLoose = (chat.isDirty || chat.isBottomScroll) && messageIds.includes(message.id);
  const { looseFrom = Number.POSITIVE_INFINITY } = chat;
  return {
    messageIds,
    ...(isLoose && { looseFrom: Math.min(looseFrom, message.serverId ?? looseFrom) }),
    // The open one may be covered by an app, and then opens at what is new, too.
    ...(isNew && { lastScrollTop: undefined, ...(!isOpen && { messageIdInView: message.id }) }),
  };
}

/** How the chat list shows a message that is the chat's last. */
export function previewOf(state: RootState, roomId: number | null, message: Message): string {
  const text = plainMessageText(state, roomId, { ...message, message: cutText(wordsOf(message), PREVIEW_LENGTH) });
  return text || (message.attachments.length > 0 ? translator.__('chat_sent_an_attachment') : '');
}

function lastMessageFields(state: RootState, { teamId }: Chat, { message, payload }: Arrival): Partial<Chat> {
  // The stored message still has its text when the event came without.
  const stored = state.messages.byId.get(message.id) ?? message;
  const given = filledTextOrNull(payload.last_message_preview);
  return {
    lastMsgCreatedAt: message.createdAt ?? Date.now(),
    lastMsgId: message.id,
    lastMsgPreview: previewOf(state, teamId, given ? { ...stored, message: given } : stored),
  };
}

/** The chat list must not go on showing a message that is gone: the newest of the others takes its place. */
export const replaceLastMessage =
  ({ id, chatId }: Message): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const chat = state.chats.byId.get(chatId);
    if (chat?.lastMsgId !== id) return;
    const messages = chat.isBottomScroll ? [] : chat.messageIds.flatMap((key) => state.messages.byId.get(key) ?? []);
    const last = messages.findLast(({ serverId }) => serverId);
    const fields = { lastMsgId: last?.id, lastMsgPreview: last ? previewOf(state, chat.teamId, last) : '' };
    setChatOverlay(chat.id, fields);
    dispatch(updateChat({ ...fields, id: chat.id }));
  };

/** Shows a stored message in its chat and in the chat list: one change of the chat, since each draws the list anew. */
export const updateChatRow =
  (chatId: string, arrival: Arrival): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const chat = state.chats.byId.get(chatId);
    if (!chat) return;
    const { message, kind, isSelf } = arrival;
    const isLast = !isOvertaken(chat, message);
    const last = isLast ? lastMessageFields(state, chat, arrival) : {};
    const changes = { ...placeFields(state, chat, arrival), ...last };

    const unreadCount = unreadCountOf(chat, arrival, isReadingRoom(state, chatId));
    const counted = unreadCount === null ? null : unreadFields(unreadCount);
    Object.assign(changes, counted);
    // An answer that is already under way may not know of the message.
    setChatOverlay(chatId, { ...last, ...counted });
    if (kind === 'new' && !isSelf && message.isImportant && !message.markAsAcked && !isCountedIn(chat, message)) {
      changes.importantMessageCount = (chat.importantMessageCount || 0) + 1;
      changes.hasImportantMessages = true;
    }
    dispatch(updateChat({ ...changes, id: chatId }));
    // A person who writes from another device has read all before.
    if (counted?.isUnread === false) dispatch(announce('roomCleared', { roomId: message.teamId ?? 0 }));
    const isNews = kind === 'new' && isLast;
    const isClosed = isNews && !state.chats.openChatIds.includes(chatId);
    if (isNews) rowMovesByItself();
    // A chat that was closed is listed again from its next message on.
    if ((counted?.isUnread || isClosed) && !chat.isPinned) dispatch(addOpenChat(chatId));
    else if (isNews) dispatch(moveChatToFirstPosition(chatId));
  };
