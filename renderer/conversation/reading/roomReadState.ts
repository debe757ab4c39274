import { serverIdOfKey } from '../../chats/store/messageKeys';
import { stopSessionTimer } from '../../foundation/session/sessionLife';
import type { Chat } from '../../server/chatAdapters/records';

/** How far the person has read a room here, and what the server has heard of that. */
interface ReadRecord {
  /** For so long the server is told of nothing without anybody asking for it at once. */
  pause: { since: number; ms: number };
  /** How often telling it has failed since it last took a read. */
  failures: number;
  /** The server is still to be told of a read. */
  dirty: boolean;
  /** How many requests are telling it. */
  telling: number;
  /** Up to this message the server has the room for read. */
  toldServerId: number | null;
  /** The others may not have heard of that: it is told once more. */
  isUnsure: boolean;
  /** The person has opened the room, or marked it read: what was marked unread before is so no more. */
  isMeant: boolean;
  /** The newest message when the person last had the room before their eyes. */
  seenServerId: number;
  /** The server has told of the person's mark: when it then counts nothing unread, they have read the room elsewhere. */
  isMarkTold: boolean;
}

/** By room. The end of the session clears it (`keptReads`). */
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

/** The person has read the chat up to this message, and the server may not know it yet. */
export function isReadUntold({ teamId, lastMsgId }: Pick<Chat, 'teamId' | 'lastMsgId'>): boolean {
  const record = roomReadState.get(String(teamId));
  const isUntold = record && (record.dirty || record.telling > 0);
  return isUntold === true && (serverIdOfKey(lastMsgId) ?? 0) <= record.seenServerId;
}

/**
 * After a lost connection nobody can be sure that the others have heard of a read: each room is told of once more. What the
 * person has marked unread stays so.
 */
export function resetRoomReadState(): void {
  for (const record of roomReadState.values()) Object.assign(record, { isUnsure: true, isMeant: false });
}

/** Names what the server is told of how far the room is read. */
export const readStateOf = (room: string | number) => `read state ${room}`;

/** The timers of a read that waits: for the person to stay a moment, and for the server's next turn. */
export const debounceOf = (room: string) => `read ${room}`;
export const trailingOf = (room: string) => `read later ${room}`;

export function stopReadTimers(room: string): void {
  stopSessionTimer(debounceOf(room));
  stopSessionTimer(trailingOf(room));
}
