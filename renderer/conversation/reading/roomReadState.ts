import { serverIdOfKey } from '../../chats/store/messageKeys';
import { stopSessionTimer } from '../../foundation/session/sessionLife';
import type { Chat } from '../../server/chatAdapters/records';

/** What the user has read in a room, and how much of it the server knows. */
interface ReadRecord {
  /**
   * Pause between two reports to the server while the user keeps reading the room. It lasts `ms` milliseconds from
   * `since`.
   */
  pause: { since: number; ms: number };
  /** Number of failed requests since the last successful one. */
  failures: number;
  /** True when the room must still be reported as read. Reset when the report is sent or queued. */
  dirty: boolean;
  /** Number of requests that report the room as read, including those that still wait in the queue. */
  telling: number;
  /** ID of the newest message that the server has marked as read. Null when unknown. */
  reportedServerId: number | null;
  /**
   * True after a connection loss, in which new messages may have been missed. So the server is asked for them before
   * the room is marked as read again.
   */
  isUnsure: boolean;
  /** True when the user has opened the room or marked it as read. This overrides an earlier "mark as unread". */
  isMeant: boolean;
  /** ID of the newest message when the user last looked at the room. */
  seenServerId: number;
  /**
   * True when the server knows that the user has marked the room as unread. If it later reports no unread messages, the
   * user has read the room on another device.
   */
  isMarkTold: boolean;
}

/** What the user has read in each room. Keyed by room ID. */
export const roomReadState = new Map<string, ReadRecord>();

export function recordOf(room: string): ReadRecord {
  const record = roomReadState.get(room) ?? {
    pause: { since: 0, ms: 0 },
    failures: 0,
    dirty: false,
    telling: 0,
    reportedServerId: null,
    isUnsure: false,
    isMeant: false,
    seenServerId: 0,
    isMarkTold: false,
  };
  roomReadState.set(room, record);
  return record;
}

/** True when the user has read the whole chat, but the server may not know it yet. */
export function isReadUnreported({ teamId, lastMsgId }: Pick<Chat, 'teamId' | 'lastMsgId'>): boolean {
  const record = roomReadState.get(String(teamId));
  const isUntold = record && (record.dirty || record.telling > 0);
  return isUntold === true && (serverIdOfKey(lastMsgId) ?? 0) <= record.seenServerId;
}

/**
 * Called after a connection loss, in which new messages may have been missed. The server is then asked for them before
 * a room is marked as read.
 */
export function resetRoomReadState(): void {
  for (const record of roomReadState.values()) Object.assign(record, { isUnsure: true, isMeant: false });
}

/** Returns the name of the queue for requests that mark a room as read or unread. They are sent one after the other. */
export const readStateOf = (room: string | number) => `read state ${room}`;

/**
 * These functions return the names of two timers. The first timer waits for further calls of `markRoomReadAsync`. The
 * second one waits until the next request to the server is allowed.
 */
export const debounceTimerName = (room: string) => `read ${room}`;
export const trailingTimerName = (room: string) => `read later ${room}`;

export function stopReadTimers(room: string): void {
  stopSessionTimer(debounceTimerName(room));
  stopSessionTimer(trailingTimerName(room));
}
