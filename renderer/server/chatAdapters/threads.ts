/*
 * Converts the server's thread data into the summaries, messages, previews and cards that the
 * interface uses, and works out a thread's summary after a new reply. Readers take unknown input
 * and return null when an ID or another required part is missing. `toThreadCard` combines the
 * others: it reads the first message with `toThreadMessage` and the latest replies with
 * `toThreadReplyPreview`. Nothing is stored here, and `applyThreadReply` returns a new object
 * instead of changing the one it gets.
 */
import { splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import { toChannelLook } from './channelLook';
import { photoUrlOrNull } from './photoUrl';
import type {
  Message,
  ParentThreadLine,
  Replier,
  ThreadCard,
  ThreadMessage,
  ThreadReplyPreview,
  ThreadSummary,
} from './records';
import { type MessageContext, toMessage } from './toMessage';
import { toReplier, toThreadSummary } from './toThreadSummary';
import {
  eachOf,
  filledTextOrNull,
  flag,
  isPayload,
  messageBody,
  millisOrNull,
  textOrEmpty,
  toWholeNumber,
  unwrap,
  wholeNumberOrNull,
} from './valueRules';

export { toReplier, toThreadSummary };

/**
 * One shared object that stands in for a missing summary. Its `repliers` array can end up in
 * results, so callers must not change that array in place.
 */
const NO_REPLIES: ThreadSummary = { replyCount: 0, lastReplyAt: null, repliers: [], following: false };

/** Reads the updated thread summary that comes with a new or deleted reply. Null for other messages. */
export function toParentThreadLine(reply: unknown): ParentThreadLine | null {
  // Only the exact value true marks a thread reply. Other messages carry no summary to update.
  if (!isPayload(reply) || reply.in_thread !== true) return null;
  const rootServerId = toWholeNumber(reply.parent_message_id);
  // The event about the last deleted reply has no summary, only the number of replies.
  const summary = toThreadSummary(reply.parent_thread) ?? (reply.parent_replies_count === 0 ? NO_REPLIES : null);
  // Without the first message's ID, the summary couldn't be matched to a thread.
  if (!rootServerId || !summary) return null;
  const { replyCount, lastReplyAt, repliers } = summary;
  return { rootServerId, replyCount: Math.max(replyCount, 0), lastReplyAt, repliers };
}

/**
 * What is known about a reply that has just arrived. Each field is optional, and
 * `applyThreadReply` has a fallback for each one.
 */
interface ThreadReply {
  parentRepliesCount?: number | null;
  author?: Replier | null;
  createdAt?: number | null;
  isSelf?: boolean;
}

/**
 * Adds one reply to a summary. For example, take 2 replies, a last reply at 100 and the repliers
 * Ana and Ben. A reply by Ben at 90 without `parentRepliesCount` gives 3 replies, still 100 as the
 * last time, and Ben before Ana. A positive `parentRepliesCount` replaces the calculated number,
 * so an event that repeats a known reply doesn't raise it.
 */
export function applyThreadReply(summary: ThreadSummary | null | undefined, reply: ThreadReply = {}): ThreadSummary {
  const { replyCount, lastReplyAt, repliers, following } = summary ?? NO_REPLIES;
  const { parentRepliesCount, author, createdAt, isSelf } = reply;
  // `Math.max` keeps a late-arriving older reply from moving the time back. If neither time is
  // known, it gives 0, and `||` then restores the earlier value, such as null. The author is
  // removed from the old list before being put in front, so nobody appears twice.
  return {
    replyCount: parentRepliesCount && parentRepliesCount > 0 ? parentRepliesCount : replyCount + 1,
    lastReplyAt: Math.max(lastReplyAt ?? 0, createdAt ?? 0) || lastReplyAt,
    repliers: author ? [author, ...repliers.filter(({ id }) => id !== author.id)] : repliers,
    following: following || isSelf === true,
  };
}

/** Fields that `toThreadMessage` copies only if the message has them. */
const FILLED_FIELDS = [
  'mentionChannels',
  'bodyWithGroups',
  'aiAffordances',
  'linkPreview',
  'saved',
  'pinned',
  'permalink',
  'transcript',
  'poll',
  'forwardedFrom',
  'sharedRecordTag',
  'isBodyOmitted',
] as const satisfies readonly (keyof Message & keyof ThreadMessage)[];

/** Returns the fields that the thread panel and the pinned panel use. Null when the message has no `id` yet. */
export function toThreadMessage(payload: unknown, context?: MessageContext): ThreadMessage | null {
  // The full conversion runs first and the result is then narrowed, so the rules for reading a
  // message stay in `toMessage` alone.
  const message = toMessage(payload, context);
  if (!message?.id) return null;
  // These keys are always present. `mentionTags` becomes an empty object if it is an array or
  // missing, so readers can look up keys without a check. `clientUuid` is read from the raw
  // payload, not from the converted message.
  const record: ThreadMessage = {
    id: message.id,
    serverId: message.serverId,
    userId: message.userId,
    userName: message.userName ?? null,
    userImage: message.userImage ?? null,
    message: message.message,
    mentionTags: Array.isArray(message.mentionTags) ? {} : (message.mentionTags ?? {}),
    createdAt: message.createdAt,
    isEdited: message.isEdited,
    isSystemMsg: message.isSystemMsg,
    msgType: message.msgType,
    msgSubType: message.msgSubType,
    attachment: message.attachment,
    attachments: message.attachments,
    threadOnly: message.threadOnly,
    clientUuid: filledTextOrNull(unwrap(payload, 'message')?.client_uuid),
    isAiAuthor: message.isAiAuthor === true,
    reactions: message.reactions,
  };
  const filled: Record<string, unknown> = {};
  for (const name of FILLED_FIELDS) {
    // The test is against null and undefined only, so false, 0 and an empty string are still
    // copied.
    if (message[name] != null) filled[name] = message[name];
  }
  // Kept out of the list above because false must be left out too, and the loop would copy it.
  if (message.bodyMasked) filled.bodyMasked = true;
  return Object.assign(record, filled);
}

export function toThreadReplyPreview(value: unknown): ThreadReplyPreview | null {
  if (!isPayload(value) || value.id == null) return null;
  const bodyMasked = flag(value.body_masked);
  // A masked body is replaced before the split, so neither its text nor its mentions reach the
  // preview.
  const { body, mentionTags } = splitMentionTags(bodyMasked ? '' : messageBody(value.body));
  return {
    serverId: toWholeNumber(value.id),
    userId: wholeNumberOrNull(value.user_id),
    userName: textOrEmpty(value.user_name),
    userImage: photoUrlOrNull(value.user_avatar_url, value.user_avatar_updated_at),
    message: body,
    mentionTags,
    bodyMasked,
    hasAttachments: flag(value.has_attachments),
    isSystemMsg: flag(value.is_system),
    isAiAuthor: flag(value.author_is_ai),
    createdAt: millisOrNull(value.created_at),
  };
}

/** Reads an entry of the list of followed threads. */
export function toThreadCard(value: unknown): ThreadCard | null {
  if (!isPayload(value) || !isPayload(value.root) || value.root.id == null) return null;
  // A missing room doesn't reject the entry. The empty object lets the fields below fall back to
  // their defaults.
  const room = isPayload(value.room) ? value.room : {};
  // The first message's own `room_id` is used if the room has no ID.
  const roomId = toWholeNumber(room.id ?? value.root.room_id);
  // An ID of 0 means that no room is known. The message isn't converted then, and the whole entry
  // is dropped.
  const root = roomId ? toThreadMessage(value.root, { teamId: roomId, isGroupChat: true }) : null;
  if (!root) return null;
  return {
    rootServerId: toWholeNumber(value.root.id),
    roomId,
    roomName: textOrEmpty(room.name),
    roomIsPublic: flag(room.is_public),
    roomLook: toChannelLook(room.avatar),
    root,
    replyCount: toWholeNumber(value.reply_count),
    unread: toWholeNumber(value.unread),
    lastReplyAt: millisOrNull(value.last_reply_at),
    repliers: eachOf(value.repliers, toReplier),
    latestReplies: eachOf(value.latest_replies, toThreadReplyPreview),
  };
}
