import type { Chat } from '../../server/chatAdapters/records';

type Mute = Partial<Pick<Chat, 'isMuted' | 'muteEndTime'>>;

export function isChatMuted(chat: Mute | null | undefined, now = Date.now()): boolean {
  if (!chat) return false;
  const { isMuted, muteEndTime } = chat;
  const end = typeof muteEndTime === 'number' ? muteEndTime : Date.parse(muteEndTime ?? '');
  if (Number.isNaN(end)) return isMuted === true;
  return end > now;
}

/** Muted, and nothing in the chat is meant for the person, which a mute doesn't silence. */
export const isSilenced = ({ isMuted, hasImportantMessages, hasSelfMention, hasReplyToMe }: Chat): boolean =>
  isMuted && !(hasImportantMessages || hasSelfMention || hasReplyToMe);

/** Whether messages wait to be confirmed: the chat counts as unread then, even when all of it was seen. */
export const hasAckableMessages = (
  chat: Pick<Chat, 'hasImportantMessages' | 'hasReadReceiptMessages'> | null | undefined,
): boolean => Boolean(chat?.hasImportantMessages || chat?.hasReadReceiptMessages);

/** Whether the chat counts for the number on the icon, muted or not. */
export const countsOnIcon = (chat: Chat | undefined): boolean => Number(chat?.unreadCount) > 0;

/** Whether the list counts a chat as unread. Its number of unread messages says nothing: they may have been confirmed. */
export function isChatListUnread(chat: Chat | undefined, hideMuted: boolean): boolean {
  return chat?.isFullAckReceived === false && !(hideMuted && isSilenced(chat));
}

/** What the list hides while it shows unread chats alone. */
export const isRead = (chat: Chat): boolean => chat.isFullAckReceived && !hasAckableMessages(chat);

/** Whether there is something in the chat that can be marked as read. */
export const chatHasUnread = (chat: Chat | undefined): boolean =>
  chat !== undefined && (chat.isUnread || chat.unreadCount > 0 || hasAckableMessages(chat));
