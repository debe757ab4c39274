import type { RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';

/** The chat of a room, at the same cost with ten chats and with thousands. */
export function findChatByRoomId(
  { chats }: Pick<RootState, 'chats'>,
  roomId: number | string | null | undefined,
): Chat | undefined {
  return chats.byId.get(chats.chatIdsByRoom.get(roomId)?.[0]);
}
