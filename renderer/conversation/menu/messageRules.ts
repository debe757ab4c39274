import { positiveIdOrNull } from '../../foundation/messageText/channelMentions';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import type { MessageActionContext } from '../row/messageActionContext';
import { messageCopyText } from './messageCopyText';

export function canCopyMessage(message: Message | null | undefined, { bodyHidden }: { bodyHidden: boolean }): boolean {
  if (!message || message.isSystemMsg || bodyHidden) return false;
  const isFileNotice = message.msgType === 'S' && message.msgSubType === 'UFO';
  return !isFileNotice && messageCopyText(message) !== '';
}

/** True when the user may delete the message. The server can delete only messages that have been sent. */
export function canDeleteMessage(
  { serverId }: Pick<Message, 'serverId'>,
  chat: Partial<Pick<Chat, 'canDeleteOtherMessage' | 'canDeleteSelfMessage'>>,
  isOwn: boolean,
): boolean {
  return Boolean(serverId && (chat.canDeleteOtherMessage || (isOwn && chat.canDeleteSelfMessage)));
}

/**
 * Returns the ID of the message that began a discussion: the one to which `msg` replies, or `msg` itself if it has
 * replies. Null when there is no discussion.
 */
export function replyTargetId({
  msg,
  isThreadParent,
}: Pick<MessageActionContext, 'msg' | 'isThreadParent'>): number | null {
  const hasReplies = isThreadParent || (msg.thread?.replyCount ?? 0) > 0;
  return positiveIdOrNull(msg.repliedMsg?.id) ?? (hasReplies ? positiveIdOrNull(msg.serverId) : null);
}

export const canSummarizeFromMessage = (scene: MessageActionContext): boolean =>
  scene.hasSummaries && replyTargetId(scene) !== null;

/** Returns the thread of a message for questions to the AI. Null in groups and direct chats, which have no threads. */
export const askAiThreadRootId = (scene: MessageActionContext): number | null =>
  isChannelChat(scene.chat) ? replyTargetId(scene) : null;
