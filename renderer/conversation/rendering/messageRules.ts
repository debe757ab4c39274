/*
 * Pure checks that decide what can be done with a message, plus two guards for values of unknown
 * type. They read only their arguments, so the caller must pass in permissions, ownership and
 * whether the body is hidden.
 */
import type { Chat, Message } from '../../server/chatAdapters/records';
import { messageCopyText } from '../row/parts/messageCopyText';

type ReplyLink = Pick<Message, 'repliedMsg' | 'serverId'>;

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
  // The right to delete other people's messages is enough for any sent message. The right to
  // delete one's own counts only if `isOwn` is true.
  return Boolean(serverId && (chat.canDeleteOtherMessage || (isOwn && chat.canDeleteSelfMessage)));
}

/** The message that began the thread in which a message stands. */
export const replyTargetId = ({ repliedMsg, serverId }: ReplyLink, isThreadParent: boolean): number | null =>
  repliedMsg?.id ?? (isThreadParent ? serverId : null);

/**
 * Accepts numbers and numeric strings: "42" gives 42, while "", "4.5", 0 and -3 give null.
 */
export function positiveIdOrNull(value: unknown): number | null {
  const id = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof id === 'number' && Number.isInteger(id) && id > 0 ? id : null;
}

export function isNamedPerson(value: unknown): value is { name: string } {
  const name = (value as { name?: unknown } | null | undefined)?.name;
  return typeof name === 'string' && name.trim() !== '';
}
