import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Message } from '../../server/chatAdapters/records';

/**
 * What the person changes in a message shows at once. Until the server has answered, it is laid over whatever comes in
 * about that message: an event or a page that doesn't know of it yet must not take it back.
 */

type Id = string | number | null | undefined;
type Fields = Partial<Message>;

/** The fields that a change gives to a message as the server tells it. Given to its own outcome, it changes nothing. */
export type Lay = (told: Fields) => Fields;

interface Changed {
  /** The message as the server last told of it. */
  told: Fields;
  /** In the order in which they were made. */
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

/** What shows of a message that the server has told of. */
export function withPending<Told extends object>(roomId: Id, serverId: Id, told: Told): Told {
  const message = changedOf(roomId, serverId);
  if (!message) return told;
  message.told = { ...message.told, ...told };
  message.tellings += 1;
  return { ...told, ...laidFields(message) };
}

/** Gives the fields to show. `known` is the message as it stands. */
export function beginChange(roomId: Id, serverId: Id, known: object, lay: Lay): Fields {
  const message = changedOf(roomId, serverId) ?? { told: { ...known }, changes: [], tellings: 0 };
  message.changes.push(lay);
  changed.set(messageAddress({ teamId: roomId, serverId }) ?? '', message);
  return laidFields(message);
}

/** How often the server has told of the message since its first change that is under way. */
export const tellingsOf = (roomId: Id, serverId: Id): number => changedOf(roomId, serverId)?.tellings ?? 0;

/** The server has answered. Gives the fields to show, and the message as it is known to stand there. */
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
