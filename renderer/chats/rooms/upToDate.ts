import { isReadUntold } from '../../conversation/reading/roomReadState';
import type { Asked } from '../../foundation/session/ChangeLog';
import type { Chat } from '../../server/chatAdapters/records';
import { readChatOverlay } from '../store/chatOverlay';
import { serverIdOfKey } from '../store/messageKeys';
import { unreadFields } from '../store/unreadState';

export const newestOf = (chat: Partial<Chat> | undefined): number => serverIdOfKey(chat?.lastMsgId) ?? 0;

/**
 * Combines a chat from the server with the changes made since it was requested. `stored` is the chat as the page has
 * it.
 */
export function upToDate(told: Chat, stored: Chat | undefined, asked: Asked): Chat {
  const newer = readChatOverlay(told.id, asked);
  const chat = { ...told, ...newer };
  if (newer?.unreadCount !== undefined && stored && newestOf(stored) < newestOf(chat)) {
    // The unread count was changed here before the newest message arrived. That message is left out, because its event
    // will add and count it.
    const { lastMsgId, lastMsgPreview, lastMsgCreatedAt } = stored;
    return { ...chat, lastMsgId, lastMsgPreview, lastMsgCreatedAt };
  }
  return isReadUntold(chat) ? { ...chat, ...unreadFields(0) } : chat;
}
