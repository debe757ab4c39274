import { isReadUntold } from '../../conversation/reading/roomReadState';
import type { Asked } from '../../foundation/session/ChangeLog';
import type { Chat } from '../../server/chatAdapters/records';
import { readChatOverlay } from '../store/chatOverlay';
import { serverIdOfKey } from '../store/messageKeys';
import { unreadFields } from '../store/unreadState';

export const newestOf = (chat: Partial<Chat> | undefined): number => serverIdOfKey(chat?.lastMsgId) ?? 0;

/**
 * Returns a chat from the server, with all changes that were made after the request. `stored` is the chat in the store.
 */
export function upToDate(told: Chat, stored: Chat | undefined, asked: Asked): Chat {
  const newer = readChatOverlay(told.id, asked);
  const chat = { ...told, ...newer };
  if (newer?.unreadCount !== undefined && stored && newestOf(stored) < newestOf(chat)) {
    // The stored unread count doesn't include the newest message yet. The event of that message will add and count it,
    // so it is left out here.
    const { lastMsgId, lastMsgPreview, lastMsgCreatedAt } = stored;
    return { ...chat, lastMsgId, lastMsgPreview, lastMsgCreatedAt };
  }
  return isReadUntold(chat) ? { ...chat, ...unreadFields(0) } : chat;
}
