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
 * True when the chat is muted, and nothing in it is more important than the mute: no mention of the user, reply to them
 * or important message.
 */
export const isSilenced = ({ isMuted, hasImportantMessages, hasSelfMention, hasReplyToMe }: Chat): boolean =>
  isMuted && !(hasImportantMessages || hasSelfMention || hasReplyToMe);

/**
 * True when the user still has to confirm messages. The chat then counts as unread, even if they have seen everything.
 */
export const hasAckableMessages = (
  chat: Pick<Chat, 'hasImportantMessages' | 'hasReadReceiptMessages'> | null | undefined,
): boolean => Boolean(chat?.hasImportantMessages || chat?.hasReadReceiptMessages);

/** True when the chat counts for the number on the app icon. Muted chats count too. */
export const countsOnIcon = (chat: Chat | undefined): boolean => Number(chat?.unreadCount) > 0;

/**
 * True when the list shows the chat as unread. If `hideMuted` is true, a muted chat is unread only if it has a mention,
 * reply or important message for the user.
 */
export function isChatListUnread(chat: Chat | undefined, hideMuted: boolean): boolean {
  return chat?.isFullAckReceived === false && !(hideMuted && isSilenced(chat));
}

/** True for chats that the list hides while it shows only unread ones. */
export const isRead = (chat: Chat): boolean => chat.isFullAckReceived && !hasAckableMessages(chat);

/** True when the chat has something that can be marked as read. */
export const chatHasUnread = (chat: Chat | undefined): boolean =>
  chat !== undefined && (chat.isUnread || chat.unreadCount > 0 || hasAckableMessages(chat));
