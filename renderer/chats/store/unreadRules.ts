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
 * True when the chat is muted and contains nothing that must be shown despite this: no mention of the user, reply to
 * them or important message.
 */
export const isSilenced = ({ isMuted, hasImportantMessages, hasSelfMention, hasReplyToMe }: Chat): boolean =>
  isMuted && !(hasImportantMessages || hasSelfMention || hasReplyToMe);

/** True when the user still has to confirm a message. The chat counts as unread until then. */
export const hasAckableMessages = (
  chat: Pick<Chat, 'hasImportantMessages' | 'hasReadReceiptMessages'> | null | undefined,
): boolean => Boolean(chat?.hasImportantMessages || chat?.hasReadReceiptMessages);

/** True for chats that are counted on the app icon: all with unread messages, even muted ones. */
export const countsOnIcon = (chat: Chat | undefined): boolean => Number(chat?.unreadCount) > 0;

/**
 * True when the chat list shows the chat as unread. With `hideMuted`, a muted chat counts as unread only if it contains
 * a mention of the user, a reply to them or an important message.
 */
export function isChatListUnread(chat: Chat | undefined, hideMuted: boolean): boolean {
  return chat?.isFullAckReceived === false && !(hideMuted && isSilenced(chat));
}

/** True for chats that are hidden while the chat list shows only unread ones. */
export const isRead = (chat: Chat): boolean => chat.isFullAckReceived && !hasAckableMessages(chat);

/** True when the chat has something that can be marked as read. */
export const chatHasUnread = (chat: Chat | undefined): boolean =>
  chat !== undefined && (chat.isUnread || chat.unreadCount > 0 || hasAckableMessages(chat));
