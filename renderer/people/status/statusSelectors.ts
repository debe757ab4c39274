import type { RootState } from '../../foundation/store/store';
import type { OwnStatus, PersonStatus } from '../../server/chatAdapters/records';

type Id = number | string | null | undefined;
type Pause = Partial<Pick<OwnStatus, 'dnd' | 'dndUntil'>>;
type Shown = Pick<PersonStatus, 'emoji' | 'text' | 'expiresAt'>;

export const selectOwnStatus = ({ status }: RootState) => status.own;
export const selectStatusDialog = ({ status }: RootState) => status.dialog;
export const selectPausing = ({ status }: RootState) => status.pausing;

export const selectUserStatus = ({ status }: RootState, userId: Id): PersonStatus | null =>
  (userId && status.byUserId[userId]) || null;

export const isRoomLevelBusy = ({ status }: RootState, roomId: Id): boolean =>
  status.levelBusy.includes(Number(roomId));

/** Returns a person's status. Null when it is empty or has ended. */
export function activeCustomStatus(status: Shown | null | undefined, now = Date.now()): Shown | null {
  if (!status?.emoji && !status?.text) return null;
  const { emoji, text, expiresAt } = status;
  return expiresAt === null || expiresAt > now ? { emoji, text, expiresAt } : null;
}

/** True while notifications are paused. A pause without an end time lasts until the user ends it. */
export function isDndActive(status: Pause | null | undefined, now = Date.now()): boolean {
  return status?.dnd === true && (!status.dndUntil || status.dndUntil > now);
}

/** Returns the next time at which somebody's status or pause of notifications ends. Null when there is none. */
export function nextStatusExpiry({ status }: RootState, now: number): number | null {
  const { own, byUserId } = status;
  const ends = [
    own?.expiresAt,
    own?.dnd ? own.dndUntil : null,
    ...Object.values(byUserId).flatMap(({ expiresAt, dndUntil }) => [expiresAt, dndUntil]),
  ];
  const coming = ends.filter((end): end is number => typeof end === 'number' && end > now);
  return coming.length > 0 ? Math.min(...coming) : null;
}
