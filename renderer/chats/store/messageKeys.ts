import type { RootState } from '../../foundation/store/store';
import { findChatByRoomId } from './findChatByRoomId';

type Id = string | number | null | undefined;

/**
 * Returns the ID that a message has on the server. Null when its key contains none, for example because the message has
 * not been sent yet.
 */
export const serverIdOfKey = (key: string | null | undefined): number | null => Number(key?.split('_')[2]) || null;

/** Returns the first key that is equal to `id`, or that begins with `id` and an underscore. */
export function findLoadedMessageKey(keys: readonly string[] | null | undefined, id: Id): string | null {
  if (!keys || id === null || id === undefined || id === '') return null;
  const text = String(id);
  return keys.find((key) => key === text || key.startsWith(`${text}_`)) ?? null;
}

/** Returns the key of the loaded message that was sent in the room at this time. */
export function findMessageKeyByRoomAndTime(state: RootState, roomId: Id, createdAt: Id): string | null {
  if (createdAt === null || createdAt === undefined || createdAt === '') return null;
  const start = `${roomId}_${createdAt}_`;
  return findChatByRoomId(state, roomId)?.messageIds.find((key) => key.startsWith(start)) ?? null;
}
