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
export type Lay = (told: Fields) => Fields;

interface Changed {
  /** The server's latest version of the message. */
  told: Fields;
  /** The changes that the server hasn't confirmed yet, oldest first. */
  changes: Lay[];
  tellings: number;
}

const changed = new Map<string, Changed>();
atSessionEnd(() => changed.clear());

const changedOf = (roomId: Id, serverId: Id) => changed.get(messageAddress({ teamId: roomId, serverId }) ?? '');

function laidFields({ told, changes }: Changed): Fields {
  let laid: Fields = {};
  for (const lay of changes) laid = { ...laid, ...lay({ ...told, ...laid }) };
  return laid;
}

/** Returns the server's fields with the user's unconfirmed changes applied. */
export function withPending<Told extends object>(roomId: Id, serverId: Id, told: Told): Told {
  const message = changedOf(roomId, serverId);
  if (!message) return told;
  message.told = { ...message.told, ...told };
  message.tellings += 1;
  return { ...told, ...laidFields(message) };
}

/** Records a change by the user, and returns the fields to show. `known` is the message before the change. */
export function beginChange(roomId: Id, serverId: Id, known: object, lay: Lay): Fields {
  const message = changedOf(roomId, serverId) ?? { told: { ...known }, changes: [], tellings: 0 };
  message.changes.push(lay);
  changed.set(messageAddress({ teamId: roomId, serverId }) ?? '', message);
  return laidFields(message);
}

/** Returns how often the server has sent the message while the user's changes to it were unconfirmed. */
export const tellingsOf = (roomId: Id, serverId: Id): number => changedOf(roomId, serverId)?.tellings ?? 0;

/**
 * Called when the server has responded to a change by the user. Set `isTaken` if the server's version of the message
 * now includes the change. Returns the fields to show, and the server's version.
 */
export function endChange(roomId: Id, serverId: Id, lay: Lay, isTaken: boolean): { shown: Fields; told: Fields } {
  const message = changedOf(roomId, serverId);
  if (!message) return { shown: {}, told: {} };
  const fields = lay(message.told);
  if (isTaken) message.told = { ...message.told, ...fields };
  message.changes = message.changes.filter((other) => other !== lay);
  if (message.changes.length === 0) changed.delete(messageAddress({ teamId: roomId, serverId }) ?? '');
  const now: Fields = { ...message.told, ...laidFields(message) };
  const names = Object.keys(fields) as (keyof Message)[];
  return { shown: Object.fromEntries(names.map((name) => [name, now[name]])), told: message.told };
}
