import type { Chat } from '../../server/chatAdapters/records';

type Marks = Pick<Chat, 'hasImportantMessages' | 'hasSelfMention' | 'hasReplyToMe'>;

/** Something in the chat is meant for the person, which a mute doesn't silence. */
export const concernsPerson = ({ hasImportantMessages, hasSelfMention, hasReplyToMe }: Marks): boolean =>
  hasImportantMessages || hasSelfMention || hasReplyToMe;

/** Whether the list counts a chat as unread. Its number of unread messages says nothing: they may have been confirmed. */
export function isChatListUnread(chat: Chat | undefined, hideMuted: boolean): boolean {
  if (!chat || (hideMuted && chat.isMuted && !concernsPerson(chat))) return false;
  return chat.isFullAckReceived === false;
}
