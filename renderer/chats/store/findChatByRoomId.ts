import type { RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';

/** Finds the chat of a room through an index, which is fast even with thousands of chats. */
export function findChatByRoomId(
  { chats }: Pick<RootState, 'chats'>,
  roomId: number | string | null | undefined,
): Chat | undefined {
  return chats.byId.get(chats.chatIdsByRoom.get(roomId)?.[0]);
}
