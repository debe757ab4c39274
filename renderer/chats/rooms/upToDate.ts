import { isReadUntold } from '../../conversation/reading/roomReadState';
import type { Asked } from '../../foundation/session/ChangeLog';
import type { Chat } from '../../server/chatAdapters/records';
import { readChatOverlay } from '../store/chatOverlay';
import { serverIdOfKey } from '../store/messageKeys';
import { unreadFields } from '../store/unreadState';

export const newestOf = (chat: Partial<Chat> | undefined): number => serverIdOfKey(chat?.lastMsgId) ?? 0;

/** A chat as the server told of it, with what has changed since it was asked. `stored` is what the page knows of it. */
export function upToDate(told: Chat, stored: Chat | undefined, asked: Asked): Chat {
  const newer = readChatOverlay(told.id, asked);
  const chat = { ...told, ...newer };
  if (newer?.unreadCount !== undefined && stored && newestOf(stored) < newestOf(chat)) {
    // The count leaves out a message that came since it was taken. The event that brings it counts it, and only then.
    const { lastMsgId, lastMsgPreview, lastMsgCreatedAt } = stored;
    return { ...chat, lastMsgId, lastMsgPreview, lastMsgCreatedAt };
  }
  return isReadUntold(chat) ? { ...chat, ...unreadFields(0) } : chat;
}
