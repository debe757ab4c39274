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

/** The chat's keys with the message in its place, which is the order in which the messages are shown. */
export function keysWith({ messages }: RootState, { messageIds }: Chat, { id, serverId }: Message): string[] {
  const others = messageIds.at(-1) === id ? messageIds.slice(0, -1) : messageIds.filter((key) => key !== id);
  // What is still being sent comes last.
  const isLater = (key: string | undefined) => {
    const other = messages.byId.get(key);
    return other?.serverId ? other.serverId > (serverId ?? 0) : other?.messageStatus === 'sending';
  };
  let place = others.length;
  while (place > 0 && isLater(others[place - 1])) place -= 1;
  return others.toSpliced(place, 0, id);
}
