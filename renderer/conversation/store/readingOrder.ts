import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { atSessionEnd } from '../../foundation/session/sessionLife';

/**
 * Answers and events overtake each other. While anything is being read, this tells which of them knows more of a message:
 * each reading has the number that the count stood at when it was asked for.
 */

type Id = string | number | null | undefined;

let count = 0;
const running = new Set<number>();
/** When a message was last changed, by an event or by the person. */
const changes = new Map<string, number>();
/** The latest reading that has told of a message. */
const readings = new Map<string, number>();
/** When events about a room may have been lost; without a room, about all. */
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

/** Nothing has to be remembered while no answer is under way. */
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
