import { isWithin } from '../../../common/isWithin';
import { draftDigest } from './draftDigests';

const MOST_OUTDATED = 20;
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
interface RoomDraft {
  /** What the server is known to have; empty when it has none. */
  saved?: string;
  /** Counts how often that has changed: an answer from before may tell of what was there then. */
  changes: number;
  /** The latest change, until it is sent. */
  pending?: DraftChange;
  timer?: ReturnType<typeof setTimeout>;
  /** The body that is being saved. */
  sending?: string;
  /** How many are reading the server's draft to show it. What is typed meanwhile waits for them. */
  readers: number;
  isFlushing?: boolean;
  /** How often the latest change was tried, or looked after. */
  tries?: number;
  /** Bodies that were changed or cleared here since, while the server may still have them, or yet get them. */
  outdated: readonly OutdatedBody[];
}

const rooms = new Map<number, RoomDraft>();

export function roomDraft(roomId: number): RoomDraft {
  const room = rooms.get(roomId) ?? { changes: 0, readers: 0, outdated: [] };
  rooms.set(roomId, room);
  return room;
}

/** A request without an answer may come to the server after those that were sent later. */
export const lateBody = (body: string): OutdatedBody => ({
  digest: draftDigest(body),
  until: Date.now() + MOST_LATE_MS,
});
export const formerBody = (body: string): OutdatedBody => ({ digest: draftDigest(body), until: 0 });
const mayComeLate = ({ until }: OutdatedBody) => isWithin(MOST_LATE_MS, until - MOST_LATE_MS);

export function noteSaved(room: RoomDraft, body: string): void {
  Object.assign(room, { saved: body, changes: room.changes + 1, outdated: room.outdated.filter(mayComeLate) });
}

/**
 * From here on, nobody knows what the server has. It may still be what was `known` there, by its digest, or what was `sent`:
 * also after a refusal, when a connection breaks and the browser itself sends a request again.
 */
export function noteUnknown(room: RoomDraft, known: string | null, sent?: OutdatedBody): void {
  const former = known === null ? [] : [{ digest: known, until: 0 }];
  const outdated = [...room.outdated, ...former, ...(sent ? [sent] : [])].slice(-MOST_OUTDATED);
  Object.assign(room, { saved: undefined, changes: room.changes + 1, outdated });
}

/** Whether a body of the server is one that has been changed or cleared here since. */
export const isOutdated = ({ saved, sending, outdated }: RoomDraft, body: string): boolean =>
  body === saved || body === sending || outdated.some(({ digest }) => digest === draftDigest(body));

/** Whether a request without an answer may yet put an old body in the place of what the server has. */
export const isLateBodyExpected = ({ outdated }: RoomDraft): boolean => outdated.some(mayComeLate);

/** The rooms of which the server may have an old draft. */
export const outdatedRooms = (): number[] =>
  [...rooms].flatMap(([id, { outdated }]) => (outdated.length > 0 ? id : []));

/** What the next run has to know, so that no draft comes back that its writer has changed or cleared. */
export function outdatedDrafts(roomId: number, isCleared: boolean): readonly OutdatedBody[] {
  const { saved, sending, outdated } = roomDraft(roomId);
  const cleared = isCleared && saved ? [formerBody(saved)] : [];
  return [...outdated, ...cleared, ...(sending === undefined ? [] : [lateBody(sending)])];
}

/** The room is gone: nobody can save a draft there. */
export function forgetRoomDraft(roomId: number): void {
  clearTimeout(rooms.get(roomId)?.timer);
  rooms.delete(roomId);
}

export function forgetRoomDrafts(): void {
  for (const { timer } of rooms.values()) clearTimeout(timer);
  rooms.clear();
}
