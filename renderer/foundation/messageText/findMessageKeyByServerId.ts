import type { RootState } from '../store/store';

type Id = string | number | null | undefined;
type Messages = Pick<RootState, 'messages'>;

/** Returns a key made of the room's ID and the server's ID of the message. Null until the message has been sent. */
export function messageAddress(message: { teamId?: Id; serverId?: Id } | null | undefined): string | null {
  return message?.serverId == null ? null : `${message.teamId ?? ''}_${message.serverId}`;
}

/** Returns the key of a message in the store. Also finds messages that are stored without a room. */
export function findStoredMessageKey({ messages }: Messages, roomId: Id, serverId: Id): string | null {
  const { keysByAddress } = messages;
  const keys =
    keysByAddress.get(messageAddress({ teamId: roomId, serverId })) ?? keysByAddress.get(messageAddress({ serverId }));
  return keys?.[0] ?? null;
}

/**
 * Returns a message's key from the chat's `messageIds`, or null. Keys contain the server's ID, so this works even if
 * the message itself is no longer stored.
 */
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
