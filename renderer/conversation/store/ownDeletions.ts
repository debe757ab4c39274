import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Message } from '../../server/chatAdapters/records';

/**
 * Messages that the person has deleted here. That one is gone is heard twice, by the answer and by an event: whoever comes
 * first takes it from here, so that nothing counts it twice.
 */

type Id = string | number | null | undefined;

const deleted = new Map<string, Message | null>();
atSessionEnd(() => deleted.clear());

const addressOf = (roomId: Id, serverId: Id) => messageAddress({ teamId: roomId, serverId }) ?? '';

/** Null for a reply that stands in its thread alone. */
export const noteOwnDeletion = (roomId: Id, serverId: Id, message: Message | null): void =>
  void deleted.set(addressOf(roomId, serverId), message);

export const isBeingDeleted = (roomId: Id, serverId: Id): boolean => deleted.has(addressOf(roomId, serverId));

/** Nothing when the message was not deleted here, or its end has been told already. */
export function takeOwnDeletion(roomId: Id, serverId: Id): Message | null | undefined {
  const message = deleted.get(addressOf(roomId, serverId));
  deleted.delete(addressOf(roomId, serverId));
  return message;
}
