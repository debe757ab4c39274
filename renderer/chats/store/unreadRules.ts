import type { Chat } from '../../server/chatAdapters/records';

type Mute = Partial<Pick<Chat, 'isMuted' | 'muteEndTime'>>;

export function isChatMuted(chat: Mute | null | undefined, now = Date.now()): boolean {
  if (!chat) return false;
  const { isMuted, muteEndTime } = chat;
  const end = typeof muteEndTime === 'number' ? muteEndTime : Date.parse(muteEndTime ?? '');
  if (Number.isNaN(end)) return isMuted === true;
  return end > now;
}

/**
 * True when the chat is muted and has no mention, reply or important message for the user. A mute doesn't silence
 * those.
 */
export const isSilenced = ({ isMuted, hasImportantMessages, hasSelfMention, hasReplyToMe }: Chat): boolean =>
  isMuted && !(hasImportantMessages || hasSelfMention || hasReplyToMe);

/** True when messages wait to be confirmed. The chat then counts as unread, even if all its messages were seen. */
export const hasAckableMessages = (
  chat: Pick<Chat, 'hasImportantMessages' | 'hasReadReceiptMessages'> | null | undefined,
): boolean => Boolean(chat?.hasImportantMessages || chat?.hasReadReceiptMessages);

/** True when the chat counts for the number on the app icon. Muted chats count too. */
export const countsOnIcon = (chat: Chat | undefined): boolean => Number(chat?.unreadCount) > 0;

/**
 * True when the list shows the chat as unread. This doesn't depend on `unreadCount`, because the messages may have been
 * confirmed.
 */
export function isChatListUnread(chat: Chat | undefined, hideMuted: boolean): boolean {
  return chat?.isFullAckReceived === false && !(hideMuted && isSilenced(chat));
}

/** True for chats that the list hides while it shows only unread ones. */
export const isRead = (chat: Chat): boolean => chat.isFullAckReceived && !hasAckableMessages(chat);

/** True when the chat has something that can be marked as read. */
export const chatHasUnread = (chat: Chat | undefined): boolean =>
  chat !== undefined && (chat.isUnread || chat.unreadCount > 0 || hasAckableMessages(chat));
