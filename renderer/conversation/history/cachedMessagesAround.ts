import { loadCachedChat } from '../../foundation/database/cacheChanges';
import { iDBConnection } from '../../foundation/database/iDBConnection';
import { log } from '../../foundation/log/log';
import type { Message } from '../../server/chatAdapters/records';

/** Number of cached messages that are shown on each side of the message to which the user jumps. */
const AROUND = 20;

/** Returns the cached messages around the message with this key. Empty when that message isn't cached. */
export async function cachedMessagesAround(chatId: string, key: string): Promise<Message[]> {
  try {
    const kept = (await loadCachedChat(await iDBConnection(), chatId))?.messages ?? [];
    const time = Number(key.split('_')[1]);
    const at = kept.findIndex(({ createdAt }) => Number(createdAt) === time);
    return at < 0 ? [] : (kept.slice(Math.max(at - AROUND, 0), at + AROUND + 1) as unknown as Message[]);
  } catch (failure) {
    log.error('[chats Actions]: getMessagesAroundFromCache ', failure);
    return [];
  }
}
