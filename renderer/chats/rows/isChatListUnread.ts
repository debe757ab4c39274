import type { Chat } from '../../server/chatAdapters/records';

/** Muted, and nothing in the chat is meant for the person, which a mute doesn't silence. */
export const isSilenced = ({ isMuted, hasImportantMessages, hasSelfMention, hasReplyToMe }: Chat): boolean =>
  isMuted && !(hasImportantMessages || hasSelfMention || hasReplyToMe);

/** Whether the list counts a chat as unread. Its number of unread messages says nothing: they may have been confirmed. */
export function isChatListUnread(chat: Chat | undefined, hideMuted: boolean): boolean {
  return chat?.isFullAckReceived === false && !(hideMuted && isSilenced(chat));
}
