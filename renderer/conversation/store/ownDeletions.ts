import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Message } from '../../server/chatAdapters/records';

/**
 * Messages that the user has deleted in this window. The server reports each deletion twice, in the response and in a
 * push event. The first report removes the message from `deleted`, so that the deletion isn't counted twice.
 */

type Id = string | number | null | undefined;

const deleted = new Map<string, Message | null>();
atSessionEnd(() => deleted.clear());

const addressOf = (roomId: Id, serverId: Id) => messageAddress({ teamId: roomId, serverId }) ?? '';

/**
 * Records a deletion by the user. `message` is null when it isn't loaded, for example for a reply that is shown only in
 * its thread.
 */
export const recordOwnDeletion = (roomId: Id, serverId: Id, message: Message | null): void =>
  void deleted.set(addressOf(roomId, serverId), message);

export const isBeingDeleted = (roomId: Id, serverId: Id): boolean => deleted.has(addressOf(roomId, serverId));

/**
 * Returns the message that the user has deleted in this window, or null if it wasn't loaded. Undefined when it was
 * deleted elsewhere, or when this function was already called for it.
 */
export function takeOwnDeletion(roomId: Id, serverId: Id): Message | null | undefined {
  const message = deleted.get(addressOf(roomId, serverId));
  deleted.delete(addressOf(roomId, serverId));
  return message;
}
