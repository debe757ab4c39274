import type { RootState } from '../../foundation/store/store';
import type { OwnStatus, PersonStatus } from '../../server/chatAdapters/records';

interface Pause {
  dnd?: boolean;
  /** Milliseconds; null pauses until the person ends it. */
  dndUntil?: number | null;
}

export const selectOwnStatus = (state: RootState): OwnStatus | null => state.status?.own ?? null;

export const selectUserStatus = (state: RootState, userId: number | string | null | undefined): PersonStatus | null =>
  (userId && state.status?.byUserId?.[userId]) || null;

type Shown = Pick<PersonStatus, 'emoji' | 'text' | 'expiresAt'>;

/** What a person has set for others to see, while it lasts. */
export function activeCustomStatus(status: Shown | null | undefined, now = Date.now()): Shown | null {
  if (!status?.emoji && !status?.text) return null;
  const { emoji, text, expiresAt } = status;
  return expiresAt === null || expiresAt > now ? { emoji, text, expiresAt } : null;
}

export function isDndActive(status: Pause | null | undefined, now = Date.now()): boolean {
  return status?.dnd === true && (!status.dndUntil || status.dndUntil > now);
}

/** The room's notification level is being changed. */
export const isRoomLevelBusy = (state: RootState, roomId: number | string | null | undefined): boolean =>
  state.status?.levelBusy?.includes(Number(roomId)) ?? false;
