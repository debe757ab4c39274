import { draftDigest } from './draftDigests';

const MOST_OUTDATED = 5;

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
  /** Digests of bodies that were changed or cleared here since, while the server may still have them, or yet get them. */
  outdated?: readonly string[];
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

export function noteOutdated(room: RoomDraft, bodies: readonly (string | undefined)[]): void {
  const digests = bodies.flatMap((body) => (body ? draftDigest(body) : []));
  room.outdated = [...new Set([...(room.outdated ?? []), ...digests])].slice(-MOST_OUTDATED);
}

/** What the next run has to know so that no draft comes back that its writer has changed or cleared. */
export function outdatedDrafts(roomId: number, isCleared: boolean): readonly string[] {
  const { saved, sending, outdated } = roomDraft(roomId);
  const room: RoomDraft = { edits: 0, outdated };
  if (isCleared) noteOutdated(room, [saved, sending]);
  return room.outdated ?? [];
}

export function forgetRoomDrafts(): void {
  for (const { timer } of rooms.values()) clearTimeout(timer);
  rooms.clear();
}
