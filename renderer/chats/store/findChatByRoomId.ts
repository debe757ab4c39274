/*
 * Finds a chat by its room ID through the room index, without searching all chats.
 */
import type { RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';

export function findChatByRoomId(
  { chats }: Pick<RootState, 'chats'>,
  roomId: number | string | null | undefined,
): Chat | undefined {
  // If several chats share the room, the first indexed one is returned.
  return chats.byId.get(chats.chatIdsByRoom.get(roomId)?.[0]);
}
