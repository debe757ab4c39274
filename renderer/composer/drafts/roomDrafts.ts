import { isWithin } from '../../../common/isWithin';
import { draftDigest } from './draftDigests';

const MOST_OUTDATED = 20;
const MOST_LATE_MS = 600_000;

/** A draft that is waiting to be saved on the server. */
export interface DraftChange {
  chatId: string;
  /**
   * The text of the draft, in which mentions look like @[Ana](mention:7). Empty when the user has cleared the composer.
   */
  body: string;
  mentionUserIds: number[];
  text: string;
  account: string | null;
}

export interface OutdatedBody {
  digest: string;
  /**
   * Until this time, a delayed request can still store this outdated draft on the server. 0 when no such request is
   * expected.
   */
  until: number;
}

/** What is known about a room's draft on the server, and what still has to be saved there. */
interface RoomDraft {
  /** The draft on the server, empty when there is none. Undefined when it is unknown. */
  saved?: string;
  /** Increased whenever `saved` changes. If this happens during a request, the response may be outdated. */
  changes: number;
  /** The latest change that has not been sent yet. */
  pending?: DraftChange;
  timer?: ReturnType<typeof setTimeout>;
  sending?: string;
  /**
   * Number of running requests that load the server's draft. The composer's draft is saved only after they have
   * finished.
   */
  readers: number;
  isFlushing?: boolean;
  /** Number of retries of the latest change. The pause before the next retry depends on it. */
  tries?: number;
  /**
   * Earlier drafts that the user has changed or cleared. The server may still have such a draft, or get it later from a
   * delayed request.
   */
  outdated: readonly OutdatedBody[];
}

const rooms = new Map<number, RoomDraft>();

export function roomDraft(roomId: number): RoomDraft {
  const room = rooms.get(roomId) ?? { changes: 0, readers: 0, outdated: [] };
  rooms.set(roomId, room);
  return room;
}

/**
 * Describes a draft whose save got no response. The request may still reach the server later and overwrite newer text.
 */
export const lateBody = (body: string): OutdatedBody => ({
  digest: draftDigest(body),
  until: Date.now() + MOST_LATE_MS,
});
export const replacedBody = (body: string): OutdatedBody => ({ digest: draftDigest(body), until: 0 });
const canArriveLate = ({ until }: OutdatedBody) => isWithin(MOST_LATE_MS, until - MOST_LATE_MS);

export function recordSavedDraft(room: RoomDraft, body: string): void {
  Object.assign(room, { saved: body, changes: room.changes + 1, outdated: room.outdated.filter(canArriveLate) });
}

/**
 * Called when it is unknown which draft the server has, for example after a failed save: the server may have stored
 * `sent` in spite of the error.
 */
export function recordUnknownDraft(room: RoomDraft, known: string | null, sent?: OutdatedBody): void {
  const former = known === null ? [] : [{ digest: known, until: 0 }];
  const outdated = [...room.outdated, ...former, ...(sent ? [sent] : [])].slice(-MOST_OUTDATED);
  Object.assign(room, { saved: undefined, changes: room.changes + 1, outdated });
}

/** True when `body`, the server's draft, was in this composer earlier. The composer's current text is then newer. */
export const isOutdated = ({ saved, sending, outdated }: RoomDraft, body: string): boolean =>
  body === saved || body === sending || outdated.some(({ digest }) => digest === draftDigest(body));

/** True while a delayed request may still replace the server's draft with an old one. */
export const isLateBodyExpected = ({ outdated }: RoomDraft): boolean => outdated.some(canArriveLate);

/** IDs of the rooms for which the server may have an old draft. */
export const outdatedRooms = (): number[] =>
  [...rooms].flatMap(([id, { outdated }]) => (outdated.length > 0 ? id : []));

/**
 * Returns the user's earlier drafts of a room. If the server returns one of them, even after a restart, it isn't shown
 * again.
 */
export function outdatedDrafts(roomId: number, isCleared: boolean): readonly OutdatedBody[] {
  const { saved, sending, outdated } = roomDraft(roomId);
  const cleared = isCleared && saved ? [replacedBody(saved)] : [];
  return [...outdated, ...cleared, ...(sending === undefined ? [] : [lateBody(sending)])];
}

/** Called when the user is no longer in a room, because its draft can't be saved any more. */
export function forgetRoomDraft(roomId: number): void {
  clearTimeout(rooms.get(roomId)?.timer);
  rooms.delete(roomId);
}

export function forgetRoomDrafts(): void {
  for (const { timer } of rooms.values()) clearTimeout(timer);
  rooms.clear();
}
