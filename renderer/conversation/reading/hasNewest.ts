import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { RootState } from '../../foundation/store/store';
import { isOvertaken, newestServerId } from '../../realtime/messages/messageOrder';
import type { Chat } from '../../server/chatAdapters/records';

export type Room = string | number | null | undefined;

export function newestLoadedServerId(state: RootState, roomId: Room): number | null {
  const keys = findChatByRoomId(state, roomId)?.messageIds ?? [];
  const newest = keys.findLast((key) => typeof state.messages.byId.get(key)?.serverId === 'number');
  return state.messages.byId.get(newest)?.serverId ?? null;
}

/** The newest message that the page has heard of, loaded or not. */
export function newestKnown(state: RootState, roomId: Room): number {
  const chat = findChatByRoomId(state, roomId);
  return Math.max(chat ? newestServerId(chat) : 0, newestLoadedServerId(state, roomId) ?? 0);
}

/** The chat's newest messages are loaded, and none that the page has heard of is missing. */
export const hasNewest = (state: RootState, chat: Chat): boolean =>
  !chat.isDirty && !chat.isBottomScroll && !isOvertaken(chat, { serverId: newestLoadedServerId(state, chat.teamId) });
