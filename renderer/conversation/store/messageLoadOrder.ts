import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { atSessionEnd } from '../../foundation/session/sessionLife';

/**
 * Finds out whether a message has changed since it was requested, because push events can overtake responses. For this,
 * requests and changes are numbered in the order in which they happen.
 */

type Id = string | number | null | undefined;

let count = 0;
const running = new Set<number>();
/** Sequence number of the latest change to each message. Keyed by room and server ID. */
const changes = new Map<string, number>();
/** Sequence number of the latest request whose response contained the message. Keyed by room and server ID. */
const loads = new Map<string, number>();
/**
 * Sequence number of the latest possible loss of push events. Keyed by room ID, or by `ALL_ROOMS` if every room is
 * affected.
 */
const losses = new Map<string, number>();

function forget(): void {
  running.clear();
  for (const each of [changes, loads, losses]) each.clear();
}
atSessionEnd(forget);

export function beginMessageLoad(): number {
  count += 1;
  running.add(count);
  return count;
}

export function endMessageLoad(loadNumber: number): void {
  running.delete(loadNumber);
  if (running.size === 0) forget();
}

/**
 * Saves the sequence number of an event. Does nothing when no request is running, because no response can then be
 * outdated.
 */
function note(times: Map<string, number>, key: string | null, time = ++count): void {
  if (key !== null && running.size > 0) times.set(key, Math.max(time, times.get(key) ?? 0));
}

const ALL_ROOMS = '';

export const recordChange = (teamId: Id, serverId: Id): void => note(changes, messageAddress({ teamId, serverId }));
export const recordMessageLoad = (teamId: Id, serverId: Id, loadNumber: number): void =>
  note(loads, messageAddress({ teamId, serverId }), loadNumber);
export const recordLostEvents = (roomId?: Id): void => note(losses, String(roomId ?? ALL_ROOMS));

const isSince = (times: Map<string, number>, key: string | null, loadNumber: number) =>
  (times.get(key ?? '') ?? 0) > loadNumber;

export const hasChangedSince = (teamId: Id, serverId: Id, loadNumber: number): boolean =>
  isSince(changes, messageAddress({ teamId, serverId }), loadNumber);
export const isMessageReloadedSince = (teamId: Id, serverId: Id, loadNumber: number): boolean =>
  isSince(loads, messageAddress({ teamId, serverId }), loadNumber);
export const hasLostEventsSince = (roomId: Id, loadNumber: number): boolean =>
  isSince(losses, String(roomId), loadNumber) || isSince(losses, ALL_ROOMS, loadNumber);
