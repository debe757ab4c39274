/*
 * Converts server payloads into the rows for mentions, pinned messages, saved messages, reminders
 * and unread messages. Each exported row converter accepts an unknown value and returns null when
 * it can't be read as an object or has no ID, so callers must drop the nulls. The preview text of
 * all lists except the mentions goes through textOf, which falls back to the content of a
 * forwarded message. Saved messages and reminders keep their row when the message itself is gone,
 * and mark it as unavailable. The converters share no state and can run in any order.
 */
import { mentionTagsToText } from '../../foundation/messageText/mentionMarkup';
import { toForwardedFrom, wordsOf } from './messageTags';
import { photoUrlOrNull } from './photoUrl';
import type { MentionRow, PinnedItem, ReminderRow, RoomKind, SavedRow, UnreadRow } from './records';
import { roomKindOf } from './roomKinds';
import { toThreadMessage } from './threads';
import { toPersonRef } from './toCard';
import type { MessageContext } from './toMessage';
import {
  countOrNull,
  exactFlag,
  fileNameOf,
  flag,
  isPayload,
  messageBody,
  millisOrNull,
  type Payload,
  payloadOrEmpty,
  textOrEmpty,
  toMillis,
  toWholeNumber,
  unwrap,
} from './valueRules';

const kindOf = (roomType: unknown): RoomKind | null => (typeof roomType === 'string' ? roomKindOf(roomType) : null);

/**
 * An empty body still wins over message, because only null or undefined falls through. wordsOf
 * then replaces empty text with the forwarded note or quote. Mention tags are converted last, so
 * that this also covers the text taken from the forwarded message.
 */
const textOf = ({ body, message, forwarded_from: source }: Payload): string =>
  mentionTagsToText(wordsOf({ message: messageBody(body ?? message), forwardedFrom: toForwardedFrom(source) })).trim();

/**
 * Returns the text of a message on one line. The language of a code block is removed, because without the line break
 * behind it, it would look like the first word of the code.
 */
export const messageOneLineText = (message: Payload): string =>
  textOf(message)
    .replace(/```[a-z]+\r?\n/gi, '```')
    .replace(/\s+/g, ' ');

export function toMentionRow(value: unknown): MentionRow | null {
  if (!isPayload(value) || value.id == null) return null;
  // Only a positive ID counts as a thread root. A root of 0 becomes null in the row below.
  const threadRootId = toWholeNumber(value.thread_root_id);
  // A missing room_accessible counts as accessible, but only if there is a room_id. With room_id
  // null, the row is inaccessible whatever the flag says.
  return {
    id: toWholeNumber(value.id),
    messageId: toWholeNumber(value.message_id),
    roomId: toWholeNumber(value.room_id),
    roomAccessible: value.room_accessible !== false && value.room_id != null,
    senderId: countOrNull(value.sender_id),
    senderName: textOrEmpty(value.sender_name),
    senderAvatarUrl: photoUrlOrNull(value.sender_avatar_url, value.sender_avatar_updated_at),
    text: mentionTagsToText(textOrEmpty(value.body_excerpt)),
    createdAt: toMillis(value.created_at),
    roomName: textOrEmpty(value.room_name),
    roomKind: kindOf(value.room_type),
    unread: exactFlag(value.unread),
    threadRootId: threadRootId > 0 ? threadRootId : null,
    threadOnly: exactFlag(value.thread_only),
  };
}

/**
 * Returns the fields that the lists of pinned messages, saved messages and reminders show. All of them are empty when
 * the server no longer sends the message.
 */
function excerptOf(message: Payload | null) {
  // With a null message, the optional chaining passes undefined to the helpers, so the callers can
  // spread the result without a check of their own.
  return {
    authorName: textOrEmpty(message?.user_name),
    authorPhoto: photoUrlOrNull(message?.user_avatar_url, message?.user_avatar_updated_at),
    text: message ? messageOneLineText(message) : '',
    hasAttachments: Array.isArray(message?.attachments) && message.attachments.length > 0,
  };
}

export function toPinnedItem(message: unknown, context: MessageContext = {}): PinnedItem | null {
  if (!isPayload(message) || message.id == null) return null;
  const threadMessage = toThreadMessage(message, context);
  // A pinned item needs the server's ID, so a message that converts without one is dropped.
  if (!threadMessage?.serverId) return null;
  const { text, hasAttachments } = excerptOf(message);
  // The room comes from the message, and from context.teamId only if the message has none. The
  // author isn't copied from excerptOf, because the row carries the whole converted message.
  return {
    serverId: threadMessage.serverId,
    roomId: toWholeNumber(message.room_id ?? context.teamId),
    message: threadMessage,
    text,
    hasAttachments,
    pinnedAt: millisOrNull(message.pinned_at),
    pinnedBy: toPersonRef(message.pinned_by),
  };
}

export function toSavedRow(value: unknown): SavedRow | null {
  if (!isPayload(value) || value.id == null) return null;
  // Anything other than an object becomes null here. That one value both empties the excerpt and
  // sets available to false.
  const message = isPayload(value.message) ? value.message : null;
  const room = isPayload(value.room) ? value.room : {};
  // The row's own message_id comes first, then the ID inside the message. In the same way, a room
  // without an ID falls back to the message's room_id, so the row can still name its room by ID.
  return {
    id: toWholeNumber(value.id),
    messageId: toWholeNumber(value.message_id ?? message?.id),
    savedAt: millisOrNull(value.saved_at),
    available: value.available !== false && message !== null,
    roomId: countOrNull(room.id ?? message?.room_id),
    roomName: textOrEmpty(room.name),
    roomKind: kindOf(room.room_type),
    ...excerptOf(message),
  };
}

export function toReminderRow(value: unknown): ReminderRow | null {
  if (!isPayload(value) || value.id == null) return null;
  const message = isPayload(value.message) ? value.message : null;
  // The IDs of the reminder itself come first, and those of the message only fill gaps. A reminder
  // whose message is gone therefore keeps its IDs and time, with available set to false.
  return {
    id: toWholeNumber(value.id),
    remindAt: millisOrNull(value.remind_at),
    roomId: countOrNull(value.room_id ?? message?.room_id),
    messageId: countOrNull(value.message_id ?? message?.id),
    available: value.available !== false && message !== null,
    ...excerptOf(message),
  };
}

/**
 * Returns a row for the list of unread messages. Null for system messages, deleted messages and replies that appear
 * only in a thread.
 */
export function toUnreadRow(payload: unknown): UnreadRow | null {
  const message = unwrap(payload, 'message');
  // The optional chaining also covers a payload in which unwrap finds no message. thread_only
  // hides the message only if it is exactly true, so a missing value keeps it in the list.
  if (message?.id == null || flag(message.is_system) || message.thread_only === true) return null;
  // An empty deleted_at means the same as null: the message still exists.
  if (message.deleted_at != null && message.deleted_at !== '') return null;
  const files = Array.isArray(message.attachments) ? message.attachments : [];
  // The names use || so that an empty user_name falls through to sender_name, while the sender's
  // ID falls through only on null or undefined. The text comes from textOf, so inner line breaks
  // stay. attachmentName is the first name that isn't empty: '' and 'a.pdf' give 'a.pdf'.
  return {
    messageId: toWholeNumber(message.id),
    senderId: countOrNull(message.user_id ?? message.sender_id),
    senderName: textOrEmpty(message.user_name) || textOrEmpty(message.sender_name),
    senderAvatarUrl: photoUrlOrNull(message.user_avatar_url || message.avatar_url, message.user_avatar_updated_at),
    text: textOf(message),
    attachmentName: files.map((file) => fileNameOf(payloadOrEmpty(file))).find(Boolean) ?? '',
    createdAt: toMillis(message.created_at),
  };
}
