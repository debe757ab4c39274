import { cutText } from '../../../common/cutText';
import { addOpenChat, moveChatToFirstPosition, updateChat } from '../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../chats/store/chatOverlay';
import { unreadFields } from '../../chats/store/unreadState';
import { recordAutomaticMove } from '../../foundation/inputGuard/pointerActivity';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isReadingRoom } from '../../notifications/notificationState';
import { wordsOf } from '../../server/chatAdapters/messageTags';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { filledTextOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { mentionsAllMembers } from '../presence/mentionsMe';
import { loadAfterRoomEvent, rereadRoomListFields } from '../rooms/refreshRoom';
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

/**
 * Returns the chat's new unread count, or null if it doesn't change. The count in a late event is ignored if a newer
 * message has already arrived. If the event contains no count, adds 1 for an unread message that the old count doesn't
 * include.
 */
function unreadCountOf(chat: Chat, { message, payload, kind, isSelf }: Arrival, isFocused: boolean): number | null {
  const { unread_count: count } = payload;
  if (typeof count === 'number') return isOvertaken(chat, message) || (isFocused && count > 0) ? null : count;
  const isUncounted = kind === 'new' && !isSelf && !isFocused && !isCountedIn(chat, message);
  return isUncounted ? (chat.unreadCount || 0) + 1 : null;
}

/** Returns the chat's fields that change when the message appears in it. */
function placeFields(state: RootState, chat: Chat, { message, kind, isSelf }: Arrival): Partial<Chat> {
  if (kind === 'known') return {};
  const isNew = kind === 'new';
  // The user is reading older messages, so the chat only shows a hint that there are new ones.
  if (isNew && chat.isBottomScroll) return { isShowNewMessageText: true };
  const isOpen = state.navigation.selectedChatId === chat.id;
  // If the page has missed messages of a chat that isn't open, the new message isn't added now. The chat will load all
  // of them when it opens.
  const isShown = !isNew || !chat.isDirty || (isOpen && chat.messageIds.length > 0);
  const messageIds = isShown ? keysWith(state, chat, message) : chat.messageIds;
  const isLoose = (chat.isDirty || chat.isBottomScroll) && messageIds.includes(message.id);
  const { looseFrom = Number.POSITIVE_INFINITY } = chat;
  return {
    messageIds,
    ...(isLoose && { looseFrom: Math.min(looseFrom, message.serverId ?? looseFrom) }),
    // Forgets the scroll position, so that a chat that isn't open later opens at the new message. The open chat shows the
    // user's own message when they return to it, for example after sending a file from the drive.
    ...(isNew && (!isOpen || isSelf) && { lastScrollTop: undefined }),
    ...(isNew && !isOpen && { messageIdInView: message.id }),
  };
}

/** Returns the chat's fields that change with a new message that the user is asked to confirm. */
const askedFields = (chat: Chat, { isImportant }: Message): Partial<Chat> =>
  isImportant
    ? { importantMessageCount: (chat.importantMessageCount || 0) + 1, hasImportantMessages: true }
    : { readReceiptMessageCount: (chat.readReceiptMessageCount || 0) + 1, hasReadReceiptMessages: true };

/** Returns the text that the chat list shows for a chat's last message. */
export function previewOf(state: RootState, roomId: number | null, message: Message): string {
  const text = plainMessageText(state, roomId, { ...message, message: cutText(wordsOf(message), PREVIEW_LENGTH) });
  return text || (message.attachments.length > 0 ? translator.__('chat_sent_an_attachment') : '');
}

function lastMessageFields(state: RootState, { teamId }: Chat, { message, payload }: Arrival): Partial<Chat> {
  // The event leaves out a long text, but the stored message may contain it.
  const stored = state.messages.byId.get(message.id) ?? message;
  const given = filledTextOrNull(payload.last_message_preview);
  return {
    lastMsgCreatedAt: message.createdAt ?? Date.now(),
    lastMsgId: message.id,
    lastMsgPreview: previewOf(state, teamId, given ? { ...stored, message: given } : stored),
  };
}

/** If the deleted message was the last one in its chat, the chat list shows the newest remaining message instead. */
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

/**
 * Shows a stored message in its chat and in the chat list. Changes the chat only once, because each change renders the
 * list again.
 */
export const updateChatRow =
  (chatId: string, arrival: Arrival): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const chat = state.chats.byId.get(chatId);
    if (!chat) return;
    const { message, payload, kind, isSelf } = arrival;
    const isLast = !isOvertaken(chat, message);
    const last = isLast ? lastMessageFields(state, chat, arrival) : {};
    const changes = { ...placeFields(state, chat, arrival), ...last };

    const unreadCount = unreadCountOf(chat, arrival, isReadingRoom(state, chatId));
    const counted = unreadCount === null ? null : unreadFields(unreadCount);
    const isAsking =
      kind === 'new' && !isSelf && !message.markAsAcked && (message.isImportant || message.isReadReceipt);
    const asked = isAsking && !isCountedIn(chat, message) ? askedFields(chat, message) : null;
    // A newer message has arrived first, for example the user's own. So it is unknown whether this one was counted.
    if (isAsking && !asked)
      dispatch(loadAfterRoomEvent(chat.teamId, 'important', rereadRoomListFields(chat.teamId, { important: true })));
    const isReplyToUser = String(message.repliedMsg?.userId) === String(state.auth.currentUserId);
    // The opened chat is still loading. Its "new messages" line will be found by counting back from the last message.
    const { openUnreadCount = 0 } = chat;
    const isBelowLine = openUnreadCount > 0 && kind === 'new' && !isSelf && !isCountedIn(chat, message);
    const opened = isBelowLine ? { openUnreadCount: openUnreadCount + 1 } : null;
    const isUnread = (counted ?? chat).isUnread && !isSelf;
    const replied = isUnread && isReplyToUser ? { hasReplyToMe: true } : null;
    // In a large channel, the server is asked about mentions only up to a minute later.
    const isMention = isUnread && kind === 'new' && mentionsAllMembers(payload.body);
    const mentioned = isMention ? { hasSelfMention: true } : null;
    Object.assign(changes, counted, asked, opened, replied, mentioned);
    // A room list that is still loading may not include this message yet, so these values will also be applied to the
    // loaded list.
    setChatOverlay(chatId, { ...last, ...counted, ...asked, ...replied, ...mentioned });
    dispatch(updateChat({ ...changes, id: chatId }));
    // A user who writes from another device has read all earlier messages, so the room counts as read.
    if (counted?.isUnread === false) dispatch(announce('roomMarkedRead', { roomId: message.teamId ?? 0 }));
    const isNews = kind === 'new' && isLast;
    const isClosed = isNews && !state.chats.openChatIds.includes(chatId);
    if (isNews) recordAutomaticMove();
    // A chat that the user has closed returns to the list of open chats when a new message arrives.
    if ((counted?.isUnread || isClosed) && !chat.isPinned) dispatch(addOpenChat(chatId));
    else if (isNews) dispatch(moveChatToFirstPosition(chatId));
  };
