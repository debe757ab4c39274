import type { RootState } from '../../foundation/store/store';
import { findChatByRoomId } from './findChatByRoomId';

type Id = string | number | null | undefined;

/** Returns the server's ID of a message. Null for a message that has not been sent yet. */
export const serverIdOfKey = (key: string | null | undefined): number | null => Number(key?.split('_')[2]) || null;

/** Returns the first key that is equal to `id`, or that begins with `id` and an underscore. */
export function findLoadedMessageKey(keys: readonly string[] | null | undefined, id: Id): string | null {
  if (!keys || id === null || id === undefined || id === '') return null;
  const text = String(id);
  return keys.find((key) => key === text || key.startsWith(`${text}_`)) ?? null;
}

/** Null when the message isn't loaded. */
export function findMessageKeyByRoomAndTime(state: RootState, roomId: Id, createdAt: Id): string | null {
  if (createdAt === null || createdAt === undefined || createdAt === '') return null;
  const start = `${roomId}_${createdAt}_`;
  return findChatByRoomId(state, roomId)?.messageIds.find((key) => key.startsWith(start)) ?? null;
}
