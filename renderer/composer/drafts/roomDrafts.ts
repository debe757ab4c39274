import { draftDigest } from './draftDigests';

const MOST_OUTDATED = 5;
const MOST_LATE_MS = 600_000;

/** A body that waits to be saved. */
export interface DraftChange {
  chatId: string;
  /** In mention markup; empty when the person cleared the composer. */
  body: string;
  mentionUserIds: number[];
  text: string;
  account: string | null;
}

export interface OutdatedBody {
  digest: string;
  /** Until when the server may get it. What it has or does after that is newer. */
  until: number;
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
  /** Bodies that were changed or cleared here since, while the server may still have them, or yet get them. */
  outdated?: readonly OutdatedBody[];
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

/** A request without an answer may come to the server after those that were sent later. */
const lateBody = (body: string): OutdatedBody => ({ digest: draftDigest(body), until: Date.now() + MOST_LATE_MS });

export function noteUnanswered(room: RoomDraft, body: string): void {
  room.outdated = [...(room.outdated ?? []), lateBody(body)].slice(-MOST_OUTDATED);
}

export function noteSaved(room: RoomDraft, body: string): void {
  const outdated = room.outdated?.filter(({ until }) => until > Date.now());
  Object.assign(room, { saved: body, hasFailed: false, outdated });
}

/** Whether a body of the server is one that has been changed or cleared here since. */
export const isOutdated = ({ outdated = [] }: RoomDraft, body: string): boolean =>
  outdated.some(({ digest }) => digest === draftDigest(body));

/** What the next run has to know, so that no draft comes back that its writer has changed or cleared. */
export function outdatedDrafts(roomId: number, isCleared: boolean): readonly OutdatedBody[] {
  const { saved, sending, outdated = [] } = roomDraft(roomId);
  const cleared = isCleared && saved ? [{ digest: draftDigest(saved), until: 0 }] : [];
  return [...outdated, ...cleared, ...(sending === undefined ? [] : [lateBody(sending)])];
}

export function forgetRoomDrafts(): void {
  for (const { timer } of rooms.values()) clearTimeout(timer);
  rooms.clear();
}
