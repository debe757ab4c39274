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

/** Returns the server ID of the newest message that this client knows of. The message itself may not be loaded. */
export function newestKnown(state: RootState, roomId: Room): number {
  const chat = findChatByRoomId(state, roomId);
  return Math.max(chat ? newestServerId(chat) : 0, newestLoadedServerId(state, roomId) ?? 0);
}

/** True when the chat's newest messages are loaded, as far as this client knows. */
export const hasNewest = (state: RootState, chat: Chat): boolean =>
  !chat.isDirty && !chat.isBottomScroll && !isOvertaken(chat, { serverId: newestLoadedServerId(state, chat.teamId) });
