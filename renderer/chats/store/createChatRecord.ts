/*
 * Builds a complete chat record from an ID and whatever fields are already known, with defaults
 * for the rest. The same defaults serve the saved snapshot: `shorten` leaves out values equal to
 * those of `createChatRecord(0)`, and `loadChatsSnapshot` fills them in again. Changing a default
 * therefore also changes how chats that were saved earlier are restored. `roomType` is not set,
 * even if `fields` contains it, and `isRoomNotLoaded` relies on its absence.
 */
import { toChatId } from '../../foundation/utils/chatIds';
import type { Chat } from '../../server/chatAdapters/records';
import { wholeNumberOrNull } from '../../server/chatAdapters/valueRules';

/** Returns a new chat record. `id` is the room ID of a group, or the ID of the other user in a direct chat. */
export function createChatRecord(id: string | number, fields: Partial<Chat> = {}): Chat {
  const { isGroupChat = false } = fields;
  // Group 7 gets `teamId` 7 and no `userId`; direct chat 8 gets `userId` 8, and a `teamId` only if
  // `fields` has one. With `??` a given false or 0 survives, so `canSendIM: false` is not turned
  // into true. Fields not listed here are dropped, and drafts start empty whatever `fields` says.
  return {
    id: toChatId(id, isGroupChat),
    userId: isGroupChat ? null : wholeNumberOrNull(id),
    teamId: wholeNumberOrNull(fields.teamId) ?? (isGroupChat ? wholeNumberOrNull(id) : null),
    isUnread: fields.isUnread ?? false,
    hasImportantMessages: fields.hasImportantMessages ?? false,
    hasReadReceiptMessages: fields.hasReadReceiptMessages ?? false,
    hasSelfMention: fields.hasSelfMention ?? false,
    hasReplyToMe: fields.hasReplyToMe ?? false,
    isGroupChat,
    isMuted: fields.isMuted ?? false,
    isAdhoc: fields.isAdhoc ?? false,
    canDeleteSelfMessage: fields.canDeleteSelfMessage ?? false,
    canDeleteOtherMessage: fields.canDeleteOtherMessage ?? false,
    isTeamAdmin: fields.isTeamAdmin ?? false,
    enableChatReaction: fields.enableChatReaction ?? false,
    isPinned: fields.isPinned ?? false,
    isBottomScroll: fields.isBottomScroll ?? false,
    isDirty: fields.isDirty ?? true,
    canAddMembers: fields.canAddMembers ?? true,
    canSeeMembers: fields.canSeeMembers ?? true,
    canSendIM: fields.canSendIM ?? true,
    canSendImportantMsg: fields.canSendImportantMsg ?? true,
    isFullAckReceived: fields.isFullAckReceived ?? true,
    isTopScroll: fields.isTopScroll ?? true,
    isShowChat: fields.isShowChat ?? true,
    unreadCount: fields.unreadCount || 0,
    importantMessageCount: fields.importantMessageCount || 0,
    readReceiptMessageCount: fields.readReceiptMessageCount || 0,
    lastMsgCreatedAt: fields.lastMsgCreatedAt ?? 0,
    lastGetHistoryTimeStamp: fields.lastGetHistoryTimeStamp ?? 0,
    muteEndTime: fields.muteEndTime,
    imPermission: fields.imPermission,
    canUploadFile: fields.canUploadFile,
    deviceSubStatus: fields.deviceSubStatus,
    huddleType: fields.huddleType || '',
    lookaheadValue: fields.lookaheadValue ?? '',
    chatActivity: fields.chatActivity ?? { compose: [], paused: [], str: '' },
    messageIds: fields.messageIds ?? [],
    isDeleteMsgsUIOn: false,
    isShowNewMessageText: false,
    messageBody: '',
    multimediaMessageBody: [],
    replyMessageBody: null,
    lastTypingEventTime: '',
    lastTypingEvent: '',
  };
}

/**
 * True when the chat's room hasn't been loaded from the server yet, for example because the chat was opened by its ID.
 */
export const isRoomNotLoaded = ({ roomType }: Pick<Chat, 'roomType'>): boolean => roomType === undefined;
