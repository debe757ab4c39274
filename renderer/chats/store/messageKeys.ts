import type { RootState } from '../../foundation/store/store';
import { findChatByRoomId } from './findChatByRoomId';

type Id = string | number | null | undefined;

/** What the server calls the message of a key; null when the key was made before the server had it, or doesn't tell. */
export const serverIdOfKey = (key: string | null | undefined): number | null => Number(key?.split('_')[2]) || null;

/** The first of the keys that equals the text, or goes on after it with further parts. */
export function findLoadedMessageKey(keys: readonly string[] | null | undefined, id: Id): string | null {
  if (!keys || id === null || id === undefined || id === '') return null;
  const text = String(id);
  return keys.find((key) => key === text || key.startsWith(`${text}_`)) ?? null;
}

/** The loaded message that was written in the room at that time. */
export function findMessageKeyByRoomAndTime(state: RootState, roomId: Id, createdAt: Id): string | null {
  if (createdAt === null || createdAt === undefined || createdAt === '') return null;
  const start = `${roomId}_${createdAt}_`;
  return findChatByRoomId(state, roomId)?.messageIds.find((key) => key.startsWith(start)) ?? null;
}
