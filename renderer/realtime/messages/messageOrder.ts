import { serverIdOfKey } from '../../chats/store/messageKeys';
import type { RootState } from '../../foundation/store/store';
import type { Chat, Message } from '../../server/chatAdapters/records';

/** The server's id of the newest message that the chat knows of; 0 when that message is on its way there. */
export const newestServerId = ({ lastMsgId }: Chat): number => serverIdOfKey(lastMsgId) ?? 0;

/** Whether the chat knows of a newer message. Answers and events overtake each other. */
export const isOvertaken = (chat: Chat, { serverId }: Pick<Message, 'serverId'>): boolean =>
  (serverId ?? 0) < newestServerId(chat);

/** Whether what the server last told of the chat includes the message. */
export const isCountedIn = (chat: Chat, { serverId }: Message): boolean =>
  serverId !== null && serverId <= newestServerId(chat);

/**
 * The chat's keys with the message in its place, which is the order in which the messages are shown. Above all that is loaded
 * it has none while others may be missing between: it comes with them.
 */
export function keysWith({ messages }: RootState, chat: Chat, { id, serverId }: Message): string[] {
  const { messageIds, isTopScroll, looseFrom = Number.POSITIVE_INFINITY } = chat;
  const others = messageIds.at(-1) === id ? messageIds.slice(0, -1) : messageIds.filter((key) => key !== id);
  const ownId = serverId ?? Number.POSITIVE_INFINITY;
  const idOf = (key: string) => messages.byId.get(key)?.serverId ?? 0;
  const previous = others.findLastIndex((key) => idOf(key) > 0 && idOf(key) < ownId);
  const oldest = previous < 0 ? idOf(others.find(idOf) ?? '') : 0;
  if (isTopScroll && oldest > 0 && oldest < looseFrom) return others;
  // What is still being sent comes last; what could not be sent stands anywhere.
  const isLater = (key: string) => idOf(key) > ownId || messages.byId.get(key)?.messageStatus === 'sending';
  const next = others.findIndex((key, place) => place > previous && isLater(key));
  return others.toSpliced(next < 0 ? others.length : next, 0, id);
}
