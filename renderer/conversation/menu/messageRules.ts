import { positiveIdOrNull } from '../../foundation/messageText/channelMentions';
import type { Chat, Message } from '../../server/chatAdapters/records';
import type { MessageScene } from '../row/messageScene';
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
export function answeredMessageId({
  msg,
  isThreadParent,
}: Pick<MessageScene, 'msg' | 'isThreadParent'>): number | null {
  const isAnswered = isThreadParent || (msg.thread?.replyCount ?? 0) > 0;
  return positiveIdOrNull(msg.repliedMsg?.id) ?? (isAnswered ? positiveIdOrNull(msg.serverId) : null);
}
