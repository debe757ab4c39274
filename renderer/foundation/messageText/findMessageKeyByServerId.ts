import type { RootState } from '../store/store';

type Id = string | number | null | undefined;
type Messages = Pick<RootState, 'messages'>;

/** How the messages store indexes what the server knows of a message; null for one that it doesn't know yet. */
export function messageAddress(message: { teamId?: Id; serverId?: Id } | null | undefined): string | null {
  return message?.serverId == null ? null : `${message.teamId ?? ''}_${message.serverId}`;
}

/** The key of a stored message. Records without a room of their own are found too. */
export function findStoredMessageKey({ messages }: Messages, roomId: Id, serverId: Id): string | null {
  const { keysByAddress } = messages;
  const keys =
    keysByAddress.get(messageAddress({ teamId: roomId, serverId })) ?? keysByAddress.get(messageAddress({ serverId }));
  return keys?.[0] ?? null;
}

/** The key of a message that a chat has loaded. A key tells the server's id also when its record is gone. */
export function findMessageKeyByServerId(
  state: Messages & Pick<RootState, 'chats'>,
  chatId: string,
  serverId: Id,
): string | null {
  const chat = state.chats.byId.get(chatId);
  if (!chat || serverId == null || serverId === '') return null;
  const stored = findStoredMessageKey(state, chat.teamId, serverId);
  if (stored && chat.messageIds.includes(stored)) return stored;
  const end = `_${serverId}`;
  return chat.messageIds.find((key) => key.endsWith(end) && key.split('_').length === 3) ?? null;
}
