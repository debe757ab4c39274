import { serverIdOfKey } from '../../chats/store/messageKeys';
import { stopSessionTimer } from '../../foundation/session/sessionLife';
import type { Chat } from '../../server/chatAdapters/records';

/** What the user has read in a room, and what the server knows about it. */
interface ReadRecord {
  /** Until this pause is over, read marks are not repeated automatically. `ms` is its length. */
  pause: { since: number; ms: number };
  /** Number of failed requests since the last successful one. */
  failures: number;
  /** True when the server must still be told that the room was read. */
  dirty: boolean;
  /** Number of running requests that tell the server. */
  telling: number;
  /** The server has marked the room as read up to this message. */
  toldServerId: number | null;
  /** True after a connection loss, because others may have missed the last read mark. It is then sent once more. */
  isUnsure: boolean;
  /** True when the user has opened the room or marked it as read. An earlier mark as unread is then no longer valid. */
  isMeant: boolean;
  /** The newest message when the user last looked at the room. */
  seenServerId: number;
  /**
   * True when the server has reported the user's mark as unread. If it then reports no unread messages, the user has
   * read the room on another device.
   */
  isMarkTold: boolean;
}

/** Keyed by room. `keptReads` clears it when the session ends. */
export const roomReadState = new Map<string, ReadRecord>();

export function recordOf(room: string): ReadRecord {
  const record = roomReadState.get(room) ?? {
    pause: { since: 0, ms: 0 },
    failures: 0,
    dirty: false,
    telling: 0,
    toldServerId: null,
    isUnsure: false,
    isMeant: false,
    seenServerId: 0,
    isMarkTold: false,
  };
  roomReadState.set(room, record);
  return record;
}

/** True when the user has read the whole chat, but the server may not know it yet. */
export function isReadUntold({ teamId, lastMsgId }: Pick<Chat, 'teamId' | 'lastMsgId'>): boolean {
  const record = roomReadState.get(String(teamId));
  const isUntold = record && (record.dirty || record.telling > 0);
  return isUntold === true && (serverIdOfKey(lastMsgId) ?? 0) <= record.seenServerId;
}

/**
 * Called after a connection loss. Others may have missed the last read marks, so each one is sent once more. Rooms that
 * the user has marked as unread stay unread.
 */
export function resetRoomReadState(): void {
  for (const record of roomReadState.values()) Object.assign(record, { isUnsure: true, isMeant: false });
}

/** Returns the name of the queue for requests that change whether a room is read. */
export const readStateOf = (room: string | number) => `read state ${room}`;

/**
 * Names of two timers. The first one waits until the user has stayed in the room for a moment, the second one until the
 * server may get the next request.
 */
export const debounceOf = (room: string) => `read ${room}`;
export const trailingOf = (room: string) => `read later ${room}`;

export function stopReadTimers(room: string): void {
  stopSessionTimer(debounceOf(room));
  stopSessionTimer(trailingOf(room));
}
