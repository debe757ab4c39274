/*
 * Turns raw message entries and the people in them from the server's older snake_case format into
 * the records that the store uses. `legacyMessageRecord` reads one entry together with the
 * `ListOwner` of its list, and delegates the reply, mentions and reactions to small readers before
 * `createMessageRecord` builds the result. `legacyPerson` reads the author fields separately and
 * returns only what the entry states. Nothing here keeps state or dispatches, so calls can come in
 * any order.
 */
import type { ConfiguredReaction } from '../../foundation/config/defaultReactions';
import type { MentionTags } from '../../foundation/messageText/mentionMarkup';
import { toOnlineState } from '../../foundation/presence';
import { toMessageId } from '../../foundation/utils/chatIds';
import { isDefaultPhoto } from '../../foundation/utils/isDefaultPhoto';
import type { PersonFields } from '../../people/peopleDataSlice';
import type { Message, Reaction, RepliedMessage } from '../../server/chatAdapters/records';
import { isPayload, numberOrNull, type Payload, toWholeNumber } from '../../server/chatAdapters/valueRules';
import { createMessageRecord, makeRepliedMessage } from '../store/createMessageRecord';
import {
  ackTimeOrNull,
  isOmbrelLink,
  isSystemSubType,
  nonEmptyReactions,
  parseMessageAttachment,
  parseWireFlag,
  reactionsFromLegacyFields,
} from '../store/legacyListFields';

/** The chat to which a list of messages belongs. */
export interface ListOwner {
  /** The room ID of a group chat, or the user ID of the other person in a direct chat. */
  teamId: number | string;
  chatId: string;
  /**
   * Decides whether the delivery status of an entry counts: in a group chat, `isSeen` and
   * `isDelivered` stay false whatever the status says.
   */
  isGroupChat: boolean;
}

/**
 * Only null and undefined become null. An empty string stays empty, and 0 becomes "0".
 */
const asText = (value: unknown) => (value == null ? null : String(value));
/**
 * Checks for a missing ID before converting, so that it stays null instead of becoming whatever
 * number the conversion yields.
 */
const idOrNull = (value: unknown) => (value == null ? null : toWholeNumber(value));

function quotedOf(reply: unknown): RepliedMessage | null {
  if (!isPayload(reply)) return null;
  const quoted = isPayload(reply.quoted_attachment) ? reply.quoted_attachment : null;
  // `quoted_attachment` wins over `attachment`. With neither, the empty object lets the file
  // fields below be read without a check, and each of them becomes null.
  const file = quoted ?? (isPayload(reply.attachment) ? reply.attachment : {});
  return makeRepliedMessage({
    createdAt: toWholeNumber(reply.created_at),
    message: asText(reply.message),
    userId: idOrNull(reply.user_id),
    userName: asText(reply.user_name),
    ackType: asText(reply.ack_type),
    attachmentId: idOrNull(file.id),
    attachmentName: asText(file.filename),
    attachmentUrl: asText(quoted ? (quoted.url ?? quoted.preview_url2) : file.preview_url),
    contentType: asText(file.content_type),
  });
}

/**
 * Keys the tags by their `mention` text, so if two tags share it, the later one wins. Anything but
 * an array gives an empty object.
 */
function mentionTagsOf(tags: unknown): MentionTags {
  const each = (Array.isArray(tags) ? tags : []).filter(isPayload);
  return Object.fromEntries(
    each.map(({ mention, human_mention: name, id }) => [
      String(mention),
      { mentionUserName: String(mention), mentionName: String(name), id: String(id) },
    ]),
  );
}

function reactionsOf(entry: Payload, configured: readonly ConfiguredReaction[]): Reaction[] {
  const { reaction_data: rows } = entry;
  // An empty `reaction_data` array still counts as present, so the legacy fields, and with them
  // `configured`, are used only when it isn't an array.
  return Array.isArray(rows) ? nonEmptyReactions(rows) : reactionsFromLegacyFields(entry, configured);
}

export function legacyMessageRecord(
  entry: Payload,
  { teamId, chatId, isGroupChat }: ListOwner,
  configured: readonly ConfiguredReaction[] = [],
): Message {
  const { ack_type: ackType, msg_delivery_status: status, message_sub_type: subType } = entry;
  const message = asText(entry.message) ?? '';
  // The `id` comes from the list owner's `teamId` and the creation time, while the record's own
  // `teamId` is read from the entry and can be null. "Seen" implies delivered, so in a direct chat
  // it sets both flags.
  return createMessageRecord({
    id: toMessageId(teamId, toWholeNumber(entry.created_at)),
    chatId,
    isGroupChat,
    message,
    serverId: idOrNull(entry.id),
    userId: idOrNull(entry.user_id),
    teamId: idOrNull(entry.teamId),
    createdAt: toWholeNumber(entry.created_at),
    isOmbrel: isOmbrelLink(message),
    msgType: asText(entry.message_type),
    msgSubType: asText(subType),
    isSystemMsg: isSystemSubType(subType),
    deliveredAt: asText(entry.msg_delivery_on),
    isSeen: !isGroupChat && status === 'Seen',
    isDelivered: !isGroupChat && (status === 'Seen' || status === 'Delivered'),
    isImportant: ackType === 'T',
    isReadReceipt: ackType === 'R' || ackType === 'D',
    markAsAcked: parseWireFlag(entry.is_acked),
    msgAckAt: ackTimeOrNull(asText(entry.msg_ack_at)),
    attachment: parseMessageAttachment(entry.attachment),
    reactions: reactionsOf(entry, configured),
    workflowParticipantsCount: numberOrNull(entry.workflow_participants_count),
    isEdited: Boolean(entry.is_edited),
    repliedMsg: quotedOf(entry.reply),
    mentionTags: mentionTagsOf(entry.mention_tags),
  });
}

/** Reads a person from a message or a list of users, both in the server's older format. Null without a user ID. */
export function legacyPerson(entry: Payload): PersonFields | null {
  const { user_id: id, user_name: name, user_image: image, has_default_photo: hasDefault } = entry;
  if (id == null) return null;
  const photo = image == null ? null : String(image).replace('sub_type=thumbnail_preview', 'sub_type=thumbnail');
  // The field may hold one value or an array: 3 and [3, 5] both give 3, and an empty array gives
  // undefined, which leaves out the presence fields below.
  const presence = [entry.presence_option_id].flat()[0];
  const onlineState = toOnlineState(numberOrNull(presence));
  // Unknown fields are left out rather than set to null, so spreading this result over a known
  // person keeps the old values. `has_default_photo` is used only without an image, because
  // otherwise the photo itself decides.
  return {
    id: toWholeNumber(id),
    lastActiveAt: toWholeNumber(entry.active_at),
    ...(name != null && { name: String(name) }),
    ...(photo !== null && { photo, hasDefaultImage: isDefaultPhoto(photo) }),
    ...(photo === null && hasDefault != null && { hasDefaultImage: Boolean(hasDefault) }),
    ...(presence != null && {
      presenceId: toWholeNumber(presence),
      onlineState,
      isDnd: onlineState === '0_ONLINE_BUSY',
    }),
  };
}
