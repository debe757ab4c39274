/*
 * Converts an unchecked message from the server to a record for the store. `toMessage` first
 * settles the IDs, the text and the attachments, then builds a record in which the usual fields
 * have a value or a default. After that, it and `addBlocks` add the rarer fields to the same
 * record, most of them only when the payload has them. This difference between a default and an
 * absent field matters when a record updates a stored one.
 */
import { parseMentionChannels } from '../../foundation/messageText/channelMentions';
import { bodyWithGroups, type MentionTags, splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import { toChatId } from '../../foundation/utils/chatIds';
import { driveAttachmentSchema } from '../apiSchemas/drive';
import { toAiAffordances } from './aiAffordances';
import { toAttachment, toAttachments } from './attachments';
import { addMessageExtras } from './messageExtras';
import { toForwardedFrom, toNotepadTask, toSharedRecordTag } from './messageTags';
import { photoUrlOrNull } from './photoUrl';
import { mergeReactions } from './reactions';
import type { Attachment, DriveFile, Message } from './records';
import { toCard, toPersonRef } from './toCard';
import { messageKeyOf } from './toChat';
import { toLinkPreview } from './toLinkPreview';
import { toRepliedMessage } from './toRepliedMessage';
import { toThreadSummary } from './toThreadSummary';
import {
  exactFlag,
  filledTextOrNull,
  flag,
  messageBody,
  millisOrNull,
  type Payload,
  stampOrNull,
  textOrEmpty,
  toMillis,
  toWholeNumber,
  unwrap,
  wholeNumberOrNull,
} from './valueRules';

/** What the caller already knows about the message's room. These values are used instead of those in the payload. */
export interface MessageContext {
  /**
   * Null or undefined leaves the choice to the payload, but 0 doesn't: it counts as an unknown
   * room, so no chat ID is derived.
   */
  teamId?: number | string | null;
  isGroupChat?: boolean;
  chatId?: string | null;
}

/**
 * An empty object counts as no tags, so that the mentions are then read from the text.
 */
const isFilled = (tags: unknown): tags is MentionTags =>
  typeof tags === 'object' && tags !== null && Object.keys(tags).length > 0;

/**
 * Returns the first file that this client can show. A newer server may send attachments without an ID, which can't be
 * shown.
 */
function firstAttachment({ attachment }: Payload, attachments: readonly Attachment[]): Partial<Attachment> {
  const alone = attachment ? toAttachment(attachment) : null;
  if (alone?.id) return alone;
  // Without any ID, the single attachment is still preferred to the first listed one. The empty
  // object at the end means that callers never get null.
  return attachments.find(({ id }) => id) ?? alone ?? attachments.at(0) ?? {};
}

function toDriveFile(value: unknown): DriveFile | null {
  if (!value) return null;
  // `safeParse` reports a mismatch instead of throwing, so a malformed file costs only the file
  // and not the whole message.
  const checked = driveAttachmentSchema.safeParse(value);
  return checked.success ? checked.data : null;
}

/**
 * Sets fields that most messages lack. Each is set only if the payload contains it, so that an update doesn't overwrite
 * the stored value.
 */
function addBlocks(record: Message, message: Payload): void {
  // An empty string counts as not deleted, like a missing time.
  const isDeleted = message.deleted_at != null && message.deleted_at !== '';
  const { recorder_recording_id: recordingId } = message;
  // The three pin fields change together, so that unpinning also clears the time and the person. A
  // payload with only `pinned_at` gives an unpinned message, because `pinned` must be exactly
  // true.
  if (message.pinned !== undefined || message.pinned_at !== undefined) {
    const isPinned = message.pinned === true && !isDeleted;
    record.pinned = isPinned;
    record.pinnedAt = isPinned ? millisOrNull(message.pinned_at) : null;
    record.pinnedBy = isPinned ? toPersonRef(message.pinned_by) : null;
  }
  if (message.saved !== undefined) record.saved = exactFlag(message.saved);
  // A recording ID sent as a string is ignored, not converted.
  if (typeof recordingId === 'number' && recordingId > 0) record.recorderRecordingId = recordingId;
  if (message.drive_file !== undefined) {
    // The file is withheld together with a masked body, while null still replaces a file stored
    // earlier.
    record.driveFile = isDeleted || message.body_masked === true ? null : toDriveFile(message.drive_file);
  }
  const permalink = filledTextOrNull(message.permalink);
  if (permalink) record.permalink = permalink;
  if (message.link_preview !== undefined) {
    record.linkPreview = isDeleted ? null : toLinkPreview(message.link_preview);
  }
  // Only true is ever written, so a payload without a deletion leaves the field absent.
  if (isDeleted) record.isDeleted = true;
  if (message.body_omitted === true) record.isBodyOmitted = true;
  if (message.body_masked !== undefined) record.bodyMasked = exactFlag(message.body_masked);
  if (message.card !== undefined) record.card = toCard(message.card);
  if (message.forwarded_from !== undefined) record.forwardedFrom = toForwardedFrom(message.forwarded_from);
  addMessageExtras(record, message);
  // Both tags come from the same metadata and are set together, so new metadata replaces both.
  if (message.metadata !== undefined) {
    record.notepadTask = toNotepadTask(message.metadata);
    record.sharedRecordTag = toSharedRecordTag(message.metadata);
  }
}

/**
 * Converts a message from the server to a record for the messages store. The message can be the payload itself or its
 * `message` field.
 */
export function toMessage(payload: unknown, context: MessageContext = {}): Message | null {
  const message = unwrap(payload, 'message');
  if (!message) return null;

  // A missing or invalid room becomes 0, which the code below treats as unknown.
  const roomId = toWholeNumber(context.teamId ?? message.room_id ?? message.team_id);
  const isGroupChat = flag(context.isGroupChat);
  const createdAt = toMillis(message.created_at);
  const serverId = toWholeNumber(message.id);
  const authorId = toWholeNumber(message.user_id);
  // A group chat is named after its room, a direct chat after the author: author 8 in room 5 gives
  // `P8`, and group room 6 gives `G6`.
  const chatId = roomId === 0 ? null : toChatId(isGroupChat ? roomId : authorId, isGroupChat);

  // `??` keeps an empty `body` as the text and falls back to `message` only when `body` is null or
  // missing. Long text is cut here, before the mentions are read.
  const body = messageBody(message.body ?? message.message);
  const isTagged = isFilled(message.mention_tags);
  // With tags from the server the text is kept unchanged. Otherwise the markup is replaced in the
  // text and the tags are collected from it.
  const { body: text, mentionTags } = isTagged
    ? { body, mentionTags: message.mention_tags as MentionTags }
    : splitMentionTags(body);

  const ackType = textOrEmpty(message.ack_type).toLowerCase();
  const attachments = toAttachments(message);

  // A message that the server hasn't stored has no `id` and is known by its `client_uuid`, so its
  // ID changes once it is stored. IDs and times of 0 become null, since 0 stands for missing or
  // invalid. `isDelivered` stays null when the server says nothing, which differs from false.
  // `bodyWithGroups` gets the original `body` and not `text`, where the mention markup may already
  // be replaced.
  const record: Message = {
    id: message.id == null ? textOrEmpty(message.client_uuid) : messageKeyOf(roomId, createdAt || serverId, serverId),
    isGroupChat,
    chatId: context.chatId || chatId,
    userId: message.user_id ? authorId || null : wholeNumberOrNull(message.sender_id),
    userName: filledTextOrNull(message.user_name) ?? filledTextOrNull(message.sender_name),
    userImage: photoUrlOrNull(message.user_avatar_url || message.avatar_url, message.user_avatar_updated_at),
    userDesignation: filledTextOrNull(message.user_designation),
    teamId: roomId || null,
    serverId: serverId || null,
    createdAt: createdAt || null,
    message: text,
    msgType: textOrEmpty(message.message_type) || 'U',
    msgSubType: filledTextOrNull(message.message_sub_type),
    deliveredAt: stampOrNull(message.delivered_at),
    isSeen: flag(message.is_seen),
    isDelivered: message.is_delivered == null ? null : flag(message.is_delivered),
    isSendFailed: flag(message.is_send_failed),
    isImportant: ackType === 't' || ackType === 'important' || flag(message.is_important),
    isReadReceipt: ackType === 'r' || ackType === 'd' || ackType === 'read_receipt' || flag(message.is_read_receipt),
    isSystemMsg: flag(message.is_system),
    systemKind: message.is_system ? filledTextOrNull(message.system_kind) : null,
    isAiAuthor: flag(message.author_is_ai),
    markAsAcked: flag(message.is_acked),
    msgAckAt: stampOrNull(message.msg_ack_at),
    attachment: firstAttachment(message, attachments),
    attachments,
    reactions: mergeReactions(Array.isArray(message.reactions) ? message.reactions : message.reaction_data),
    workflowParticipantsCount: toWholeNumber(message.workflow_participants_count),
    ackEligibleCount: toWholeNumber(message.ack_eligible_count),
    downloadProgress: 0,
    mentionTags,
    bodyWithGroups: bodyWithGroups(body),
    isEdited: flag(message.edited_at) || flag(message.is_edited),
    repliedMsg: toRepliedMessage(message.parent || message.reply || message.parent_message),
    inThread: flag(message.in_thread),
    threadOnly: flag(message.thread_only),
    isOmbrel: false,
    thread: toThreadSummary(message.thread),
  };

  const aiAffordances = toAiAffordances(message.ai_affordances);
  if (aiAffordances) record.aiAffordances = aiAffordances;
  const lastAckAt = toMillis(message.last_acknowledged_at);
  // `toMillis` gives 0 for a missing or invalid time, so the field is then left out.
  if (lastAckAt) record.lastAckAt = lastAckAt;
  const mentionChannels = parseMentionChannels(message.mention_channels);
  if (mentionChannels) record.mentionChannels = mentionChannels;
  addBlocks(record, message);
  return record;
}
