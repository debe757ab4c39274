import { serverIdOfKey } from '../../chats/store/messageKeys';
import type { RootState } from '../../foundation/store/store';
import type { Chat, Message } from '../../server/chatAdapters/records';

/** Returns the server ID of the newest message in the chat. 0 while that message is still being sent. */
export const newestServerId = ({ lastMsgId }: Chat): number => serverIdOfKey(lastMsgId) ?? 0;

/** True when a newer message of the chat has already arrived. Responses and events can arrive out of order. */
export const isOvertaken = (chat: Chat, { serverId }: Pick<Message, 'serverId'>): boolean =>
  (serverId ?? 0) < newestServerId(chat);

/** True when the unread count from the server already includes the message. */
export const isCountedIn = (chat: Chat, { serverId }: Message): boolean =>
  serverId !== null && serverId <= newestServerId(chat);

/**
 * Returns the keys of the chat's messages in display order, including the given message. An old message is left out if
 * others may be missing between it and the loaded ones.
 */
export function keysWith({ messages }: RootState, chat: Chat, { id, serverId }: Message): string[] {
  const { messageIds, isTopScroll, looseFrom = Number.POSITIVE_INFINITY } = chat;
  const others = messageIds.at(-1) === id ? messageIds.slice(0, -1) : messageIds.filter((key) => key !== id);
  const ownId = serverId ?? Number.POSITIVE_INFINITY;
  const idOf = (key: string) => messages.byId.get(key)?.serverId ?? 0;
  const previous = others.findLastIndex((key) => idOf(key) > 0 && idOf(key) < ownId);
  const oldest = previous < 0 ? idOf(others.find(idOf) ?? '') : 0;
  if (isTopScroll && oldest > 0 && oldest < looseFrom) return others;
  // New messages appear below failed ones, but above those that are still being sent.
  const isLater = (key: string) => idOf(key) > ownId || messages.byId.get(key)?.messageStatus === 'sending';
  const next = others.findIndex((key, place) => place > previous && isLater(key));
  return others.toSpliced(next < 0 ? others.length : next, 0, id);
}
