import { positiveId } from '../../foundation/messageText/channelMentions';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { messageCopyText } from './messageCopyText';

export function canCopyMessage(message: Message | null | undefined, { bodyHidden }: { bodyHidden: boolean }): boolean {
  if (!message || message.isSystemMsg || bodyHidden) return false;
  const isFileNotice = message.msgType === 'S' && message.msgSubType === 'UFO';
  return !isFileNotice && messageCopyText(message) !== '';
}

/** A message that isn't sent yet can't be deleted on the server. */
export function canDeleteMessage(
  { serverId }: Pick<Message, 'serverId'>,
  chat: Partial<Pick<Chat, 'canDeleteOtherMessage' | 'canDeleteSelfMessage'>>,
  isOwn: boolean,
): boolean {
  return Boolean(serverId && (chat.canDeleteOtherMessage || (isOwn && chat.canDeleteSelfMessage)));
}

/** The message at the head of what belongs together: the one that this answers, or itself once others answer it. */
export const answeredMessageId = ({ repliedMsg, thread, serverId }: Message): number | null =>
  positiveId(repliedMsg?.id) ?? (thread && thread.replyCount > 0 ? positiveId(serverId) : null);
