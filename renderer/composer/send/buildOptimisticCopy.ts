/*
 * Turns the arguments of a send into the record that stands in for the message in its chat. The
 * record carries the client UUID and an ID derived from it, so later steps can find it by either.
 * Nothing is dispatched or stored here.
 */
import { createMessageRecord, makeRepliedMessage } from '../../conversation/store/createMessageRecord';
import { isOmbrelLink } from '../../conversation/store/legacyListFields';
import { toStoredText } from '../../foundation/messageText/htmlEntities';
import { bodyWithGroups, splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { Attachment, Message } from '../../server/chatAdapters/records';
import type { SendArguments } from './SendArguments';

/** Identifies a message until the server has given it an ID. */
export interface SendIdentity {
  clientUuid: string;
  createdAt: number;
}

/**
 * An empty UUID gives the bare prefix, which rememberLastMessage compares with the start of an ID,
 * so the prefix must stay in front.
 */
export const optimisticIdOf = (clientUuid: string): string => `pending_${clientUuid}`;

/** Creates the message that the chat shows until the server has confirmed it. */
export function buildOptimisticCopy(
  args: SendArguments,
  { clientUuid, createdAt }: SendIdentity,
  attachments: Attachment[] = [],
): Message {
  const { fromUserId, chatId, teamId, isGroupChat = false, message = '', repliedMsg, msgSubType, ackType } = args;
  const written = toStoredText(message);
  const { body, mentionTags } = splitMentionTags(written);
  // parentMessageId wins over the ID in the quote. "42" becomes 42, while a missing ID or one like
  // "pending_a" gives NaN and so null.
  const quotedId = Number(args.parentMessageId ?? repliedMsg?.id) || null;
  return createMessageRecord({
    id: optimisticIdOf(clientUuid),
    clientUuid,
    userId: fromUserId,
    chatId,
    teamId,
    isGroupChat,
    message: body,
    mentionTags,
    bodyWithGroups: bodyWithGroups(written),
    msgSubType,
    isImportant: ackType === 'T',
    isReadReceipt: ackType === 'R',
    isOmbrel: isOmbrelLink(message),
    createdAt,
    repliedMsg: repliedMsg ? makeRepliedMessage({ ...repliedMsg, id: quotedId }) : null,
    messageStatus: 'sending',
    ...(attachments.length > 0 && { attachment: attachments[0], attachments }),
  });
}
