/*
 * Converts a room payload into the `Chat` that the chat list stores. `toChat` first settles the
 * room's kind, because the chat ID, partner, name and photo all depend on it, and then fills the
 * whole record in one step. A few fields are added afterwards, and only if the server sent them or
 * they can be worked out, so that merging the result into a stored chat keeps the older values.
 * The helpers above it derive the preview lines, the default notification level and the permission
 * codes.
 */
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { mentionTagsToText } from '../../foundation/messageText/mentionMarkup';
import { translator } from '../../foundation/text/translator';
import { toChatId } from '../../foundation/utils/chatIds';
import { toChannelLook } from './channelLook';
import { photoUrl } from './photoUrl';
import type { Chat, NotifyLevel, PermissionCodes, RoomKind } from './records';
import { AD_HOC_SUB_TYPE, roomClassOf, roomDisplayName } from './roomKinds';
import {
  countOrNull,
  exactFlag,
  filledTextOrNull,
  flag,
  isPayload,
  messageBody,
  millisOrNull,
  numberOrNull,
  openFlag,
  type Payload,
  stampOrNull,
  textOrEmpty,
  toMillis,
  toNotifyLevel,
  toRestriction,
  toWholeNumber,
  unwrap,
  wholeNumberOrNull,
} from './valueRules';

/** Channels with more members than this notify only of mentions, unless another level is set. */
const LARGE_CHANNEL = 50;

/**
 * Builds a message's key from room, time and server ID, as in `5_1714557600000_77`. A server ID of
 * 0 means that there is none yet, and the key then has only the first two parts.
 */
export const messageKeyOf = (roomId: number, time: number, serverId: number): string =>
  serverId === 0 ? `${roomId}_${time}` : `${roomId}_${time}_${serverId}`;

const lineOf = (body: unknown) => mentionTagsToText(markdownToPlainText(messageBody(body)));

/**
 * Accepts either an object with a `body` or the bare text, since drafts may come as a plain
 * string.
 */
function previewOf(preview: unknown): string {
  if (!isPayload(preview)) return lineOf(preview);
  // The translated attachment text is used only if the body leaves no text, so a caption takes
  // precedence over it.
  return lineOf(preview.body) || (preview.has_attachments ? translator.__('chat_sent_an_attachment') : '');
}

/**
 * Returns the level that applies to members without a setting of their own. Null means that it
 * can't be determined, and `toChat` then leaves the field out.
 */
function defaultNotifyLevelOf(room: Payload, kind: RoomKind): NotifyLevel | null {
  const given = toNotifyLevel(room.default_notify_level);
  if (given) return given;
  // `notify_level` is the level in force for this user. It reflects the room's default only while
  // the user has no setting of their own. Otherwise, one user's choice would be taken for the
  // default.
  if (room.notify_level_setting == null) {
    const inForce = toNotifyLevel(room.notify_level);
    if (inForce) return inForce;
  }
  if (kind !== 'channel') return 'all';
  // Without a count, a large channel can't be told from a small one, so no level is guessed.
  if (room.member_count == null) return null;
  // The limit itself is still small: 50 members give `all`, 51 give `mentions`.
  return toWholeNumber(room.member_count) > LARGE_CHANNEL ? 'mentions' : 'all';
}

/**
 * Copies only codes that are strings. A null or missing code leaves no key, so readers can tell an
 * unknown code from a known one.
 */
function permissionCodesOf(room: Payload): PermissionCodes {
  const codes: PermissionCodes = {};
  if (typeof room.other_member_invite === 'string') codes.other_member_invite = room.other_member_invite;
  if (typeof room.can_view_member === 'string') codes.can_view_member = room.can_view_member;
  if (typeof room.im_permission === 'string') codes.im_permission = room.im_permission;
  if (typeof room.important_msg_sender === 'string') codes.important_msg_sender = room.important_msg_sender;
  if (typeof room.thread_replies === 'string') codes.thread_replies = room.thread_replies;
  return codes;
}

/**
 * Converts a room from the server to a row of the chat list. The room can be the payload itself or its `room` field.
 * Null when the room has no ID.
 */
export function toChat(payload: unknown): Chat | null {
  const room = unwrap(payload, 'room');
  // Also covers a payload in which `unwrap` finds no room.
  if (room?.id == null) return null;

  const roomId = toWholeNumber(room.id);
  const { kind, subType } = roomClassOf(room.room_type, room);
  const isDirect = kind === 'direct';
  // Needs the exact value true. The string `'true'` leaves an ordinary direct chat.
  const isNoteToSelf = isDirect && room.is_note_to_self === true;
  // In a note to self the user is their own partner, so the creator's ID is used even if
  // `other_user_id` is present. Groups and channels get 0, which means no partner.
  const partnerId = isDirect ? toWholeNumber(isNoteToSelf ? room.created_by_id : room.other_user_id) : 0;
  const hasPartner = partnerId > 0;
  // Empty for groups and channels, so that `name` below falls through to the room's display name.
  // The partner's photo works the same way.
  const partnerName = isDirect ? textOrEmpty(room.other_user_name) : '';
  const partnerPhoto = isDirect ? photoUrl(room.other_user_avatar_url, room.other_user_avatar_updated_at) : '';
  // The first non-empty value wins. Only the partner's photo goes through `photoUrl`, and the
  // room's own addresses are used as sent.
  const photo = partnerPhoto || textOrEmpty(room.image_url) || textOrEmpty(room.photo_50x50) || textOrEmpty(room.photo);
  // Either sign is enough, so a positive count makes the chat unread even if the flag is false.
  const isUnread = flag(room.is_unread) || (numberOrNull(room.unread_count) ?? 0) > 0;
  // 0 when neither time is known. `||` moves on to `updated_at` because a missing time also gives
  // 0.
  const lastMsgCreatedAt = toMillis(room.last_message_at) || toMillis(room.updated_at);

  // Missing rights read with `openFlag` count as granted, and those read with `flag` as refused,
  // so choose with care when adding one. Fields such as `messageIds`, `messageBody` and
  // `chatActivity` don't come from the server but start empty here. For an existing chat,
  // `roomFieldsOf` copies the room's settings without the message list.
  const chat: Chat = {
    id: toChatId(hasPartner ? partnerId : roomId, !isDirect),
    userId: hasPartner ? partnerId : null,
    teamId: roomId,
    isUnread,
    unreadCount: toWholeNumber(room.unread_count),
    hasImportantMessages: flag(room.has_important_messages),
    hasReadReceiptMessages: flag(room.has_read_receipt_messages),
    hasSelfMention: flag(room.has_self_mention),
    hasReplyToMe: flag(room.has_reply_to_me),
    isGroupChat: !isDirect,
    isDirty: openFlag(room.is_dirty),
    isMuted: flag(room.is_muted),
    isAdhoc: subType === AD_HOC_SUB_TYPE,
    canAddMembers: openFlag(room.can_add_members),
    canSeeMembers: openFlag(room.can_see_members),
    canSendIM: openFlag(room.can_send_im),
    canSendImportantMsg: openFlag(room.can_send_important_msg),
    canRequestReadReceipt: openFlag(room.can_request_read_receipt),
    canDeleteSelfMessage: flag(room.can_delete_self_message),
    canDeleteOtherMessage: flag(room.can_delete_other_message),
    roomType: kind,
    isChannel: kind === 'channel',
    isPublic: flag(room.is_public),
    archived: flag(room.archived),
    archivedAt: millisOrNull(room.archived_at),
    channelLook: kind === 'channel' ? toChannelLook(room.avatar) : null,
    notifyLevel: toNotifyLevel(room.notify_level),
    notifyLevelSetting: toNotifyLevel(room.notify_level_setting),
    memberCount: countOrNull(room.member_count),
    onShiftCount: countOrNull(room.on_shift_count),
    orgSource: typeof room.org_source === 'string' ? room.org_source : null,
    canStopOrgSync: flag(room.can_stop_org_sync),
    isNoteToSelf,
    createdById: wholeNumberOrNull(room.created_by_id),
    sendRestriction: toRestriction(room.send_restriction),
    deleteRestriction: toRestriction(room.delete_restriction),
    ackRestriction: toRestriction(room.ack_restriction),
    readReceiptRestriction: toRestriction(room.read_receipt_restriction),
    retentionDays: countOrNull(room.retention_days),
    onLegalHold: exactFlag(room.on_legal_hold),
    heldByOther: typeof room.held_by_other === 'boolean' ? room.held_by_other : null,
    roomCreatedAt: millisOrNull(room.created_at),
    permissionCodes: permissionCodesOf(room),
    canReplyInThread: flag(room.can_reply_in_thread),
    canArchive: flag(room.can_archive),
    canMakePrivate: flag(room.can_make_private),
    canMakePublic: flag(room.can_make_public),
    canEditDetails: flag(room.can_edit_details),
    canEditRoom: flag(room.can_edit_room),
    canDeleteForEveryone: flag(room.can_delete_for_everyone),
    canLeave: flag(room.can_leave),
    canPin: flag(room.can_pin),
    canManageWebhooks: flag(room.can_manage_webhooks),
    canBroadcastMentions: flag(room.can_broadcast_mentions),
    canClosePolls: flag(room.can_close_polls),
    draftPreview: filledTextOrNull(previewOf(room.draft_preview)),
    askAiProactiveEnabled: flag(room.ask_ai_proactive_enabled),
    isRoomAdmin: flag(room.is_room_admin),
    canUploadFile: openFlag(room.can_upload_file),
    isTeamAdmin: flag(room.is_team_admin),
    huddleType: textOrEmpty(room.huddle_type),
    importantMessageCount: toWholeNumber(room.important_message_count),
    readReceiptMessageCount: toWholeNumber(room.read_receipt_message_count),
    deviceSubStatus: room.device_sub_status,
    enableChatReaction: flag(room.enable_chat_reaction),
    isPinned: flag(room.pinned_at) || flag(room.is_pinned),
    pinnedAt: stampOrNull(room.pinned_at),
    roomGroupId: wholeNumberOrNull(room.room_group_id),
    isDeleteMsgsUIOn: false,
    chatActivity: { compose: [], paused: [], str: '' },
    messageIds: [],
    lastMsgCreatedAt,
    lastMsgPreview: previewOf(room.last_message_preview),
    isFullAckReceived: !isUnread,
    isBottomScroll: false,
    isTopScroll: true,
    messageBody: '',
    multimediaMessageBody: [],
    replyMessageBody: null,
    isShowChat: true,
    lookaheadValue: textOrEmpty(room.lookahead_value),
    lastTypingEventTime: '',
    lastTypingEvent: '',
    lastScrollTop: undefined,
    isShowNewMessageText: false,
    lastGetHistoryTimeStamp: 0,
    name: partnerName || roomDisplayName(room),
    topic: textOrEmpty(room.topic),
    photo,
    imageUrl: photo,
    convSubType: subType,
  };

  // If the server hasn't sent these fields, they stay missing. Otherwise, they would overwrite the values of the stored
  // chat.
  if (room.im_permission !== undefined) chat.imPermission = room.im_permission as string | null;
  // Null clears the stored time. Otherwise, a chat would stay muted that the user has unmuted on another device.
  if (room.mute_end_time !== undefined) chat.muteEndTime = stampOrNull(room.mute_end_time);
  // Null is not written, so a payload without enough information leaves the stored level as it is.
  const defaultNotifyLevel = defaultNotifyLevelOf(room, kind);
  if (defaultNotifyLevel) chat.defaultNotifyLevel = defaultNotifyLevel;
  const { service_account_kind: serviceKind } = room;
  // Left missing when not sent. A value other than the two known kinds becomes null, which
  // replaces a stored kind.
  if (serviceKind !== undefined) {
    chat.serviceAccountKind = serviceKind === 'approvals' || serviceKind === 'notifications' ? serviceKind : null;
  }
  // `last_message_id` is null when all messages of the room were deleted.
  if (room.last_message_id === null) chat.lastMsgId = undefined;
  else if (room.last_message_id !== undefined) {
    const lastId = toWholeNumber(room.last_message_id);
    // Without any time, the message ID takes its place: message 77 in room 5 gets `5_77_77`. The
    // key then still differs from message to message.
    chat.lastMsgId = messageKeyOf(roomId, lastMsgCreatedAt || lastId, lastId);
  }
  return chat;
}
