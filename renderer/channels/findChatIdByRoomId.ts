/*
 * Looks up a chat by its room's id and returns the chat's own id, or null.
 */
import { findChatByRoomId } from '../chats/store/findChatByRoomId';
import type { RootState } from '../foundation/store/store';

export const findChatIdByRoomId = (state: Pick<RootState, 'chats'>, roomId: number | string): string | null =>
  findChatByRoomId(state, roomId)?.id ?? null;
