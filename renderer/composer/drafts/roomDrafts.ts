import { draftDigest } from './draftDigests';

/** A body that waits to be saved. */
export interface DraftChange {
  chatId: string;
  /** In mention markup; empty when the person cleared the composer. */
  body: string;
  mentionUserIds: number[];
  text: string;
  account: string | null;
}

/** How a room's draft stands between the composer and the server. */
export interface RoomDraft {
  /** What the server is known to have; empty when it has none. */
  saved?: string;
  /** The latest change, until it is sent. */
  pending?: DraftChange;
  timer?: ReturnType<typeof setTimeout>;
  /** The body that is being saved. */
  sending?: string;
  /** The last save didn't come through: the composer has something newer than the server. */
  hasFailed?: boolean;
  /** Somebody else put text into the composer, which has not been saved. */
  isHandedOff?: boolean;
  /** How often the composer was changed. */
  edits: number;
  /** Digests of what an earlier page had cleared here, and may not have come to clear on the server. */
  clearedBefore?: readonly string[];
}

const rooms = new Map<number, RoomDraft>();

export function roomDraft(roomId: number): RoomDraft {
  const room = rooms.get(roomId) ?? { edits: 0 };
  rooms.set(roomId, room);
  return room;
}

/** Whether nothing is on its way to the server. */
export const isIdle = ({ pending, timer, sending }: RoomDraft): boolean =>
  !pending && timer === undefined && sending === undefined;

/** Digests of what the server may still have of a room although its composer is empty. */
export function leftOnServer(roomId: number): readonly string[] {
  const { saved, sending, clearedBefore = [] } = roomDraft(roomId);
  return [...[saved, sending].flatMap((body) => (body ? draftDigest(body) : [])), ...clearedBefore];
}

export function forgetRoomDrafts(): void {
  for (const { timer } of rooms.values()) clearTimeout(timer);
  rooms.clear();
}
