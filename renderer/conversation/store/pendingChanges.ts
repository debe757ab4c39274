import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Message } from '../../server/chatAdapters/records';

/**
 * Shows the user's changes to a message before the server has accepted them. Until then, the changes are applied again
 * to each version that the server sends, because it may still contain the old values.
 */

type Id = string | number | null | undefined;
type Fields = Partial<Message>;

/**
 * Returns the fields that a change sets, given the server's version of the message. Applying a change twice must have
 * the same result as applying it once.
 */
export type ApplyChange = (serverFields: Fields) => Fields;

interface Changed {
  /** The server's latest version of the message. */
  serverFields: Fields;
  /** The changes that the server hasn't confirmed yet, oldest first. */
  changes: ApplyChange[];
  updateCount: number;
}

const changed = new Map<string, Changed>();
atSessionEnd(() => changed.clear());

const changedOf = (roomId: Id, serverId: Id) => changed.get(messageAddress({ teamId: roomId, serverId }) ?? '');

function pendingFields({ serverFields, changes }: Changed): Fields {
  let fields: Fields = {};
  for (const apply of changes) fields = { ...fields, ...apply({ ...serverFields, ...fields }) };
  return fields;
}

/** Returns the server's fields with the user's unconfirmed changes applied. */
export function withPending<ServerFields extends object>(
  roomId: Id,
  serverId: Id,
  serverFields: ServerFields,
): ServerFields {
  const message = changedOf(roomId, serverId);
  if (!message) return serverFields;
  message.serverFields = { ...message.serverFields, ...serverFields };
  message.updateCount += 1;
  return { ...serverFields, ...pendingFields(message) };
}

/** Records a change by the user, and returns the fields to show. `known` is the message before the change. */
export function beginChange(roomId: Id, serverId: Id, known: object, apply: ApplyChange): Fields {
  const message = changedOf(roomId, serverId) ?? { serverFields: { ...known }, changes: [], updateCount: 0 };
  message.changes.push(apply);
  changed.set(messageAddress({ teamId: roomId, serverId }) ?? '', message);
  return pendingFields(message);
}

/** Returns how often the server has sent the message while the user's changes to it were unconfirmed. */
export const updatesDuringChange = (roomId: Id, serverId: Id): number => changedOf(roomId, serverId)?.updateCount ?? 0;

/**
 * Called when the server has responded to a change by the user. Set `isTaken` if the server's version of the message
 * now includes the change. Returns the fields to show, and the server's version.
 */
export function endChange(
  roomId: Id,
  serverId: Id,
  apply: ApplyChange,
  isTaken: boolean,
): { shown: Fields; serverFields: Fields } {
  const message = changedOf(roomId, serverId);
  if (!message) return { shown: {}, serverFields: {} };
  const fields = apply(message.serverFields);
  if (isTaken) message.serverFields = { ...message.serverFields, ...fields };
  message.changes = message.changes.filter((other) => other !== apply);
  if (message.changes.length === 0) changed.delete(messageAddress({ teamId: roomId, serverId }) ?? '');
  const now: Fields = { ...message.serverFields, ...pendingFields(message) };
  // If the message wasn't loaded when the user changed it, its old values are unknown. Restoring them would empty the
  // message if it has been loaded in the meantime.
  const isWhole = 'id' in message.serverFields;
  const names = (Object.keys(fields) as (keyof Message)[]).filter((name) => isWhole || name in now);
  return { shown: Object.fromEntries(names.map((name) => [name, now[name]])), serverFields: message.serverFields };
}
