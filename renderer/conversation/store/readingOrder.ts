import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { atSessionEnd } from '../../foundation/session/sessionLife';

/**
 * Responses and push events can overtake each other. While messages are being loaded, this module finds out which is
 * newer. Each request gets the next value of a counter when it is sent, and so does each change when it happens.
 */

type Id = string | number | null | undefined;

let count = 0;
const running = new Set<number>();
/** The value of `count` when an event or the user last changed a message. Keyed by message. */
const changes = new Map<string, number>();
/** The number of the latest request whose response contained the message. Keyed by message. */
const readings = new Map<string, number>();
/** The value of `count` when events may have been lost. Keyed by room. The key `ALL_ROOMS` stands for every room. */
const losses = new Map<string, number>();

function forget(): void {
  running.clear();
  for (const each of [changes, readings, losses]) each.clear();
}
atSessionEnd(forget);

export function beginReading(): number {
  count += 1;
  running.add(count);
  return count;
}

export function endReading(reading: number): void {
  running.delete(reading);
  if (running.size === 0) forget();
}

/**
 * Stores a value of `count` for a message or room. Does nothing while no request is running, because there is no
 * response to compare it with.
 */
function note(times: Map<string, number>, key: string | null, time = ++count): void {
  if (key !== null && running.size > 0) times.set(key, Math.max(time, times.get(key) ?? 0));
}

const ALL_ROOMS = '';

export const noteChange = (teamId: Id, serverId: Id): void => note(changes, messageAddress({ teamId, serverId }));
export const noteReading = (teamId: Id, serverId: Id, reading: number): void =>
  note(readings, messageAddress({ teamId, serverId }), reading);
export const noteLostEvents = (roomId?: Id): void => note(losses, String(roomId ?? ALL_ROOMS));

const isSince = (times: Map<string, number>, key: string | null, reading: number) =>
  (times.get(key ?? '') ?? 0) > reading;

export const hasChangedSince = (teamId: Id, serverId: Id, reading: number): boolean =>
  isSince(changes, messageAddress({ teamId, serverId }), reading);
export const isReadAnew = (teamId: Id, serverId: Id, reading: number): boolean =>
  isSince(readings, messageAddress({ teamId, serverId }), reading);
export const hasLostEventsSince = (roomId: Id, reading: number): boolean =>
  isSince(losses, String(roomId), reading) || isSince(losses, ALL_ROOMS, reading);
