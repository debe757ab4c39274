import { log } from '../log/log';

export const toChatId = (id: string | number, isGroup: boolean): string => `${isGroup ? 'G' : 'P'}${id}`;
export const toMessageId = (chatId: string | number, messageId: string | number): string => `${chatId}_${messageId}`;

interface Dated {
  lastMsgCreatedAt?: number | null;
}

/**
 * Sorts chats by their latest message, the newest first, and leaves out chats that are missing in `byId`. If the first
 * chat is missing, returns `ids` unchanged.
 */
export function sortChats(ids: string[], byId: Readonly<Record<string, Dated | undefined>>): string[] {
  try {
    if (ids.length < 2 || !byId[ids[0] as string]) return ids;
    const timeOf = (id: string) => byId[id]?.lastMsgCreatedAt ?? 0;
    return ids.filter((id) => byId[id]).sort((a, b) => timeOf(b) - timeOf(a));
  } catch (error) {
    log.error('sortChats: utils', error);
    return ids;
  }
}
