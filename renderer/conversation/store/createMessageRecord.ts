/*
 * Turns incomplete sets of fields into full records, so that later code finds a value or a fixed
 * default instead of `undefined`. `createMessageRecord` builds a whole message, which `addMessage`
 * puts into its action for the store. `makeRepliedMessage` builds the smaller record of a quoted
 * message, the kind that a message holds in `repliedMsg`. Both return new objects and leave their
 * input unchanged.
 */
import type { Message, RepliedMessage } from '../../server/chatAdapters/records';
import { numberOrNull, wholeNumberOrNull } from '../../server/chatAdapters/valueRules';

/**
 * These fields are taken out of the mapped type below because they need types of their own: `id`
 * stays required, and the other three also accept strings.
 */
type Loose = 'id' | 'createdAt' | 'workflowParticipantsCount' | 'ackEligibleCount';

/**
 * The fields from which a message is created. All except `id` may be missing or null, and `createdAt` and the counts
 * may be strings.
 */
export type MessageFields = Pick<Message, 'id'> & {
  [Field in Exclude<keyof Message, Loose>]?: Message[Field] | null;
} & { [Field in Exclude<Loose, 'id'>]?: string | number | null };

export function createMessageRecord(fields: MessageFields): Message {
  const { mentionChannels } = fields;
  // `??` replaces only null and undefined, while `||` also replaces 0 and empty strings. So
  // `serverId: 0` stays 0, but `chatId: ''` becomes null. `downloadProgress` starts at 0 whatever
  // the caller passes.
  return {
    id: fields.id,
    serverId: fields.serverId ?? null,
    isGroupChat: fields.isGroupChat ?? false,
    chatId: fields.chatId || null,
    userId: fields.userId || null,
    teamId: fields.teamId || null,
    createdAt: wholeNumberOrNull(fields.createdAt),
    message: fields.message || '',
    msgType: fields.msgType || 'U',
    msgSubType: fields.msgSubType || null,
    deliveredAt: fields.deliveredAt || null,
    msgAckAt: fields.msgAckAt || null,
    isSeen: fields.isSeen ?? false,
    isSendFailed: fields.isSendFailed ?? false,
    isImportant: fields.isImportant ?? false,
    isReadReceipt: fields.isReadReceipt ?? false,
    isSystemMsg: fields.isSystemMsg ?? false,
    markAsAcked: fields.markAsAcked ?? false,
    isEdited: fields.isEdited ?? false,
    pinned: fields.pinned ?? false,
    saved: fields.saved ?? false,
    isDeleted: fields.isDeleted ?? false,
    bodyMasked: fields.bodyMasked ?? false,
    inThread: fields.inThread ?? false,
    threadOnly: fields.threadOnly ?? false,
    isOmbrel: fields.isOmbrel ?? false,
    isDelivered: fields.isDelivered ?? null,
    systemKind: fields.systemKind ?? null,
    lastAckAt: fields.lastAckAt ?? null,
    repliedMsg: fields.repliedMsg ?? null,
    clientUuid: fields.clientUuid ?? null,
    messageStatus: fields.messageStatus ?? null,
    pinnedAt: fields.pinnedAt ?? null,
    pinnedBy: fields.pinnedBy ?? null,
    permalink: fields.permalink ?? null,
    linkPreview: fields.linkPreview ?? null,
    card: fields.card ?? null,
    driveFile: fields.driveFile ?? null,
    thread: fields.thread ?? null,
    attachment: fields.attachment || {},
    attachments: fields.attachments || [],
    reactions: fields.reactions || [],
    workflowParticipantsCount: numberOrNull(fields.workflowParticipantsCount) ?? 0,
    ackEligibleCount: numberOrNull(fields.ackEligibleCount) ?? 0,
    downloadProgress: 0,
    mentionTags: fields.mentionTags || null,
    bodyWithGroups: fields.bodyWithGroups ?? null,
    ...(Array.isArray(mentionChannels) && { mentionChannels }),
  };
}

/**
 * The attachment of a quote is given as four flat fields, which `makeRepliedMessage` joins into
 * one object.
 */
interface QuotedFields extends Partial<Omit<RepliedMessage, 'attachment' | 'isDeleted' | 'createdAt'>> {
  createdAt?: number | null;
  attachmentId?: number | null;
  attachmentName?: string | null;
  attachmentUrl?: string | null;
  contentType?: string | null;
}

/** Returns the message that a reply quotes. Null if the time of that message is missing. */
export function makeRepliedMessage(fields: QuotedFields): RepliedMessage | null {
  const { createdAt, attachmentId } = fields;
  // A time of 0 counts as missing too.
  if (!createdAt) return null;
  // `attachmentId` alone decides whether there is an attachment. Without it, the name, URL and
  // content type are dropped. With ID 3 and nothing else, these three become empty strings.
  return {
    id: fields.id ?? null,
    createdAt,
    message: fields.message ?? null,
    userId: fields.userId ?? null,
    userName: fields.userName ?? null,
    ackType: fields.ackType ?? null,
    attachment: attachmentId
      ? {
          id: attachmentId,
          name: fields.attachmentName ?? '',
          previewUrl: fields.attachmentUrl ?? '',
          contentType: fields.contentType ?? '',
        }
      : null,
  };
}
