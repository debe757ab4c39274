import { isReadUnreported } from '../../conversation/reading/roomReadState';
import type { RequestNumber } from '../../foundation/session/ChangeLog';
import type { Chat } from '../../server/chatAdapters/records';
import { readChatOverlay } from '../store/chatOverlay';
import { serverIdOfKey } from '../store/messageKeys';
import { unreadFields } from '../store/unreadState';

export const lastMessageServerId = (chat: Partial<Chat> | undefined): number => serverIdOfKey(chat?.lastMsgId) ?? 0;

/**
 * Returns a chat from a server response, but with all values that have changed on this device since the request.
 * `stored` is the same chat in the store.
 */
export function withLocalChanges(told: Chat, stored: Chat | undefined, asked: RequestNumber): Chat {
  const newer = readChatOverlay(told.id, asked);
  const chat = { ...told, ...newer };
  if (newer?.unreadCount !== undefined && stored && lastMessageServerId(stored) < lastMessageServerId(chat)) {
    // Leaves out the new message in the response, because the event about this message will add it and increase the
    // unread count.
    const { lastMsgId, lastMsgPreview, lastMsgCreatedAt } = stored;
    return { ...chat, lastMsgId, lastMsgPreview, lastMsgCreatedAt };
  }
  return isReadUnreported(chat) ? { ...chat, ...unreadFields(0) } : chat;
}
